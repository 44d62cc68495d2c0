#pragma once
#include "base/format.h"
#include "base/record.h"

namespace pelmora {

// A colour as content writes it.
struct Color {
    std::optional<uint8_t> A;
    uint8_t R = 0, G = 0, B = 0;
    FIELDS(A, R, G, B)

    std::string ToString() const { return Format("A={0}, R={1}, G={2}, B={3}", A ? std::to_string(*A) : "", R, G, B); }
};

}  // namespace pelmora

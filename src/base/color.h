#pragma once
#include "base/record.h"

namespace pelmora {

// A colour as content writes it.
struct Color {
    std::optional<uint8_t> A;
    uint8_t R = 0, G = 0, B = 0;
    FIELDS(A, R, G, B)
};

}  // namespace pelmora

#pragma once
#include <stdexcept>

namespace pelmora {

// Data or a pattern that cannot be what it should be.
struct FormatException : std::runtime_error {
    using runtime_error::runtime_error;
};

}  // namespace pelmora

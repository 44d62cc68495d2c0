#pragma once
#include <stdexcept>

namespace pelmora {

// Malformed data or a malformed format string.
struct FormatException : std::runtime_error {
    using runtime_error::runtime_error;
};

}  // namespace pelmora

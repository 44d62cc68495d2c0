#pragma once
#include <compare>
#include <cstdint>

namespace pelmora {

// A stored id that stands for an entry of a keyed inventory.
struct Id {
    using AliasOf = int32_t;
    int32_t Value = 0;
    auto operator<=>(const Id&) const = default;
};
inline int32_t IdentityOf(Id id) {
    return id.Value;
}

}  // namespace pelmora

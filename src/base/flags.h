#pragma once

namespace pelmora {

// An enumeration whose values are combined declares `void IsFlags(ItsName);` beside itself.
template <class E>
concept Flags = requires(E e) { IsFlags(e); };

template <Flags E>
constexpr E operator|(E a, E b) {
    return E(int(a) | int(b));
}
template <Flags E>
constexpr E operator&(E a, E b) {
    return E(int(a) & int(b));
}
template <Flags E>
constexpr E operator~(E a) {
    return E(~int(a));
}
template <Flags E>
constexpr bool HasFlag(E value, E flag) {
    return (value & flag) == flag;
}

}  // namespace pelmora

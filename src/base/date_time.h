#pragma once
#include <compare>
#include <cstdint>

namespace pelmora {

// An instant in UTC, counted in 100-nanosecond ticks from the start of year 1. Local time exists only where it is shown.
struct DateTime {
    static constexpr int64_t kTicksPerSecond = 10'000'000;
    int64_t Ticks = 0;
    auto operator<=>(const DateTime&) const = default;
    DateTime AddSeconds(double seconds) const { return {Ticks + int64_t(seconds * kTicksPerSecond)}; }
};

}  // namespace pelmora

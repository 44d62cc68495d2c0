// Instants and spans, both counted in 100-nanosecond ticks.
#pragma once
#include <chrono>
#include <compare>
#include <cstdint>
#include <optional>
#include <string_view>

namespace pelmora {

struct TimeSpan {
    static constexpr int64_t kTicksPerMillisecond = 10'000, kTicksPerSecond = 10'000'000;
    int64_t Ticks = 0;
    auto operator<=>(const TimeSpan&) const = default;
    static constexpr TimeSpan FromSeconds(double seconds) { return {int64_t(seconds * kTicksPerSecond)}; }
    static constexpr TimeSpan FromMilliseconds(int64_t milliseconds) { return {milliseconds * kTicksPerMillisecond}; }
    constexpr double TotalSeconds() const { return double(Ticks) / kTicksPerSecond; }
    constexpr int64_t TotalMilliseconds() const { return Ticks / kTicksPerMillisecond; }
    constexpr TimeSpan operator+(TimeSpan o) const { return {Ticks + o.Ticks}; }
    constexpr TimeSpan operator-(TimeSpan o) const { return {Ticks - o.Ticks}; }
};

// A clock reading without a zone, as texts show it.
using LocalTime = std::chrono::local_seconds;

// An instant in UTC, counted from the start of year 1. Local time exists only where it is shown.
struct DateTime {
    static constexpr int64_t kTicksPerSecond = TimeSpan::kTicksPerSecond;
    int64_t Ticks = 0;
    auto operator<=>(const DateTime&) const = default;
    constexpr DateTime AddSeconds(double seconds) const { return {Ticks + int64_t(seconds * kTicksPerSecond)}; }
    constexpr DateTime operator+(TimeSpan span) const { return {Ticks + span.Ticks}; }
    constexpr TimeSpan operator-(DateTime o) const { return {Ticks - o.Ticks}; }

    static constexpr DateTime FromUtc(LocalTime clock) {
        return {(clock.time_since_epoch().count() + kSecondsTo1970) * kTicksPerSecond};
    }
    constexpr LocalTime ToUtc() const {
        return LocalTime(std::chrono::seconds(Ticks / kTicksPerSecond - kSecondsTo1970));
    }
    LocalTime ToLocalTime() const;  // what the device's clock shows at this instant
    constexpr LocalTime ToJSTDateTime() const { return ToUtc() + std::chrono::hours(9); }

    // Files cannot hold anything earlier, and a date that was never set comes back from them as this: both mean never.
    static const DateTime Earliest;
    static const DateTime Latest;
    constexpr bool IsNever() const;

private:
    static constexpr int64_t kSecondsTo1970 = 62'135'596'800;
};
inline constexpr DateTime DateTime::Earliest{599'266'080'000'000'000};  // 1900-01-01
inline constexpr DateTime DateTime::Latest{3'155'378'975'999'999'999};  // the end of 9999
constexpr bool DateTime::IsNever() const {
    return *this <= Earliest;
}

// "2020/01/15 12:34:56", with " +hh:mm" behind it when it isn't Japan's time. Slashes may be escaped as in JSON.
// Nothing for texts that are no date; an empty one and a year before 1900 give the earliest date.
std::optional<DateTime> DateTimeParse(std::string_view text);

}  // namespace pelmora

#include "base/date_time.h"

#include <charconv>
#include <ctime>

namespace pelmora {

LocalTime DateTime::ToLocalTime() const {
    const time_t instant = ToUtc().time_since_epoch().count();
    tm local{};
    tzset();  // the player may have travelled
    localtime_r(&instant, &local);
    return ToUtc() + std::chrono::seconds(local.tm_gmtoff);
}

std::optional<DateTime> DateTimeParse(std::string_view text) {
    using namespace std::chrono;
    if (text.empty()) return DateTime::Earliest;
    const auto number = [&](std::string_view ends) {  // takes what ends it, too
        int value = 0;
        const auto [next, error] = std::from_chars(text.data(), text.data() + text.size(), value);
        text.remove_prefix(size_t(next - text.data()));
        if (text.starts_with('\\')) text.remove_prefix(1);
        const bool ended = text.empty() || ends.find(text[0]) != ends.npos;
        if (!text.empty()) text.remove_prefix(1);
        return error == std::errc{} && ended ? value : -1;
    };
    const int y = number("/");
    if (y >= 0 && y < 1900) return DateTime::Earliest;
    const int m = number("/"), d = number(" ");
    int hour = 0, minute = 0, second = 0, offset = 9 * 60;
    if (!text.empty()) hour = number(":"), minute = number(":"), second = number(" ");
    if (text.size() > 1 && (text[0] == '+' || text[0] == '-')) {
        const int sign = text[0] == '+' ? 1 : -1;
        text.remove_prefix(1);
        const int hours = number(":"), minutes = text.empty() ? 0 : number("");
        if (hours < 0 || hours > 14 || minutes < 0 || minutes > (hours < 14 ? 59 : 0)) return {};
        offset = sign * (hours * 60 + minutes);
    }
    const auto isOut = [](int value, int least, int most) { return value < least || value > most; };
    if (isOut(y, 1900, 9999) || isOut(m, 1, 12) || isOut(d, 1, 31) || isOut(hour, 0, 23) || isOut(minute, 0, 59) ||
        isOut(second, 0, 59))
        return {};
    const year_month_day day{year(y), month(unsigned(m)), std::chrono::day(unsigned(d))};
    if (!day.ok()) return {};
    const auto date = DateTime::FromUtc(local_days(day) + hours(hour) + minutes(minute - offset) + seconds(second));
    return date > DateTime::Latest ? std::nullopt : std::optional(date);
}

}  // namespace pelmora

#include "base/format.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace pelmora {

namespace {

std::string Fixed(double value, int decimals) {  // a tie goes away from zero, as people round
    const double power = std::pow(10.0, decimals), scaled = value * power;
    if (std::abs(scaled) < 1e15) value = std::round(scaled) / power;
    char text[400];
    std::string fixed(text, std::to_chars(text, text + sizeof text, value, std::chars_format::fixed, decimals).ptr);
    return value == 0 && fixed[0] == '-' ? fixed.substr(1) : fixed;
}

std::string Grouped(std::string number) {
    for (auto i = ptrdiff_t(std::min(number.find('.'), number.size())) - 3; i > (number[0] == '-'); i -= 3)
        number.insert(size_t(i), ",");
    return number;
}

std::string Padded(std::string digits, int least) {
    digits.insert(0, size_t(std::max(0, least - int(digits.size()))), '0');
    return digits;
}

// A custom number format has up to three sections: positive; negative; zero.
std::string Picture(double value, std::string_view picture) {
    std::string_view sections[3];
    int count = 0;
    for (bool more = true; more && count < 3; count++) {
        const auto cut = picture.find(';');
        more = cut != picture.npos;
        sections[count] = picture.substr(0, cut);
        picture.remove_prefix(more ? cut + 1 : picture.size());
    }
    const bool signless = value >= 0 || count > 1;
    const auto section = sections[value < 0 && count > 1 ? 1 : value == 0 && count > 2 ? 2 : 0];
    const auto first = section.find_first_of("0#");
    if (first == section.npos) return std::string(section);
    const auto digits = section.substr(first, section.find_last_of("0#") + 1 - first);

    const auto dot = std::min(digits.find('.'), digits.size());
    const auto whole = digits.substr(0, dot), part = digits.substr(std::min(dot + 1, digits.size()));
    std::string text = Fixed(std::abs(value), int(part.size()));
    while (text.size() > text.find('.') && text.size() - text.find('.') - 1 > part.find_last_of('0') + 1 &&
           text.back() == '0')
        text.pop_back();
    if (text.back() == '.') text.pop_back();
    const auto point = std::min(text.find('.'), text.size());
    const auto least = size_t(std::count(whole.begin(), whole.end(), '0'));
    if (least == 0 && text[0] == '0')
        text.erase(0, 1);
    else if (least > point)
        text.insert(0, least - point, '0');
    if (digits.find(',') != digits.npos) text = Grouped(text);
    return (signless ? "" : "-") + std::string(section.substr(0, first)) + text +
           std::string(section.substr(first + digits.size()));
}

std::string Date(LocalTime time, std::string_view picture) {
    using namespace std::chrono;
    const auto midnight = floor<days>(time);
    const year_month_day day(midnight);
    const hh_mm_ss clock(time - midnight);
    std::string text;
    for (size_t i = 0, n; i < picture.size(); i += n) {
        n = std::min(picture.find_first_not_of(picture[i], i), picture.size()) - i;
        const auto add = [&](int64_t value) { text += Padded(std::to_string(value), int(n)); };
        switch (picture[i]) {
            case 'y':
                add(int(day.year()));
                break;
            case 'M':
                add(unsigned(day.month()));
                break;
            case 'd':
                add(unsigned(day.day()));
                break;
            case 'H':
                add(clock.hours().count());
                break;
            case 'm':
                add(clock.minutes().count());
                break;
            case 's':
                add(clock.seconds().count());
                break;
            default:
                text.append(n, picture[i]);
        }
    }
    return text;
}

}  // namespace

std::string FormatArg::ToString(std::string_view format) const {
    if (auto* text = std::get_if<std::string_view>(&_value)) return std::string(*text);
    if (auto* time = std::get_if<LocalTime>(&_value))
        return Date(*time, format.empty() ? "yyyy/MM/dd HH:mm:ss" : format);
    const auto* integer = std::get_if<int64_t>(&_value);
    const auto* single = std::get_if<float>(&_value);
    const double value = integer ? double(*integer) : single ? double(*single) : std::get<double>(_value);
    if (format.empty()) {
        if (integer) return std::to_string(*integer);
        char text[40], *last = text + sizeof text;
        return std::string(text, (single ? std::to_chars(text, last, *single) : std::to_chars(text, last, value)).ptr);
    }
    int digits = 0;
    const auto [end, error] = std::from_chars(format.data() + 1, format.data() + format.size(), digits);
    if (end != format.data() + format.size() || digits > 99) return Picture(value, format);
    switch (format[0]) {
        case 'D':
            return (value < 0 ? "-" : "") + Padded(Fixed(std::abs(value), 0), digits);
        case 'N':  // a double has too few digits for the largest integers
            return Grouped(integer && digits == 0 ? std::to_string(*integer) : Fixed(value, digits));
        case 'F':
            return Fixed(value, digits);
        case 'P':
            return Grouped(Fixed(value * 100, digits)) + "%";
        default:
            return Picture(value, format);
    }
}

std::string FormatAll(std::string_view pattern, std::initializer_list<FormatArg> args) {
    std::string text;
    for (size_t i = 0; i < pattern.size(); i++) {
        const char c = pattern[i];
        if ((c == '{' || c == '}') && pattern.substr(i + 1).starts_with(c)) {
            text += pattern[i++];
        } else if (c != '{') {
            text += c;
        } else {
            const auto end = pattern.find('}', i);
            if (end == pattern.npos) throw FormatException("a placeholder without an end: " + std::string(pattern));
            const auto body = pattern.substr(i + 1, end - i - 1);
            const auto colon = std::min(body.find(':'), body.size());
            size_t index = 0;
            const auto [last, error] = std::from_chars(body.data(), body.data() + colon, index);
            if (error != std::errc{} || last != body.data() + colon || index >= args.size())
                throw FormatException("no value for a placeholder: " + std::string(pattern));
            text += args.begin()[index].ToString(body.substr(std::min(colon + 1, body.size())));
            i = end;
        }
    }
    return text;
}

}  // namespace pelmora

// Texts with numbered placeholders: Format("{0} has {1:N0} gold", name, gold). Nothing depends on the device's
// language.
//     numbers  D<digits>  N<decimals> (grouped)  F<decimals>  P<decimals> (percent)
//              or a picture such as 000  0.##  +#;-#;0
//     dates    a picture such as yyyy/M/d HH:mm
// "{{" is a brace. A placeholder without a value throws FormatException.
#pragma once
#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <variant>

#include "base/date_time.h"
#include "base/format_exception.h"

namespace pelmora {

class FormatArg {
public:
    FormatArg(std::integral auto value) : _value(int64_t(value)) {}
    FormatArg(std::floating_point auto value) : _value(value) {}
    FormatArg(const std::convertible_to<std::string_view> auto& text) : _value(std::string_view(text)) {}
    FormatArg(LocalTime time) : _value(time) {}
    std::string ToString(std::string_view format) const;

private:
    std::variant<int64_t, float, double, std::string_view, LocalTime> _value;
};

std::string FormatAll(std::string_view pattern, std::initializer_list<FormatArg> args);

template <class... Args>
std::string Format(std::string_view pattern, const Args&... args) {
    return FormatAll(pattern, {FormatArg(args)...});
}

inline std::string ToSeparateString(int64_t value) {  // 1,234,567
    return Format("{0:N0}", value);
}
inline std::string ToPercentage(double value, int digits) {  // 12.5%
    return FormatArg(value).ToString("P" + std::to_string(digits));
}
inline std::string ToDecimalString(float value, int digits) {  // 3.1: at most so many decimals
    return FormatArg(value).ToString((digits > 0 ? "0." : "0") + std::string(size_t(digits), '#'));
}
inline std::string ToZeroPadding(int32_t value, int digits) {  // 007
    return FormatArg(value).ToString(std::string(size_t(digits), '0'));
}

}  // namespace pelmora

#include "base/json.h"

#include <array>
#include <charconv>
#include <cmath>
#include <cstdlib>

#include "base/format.h"

namespace pelmora {

namespace {

constexpr auto kWordBreaks = [] {
    std::array<bool, 256> breaks{};
    for (const char c : {' ', '\t', '\n', '\r', '{', '}', '[', ']', ',', ':', '"'}) breaks[uint8_t(c)] = true;
    return breaks;
}();
constexpr bool IsWordBreak(char c) {
    return kWordBreaks[uint8_t(c)];
}

void AppendUtf8(std::string& text, uint32_t point) {
    if (point < 0x80) {
        text += char(point);
    } else if (point < 0x800) {
        text += {char(0xc0 | point >> 6), char(0x80 | (point & 63))};
    } else if (point < 0x10000) {
        text += {char(0xe0 | point >> 12), char(0x80 | (point >> 6 & 63)), char(0x80 | (point & 63))};
    } else {
        text += {char(0xf0 | point >> 18), char(0x80 | (point >> 12 & 63)), char(0x80 | (point >> 6 & 63)),
                 char(0x80 | (point & 63))};
    }
}

const char* TokenName(char next) {
    switch (next) {
        case '\0':
            return "NONE";
        case '{':
            return "CURLY_OPEN";
        case '}':
            return "CURLY_CLOSE";
        case '[':
            return "SQUARED_OPEN";
        case ']':
            return "SQUARED_CLOSE";
        case ':':
            return "COLON";
        case ',':
            return "COMMA";
        case '"':
            return "STRING";
        default:
            return next == '-' || (next >= '0' && next <= '9') ? "NUMBER" : nullptr;
    }
}

}  // namespace

// Shortest digits that read back as the same number; whole numbers and small fractions are written out, others as
// 1E-05.
template <class T>
char* JsonSerializer::WriteFloat(char* out, T value) {
    if (!std::isfinite(value)) return Put(out, "null");
    if (value < 0) *out++ = '-', value = -value;
    // Most numbers have at most three decimals, and then these are the shortest digits, too.
    if (const auto thousandths = uint32_t(std::min(value, T(1e4)) * 1000 + T(0.5)); T(thousandths) / 1000 == value) {
        out = WriteDigits(out, thousandths / 1000);
        const uint32_t part = thousandths % 1000;
        if (part == 0) return out;
        const char decimals[] = {'.', char('0' + part / 100), char('0' + part / 10 % 10), char('0' + part % 10)};
        return std::copy_n(decimals, part % 10 ? 4 : part % 100 ? 3 : 2, out);
    }
    char text[40];
    const char* end = std::to_chars(text, text + sizeof text, value, std::chars_format::scientific).ptr;
    const char* e = std::find(text, const_cast<char*>(end), 'e');
    int power = 0;
    std::from_chars(e + 1 + (e[1] == '+'), end, power);
    char digits[24] = {text[0]};
    if (e - text > 2) std::copy(text + 2, const_cast<char*>(e), digits + 1);
    const int count = std::max(1, int(e - text) - 1), whole = power + 1;
    if (whole >= 1 && whole <= (sizeof(T) == 4 ? 7 : 15)) {
        out = std::copy_n(digits, std::min(count, whole), out);
        if (whole >= count) return std::fill_n(out, whole - count, '0');
        *out++ = '.';
        return std::copy(digits + whole, digits + count, out);
    }
    if (whole >= -3 && whole <= 0) {
        out = std::fill_n(Put(out, "0."), -whole, '0');
        return std::copy_n(digits, count, out);
    }
    *out++ = digits[0];
    if (count > 1) *out++ = '.';
    out = std::copy(digits + 1, digits + count, out);
    *out++ = 'E';
    *out++ = power < 0 ? '-' : '+';
    if (std::abs(power) < 10) *out++ = '0';
    return std::to_chars(out, out + 4, std::abs(power)).ptr;
}
template char* JsonSerializer::WriteFloat(char*, float);
template char* JsonSerializer::WriteFloat(char*, double);

char* JsonSerializer::Write(char* out, const std::string& text) {
    out = _buffer.Room(out, text.size() * 2 + kRoom);
    *out++ = '"';
    const char *next = text.data(), *last = next + text.size();
    while (next != last) {
        if (last - next >= 8) {
            const uint64_t bytes = eight::Load(next);
            const int plain = eight::First(eight::Below(bytes, 14) | eight::Equal(bytes, '"') |
                                           eight::Equal(bytes, '/') | eight::Equal(bytes, '\\'));
            eight::Store(out, bytes);
            out += plain;
            next += plain;
            if (plain == 8) continue;
        }
        const char c = *next++;
        const char letter = c == '\t'                           ? 't'
                            : c == '\n'                         ? 'n'
                            : c == '\r'                         ? 'r'
                            : c == '"' || c == '\\' || c == '/' ? c
                                                                : '\0';
        if (letter) *out++ = '\\';
        *out++ = letter ? letter : c;
    }
    *out++ = '"';
    return out;
}

char* JsonSerializer::Write(char* out, DateTime date) {
    return Put(out, Format("\"{0:yyyy/MM/dd HH:mm:ss}\"", date.ToJSTDateTime()));
}

std::string JsonDiagnostics::ToString() const {
    return "token: (" + Token + "), row/col: (" + Location.ToString() + ") range: (" + std::to_string(Begin) + ", " +
           std::to_string(End - Begin) + ")";
}

char JsonDeserializer::SkipSpace() {
    for (; _next != _last; ++_next) {
        if (TakeRaw("\xef\xbb\xbf"))
            --_next;  // a byte-order mark counts as a space
        else if (*_next != ' ' && *_next != '\t' && *_next != '\n' && *_next != '\r')
            return *_next;
    }
    return '\0';
}

bool JsonDeserializer::TakeNull() {
    return Peek() == 'n' && TakeRaw("null");
}

bool JsonDeserializer::ReadBool() {
    const char next = Peek();
    if (next == 't' && TakeRaw("true")) return true;
    if (next == 'f' && TakeRaw("false")) return false;
    Unexpected();
}

uint64_t JsonDeserializer::ReadInt() {
    const bool negative = Peek() == '-';
    const char* begin = _next;
    const char* digits = _next += negative;
    uint64_t value = 0;
    if (_last - _next > 8) {
        const uint64_t text = eight::Load(_next);
        if (const int count = eight::First(eight::NoDigits(text)); count > 0) {
            value = eight::ParseDigits(text, count);
            _next += count;
        }
    }
    for (; _next != _last && uint8_t(*_next - '0') < 10; ++_next) value = value * 10 + uint8_t(*_next - '0');
    if (_next == digits || (_next != _last && !IsWordBreak(*_next))) {
        _next = begin;
        Unexpected();
    }
    return negative ? -value : value;
}

template <class T>
T JsonDeserializer::ReadFloat() {
    const char next = Peek();
    T value = 0;
    const auto [end, error] = std::from_chars(_next, _last, value);
    // Which end of the range was passed? 1E-400 is 0, and 1E+400 isn't finite.
    if (error == std::errc::result_out_of_range) value = T(std::strtod(std::string(_next, end).c_str(), nullptr));
    if (error == std::errc::invalid_argument || !std::isfinite(value) || (next != '-' && uint8_t(next - '0') >= 10))
        Unexpected();
    _next = end;
    return value;
}
template float JsonDeserializer::ReadFloat();
template double JsonDeserializer::ReadFloat();

std::string_view JsonDeserializer::ReadRawString() {
    Expect('"');
    const char* begin = _next;
    for (; _next != _last; ++_next) {
        if (*_next == '"') return {begin, size_t(_next++ - begin)};
        if (*_next == '\\' && ++_next == _last) break;
    }
    Unexpected();
}

std::string_view JsonDeserializer::ReadKey() {
    const char* begin = _next;
    const auto key = ReadRawString();
    if (key.empty()) Fail("STRING", begin);
    Expect(':');
    return key;
}

void JsonDeserializer::Read(std::string& text) {
    text.clear();
    if (TakeNull()) return;
    Expect('"');
    for (;;) {
        const char* begin = _next;
        for (; _last - _next > 8; _next += 8) {
            const uint64_t bytes = eight::Load(_next);
            if (const uint64_t ends = eight::Equal(bytes, '"') | eight::Equal(bytes, '\\')) {
                _next += eight::First(ends);
                break;
            }
        }
        while (_next != _last && *_next != '"' && *_next != '\\') ++_next;
        text.append(begin, _next);
        if (_next == _last) Unexpected();
        if (*_next++ == '"') return;
        AppendEscape(text);
    }
}

void JsonDeserializer::AppendEscape(std::string& text) {
    if (_next == _last) Unexpected();
    const auto unit = [&] {
        uint32_t value = 0;
        if (_last - _next < 4 || std::from_chars(_next, _next + 4, value, 16).ptr != _next + 4) Unexpected();
        _next += 4;
        return value;
    };
    switch (const char letter = *_next++) {
        case '"':
        case '/':
        case '\\':
            text += letter;
            break;
        case 'b':
            text += '\b';
            break;
        case 'f':
            text += '\f';
            break;
        case 'n':
            text += '\n';
            break;
        case 'r':
            text += '\r';
            break;
        case 't':
            text += '\t';
            break;
        case 'u': {
            uint32_t point = unit();
            if (point >= 0xd800 && point < 0xdc00 && TakeRaw("\\u")) {
                const uint32_t low = unit();
                point = low >= 0xdc00 && low < 0xe000 ? 0x10000 + ((point - 0xd800) << 10) + (low - 0xdc00) : 0xfffd;
            } else if (point >= 0xd800 && point < 0xe000) {
                point = 0xfffd;
            }
            AppendUtf8(text, point);
            break;
        }
        default:
            break;  // an unknown escape stands for nothing
    }
}

void JsonDeserializer::Read(DateTime& date) {
    const char* begin = _next;
    const auto value = DateTimeParse(ReadRawString());
    if (!value) Fail("STRING", begin);
    date = *value;
}

std::optional<int32_t> JsonDeserializer::FindDiscriminator() {
    const char* begin = _next;
    std::optional<int32_t> found;
    Expect('{');
    while (!found && !Take('}')) {
        const auto key = ReadKey();
        if (key == "discriminator" || key == "Discriminator")
            found = int32_t(ReadInt());
        else
            SkipValue();
        Take(',');
    }
    _next = begin;
    return found;
}

void JsonDeserializer::SkipValue() {
    int depth = 0;
    do {
        switch (Peek()) {
            case '\0':
                Unexpected();
            case '"':
                ReadRawString();
                break;
            case '{':
            case '[':
                ++depth, ++_next;
                break;
            case '}':
            case ']':
                if (depth == 0) Unexpected();
                --depth, ++_next;
                break;
            case ':':
            case ',':
                ++_next;
                continue;
            default:
                while (_next != _last && !IsWordBreak(*_next)) ++_next;
        }
    } while (depth > 0);
}

void JsonDeserializer::Unexpected() {
    const char next = Peek();
    const char* begin = _next;
    if (const char* name = TokenName(next)) Fail(name, begin);
    while (_next != _last && !IsWordBreak(*_next)) ++_next;
    const std::string_view word(begin, _next);
    Fail(word == "true" ? "TRUE" : word == "false" ? "FALSE" : word == "null" ? "NULL" : std::string(word), begin);
}

void JsonDeserializer::Fail(const std::string& token, const char* begin) {
    // The path to the value is only computed for an error message.
    struct Container {
        const char* Begin;
        TextLocation Location;
        std::string_view Key;  // of the value that is being read
    };
    std::vector<Container> open;
    TextLocation location;
    std::string_view last;
    const char *quote = nullptr, *escaped = nullptr;
    for (const char* c = _text.data(); c < begin; ++c) {
        if (quote) {
            if (*c == '\\' && c != escaped) escaped = c + 1;
            if (*c == '"' && c != escaped) last = {std::exchange(quote, nullptr) + 1, c};
        } else if (*c == '"') {
            quote = c;
        } else if (*c == '{' || *c == '[') {
            open.push_back({c, location, {}});
        } else if (!open.empty() && (*c == '}' || *c == ']')) {
            open.pop_back();
        } else if (!open.empty() && (*c == ':' || *c == ',')) {
            open.back().Key = *c == ':' ? last : "";
        }
        if (*c == '\n')
            ++location.Row, location.Column = 1;
        else if (*c != '\r' && (*c & 0xc0) != 0x80)
            ++location.Column;
    }
    // Where a key is wrong or missing, the value that is being read is the object itself.
    if (!open.empty() && *open.back().Begin == '{' && open.back().Key.empty())
        begin = open.back().Begin, location = open.back().Location;
    JsonDiagnostics d{.Token = std::string(begin, _next),
                      .Begin = size_t(begin - _text.data()),
                      .End = size_t(_next - _text.data()),
                      .Location = location};
    for (const auto& container : open)
        if (!container.Key.empty()) d.Keys.emplace_back(container.Key);
    throw JsonDeserializerException(token, std::move(d));
}

}  // namespace pelmora

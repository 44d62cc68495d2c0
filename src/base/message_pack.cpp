#include "base/message_pack.h"

namespace pelmora {

char* MessagePackSerializer::Write(char* out, const std::string& text) {
    const size_t n = text.size();
    out = _buffer.Room(out, n + 5 + kRoom);
    if (n <= 31)
        *out++ = char(0xa0 + n);
    else if (n <= 0xff)
        out = PackBits(out, '\xd9', uint8_t(n));
    else if (n <= 0xffff)
        out = PackBits(out, '\xda', uint16_t(n));
    else
        out = PackBits(out, '\xdb', uint32_t(n));
    return Put(out, text);
}

const char* MessagePackDeserializer::Take(size_t size) {
    if (size > size_t(_last - _next)) throw FormatException("the data end inside a value");
    return std::exchange(_next, _next + size);
}

template <class U>
U MessagePackDeserializer::ReadBits() {
    const char* bytes = Take(sizeof(U));
    U bits = 0;
    for (size_t i = 0; i < sizeof(U); i++) bits = U(uint64_t(bits) << 8 | uint8_t(bytes[i]));
    return bits;
}

Number MessagePackDeserializer::ReadNumber() {
    using enum NumberType;
    const auto marker = uint8_t(*Take(1));
    if (marker <= 0x7f || marker >= 0xe0) return {_sbyte, uint64_t(int8_t(marker))};
    switch (marker) {
        case 0xc0:
            return {};
        case 0xc2:
            return {_bool, 0};
        case 0xc3:
            return {_bool, 1};
        case 0xca:
            return {_float, ReadBits<uint32_t>()};
        case 0xcb:
            return {_double, ReadBits<uint64_t>()};
        case 0xcc:
            return {_byte, ReadBits<uint8_t>()};
        case 0xcd:
            return {_ushort, ReadBits<uint16_t>()};
        case 0xce:
            return {_uint, ReadBits<uint32_t>()};
        case 0xcf:
            return {_ulong, ReadBits<uint64_t>()};
        case 0xd0:
            return {_sbyte, uint64_t(int8_t(ReadBits<uint8_t>()))};
        case 0xd1:
            return {_short, uint64_t(int16_t(ReadBits<uint16_t>()))};
        case 0xd2:
            return {_int, uint64_t(int32_t(ReadBits<uint32_t>()))};
        case 0xd3:
            return {_long, ReadBits<uint64_t>()};
        default:
            throw FormatException("no number where one must be");
    }
}

void MessagePackDeserializer::Read(std::string& text) {
    const auto marker = uint8_t(*Take(1));
    size_t size = 0;
    if (marker >= 0xa0 && marker <= 0xbf)
        size = marker - 0xa0u;
    else if (marker == 0xd9)
        size = ReadBits<uint8_t>();
    else if (marker == 0xda)
        size = ReadBits<uint16_t>();
    else if (marker == 0xdb)
        size = ReadBits<uint32_t>();
    else if (marker != 0xc0)
        throw FormatException("no text where one must be");
    text.assign(Take(size), size);
}

void MessagePackDeserializer::Read(DateTime& date) {
    constexpr auto kMost = (DateTime::Latest - DateTime::Earliest).TotalMilliseconds();
    const auto milliseconds = ReadInteger<int64_t>();
    if (milliseconds < 0 || milliseconds > kMost) throw FormatException("a date beyond all calendars");
    date = DateTime::Earliest + TimeSpan::FromMilliseconds(milliseconds);
}

}  // namespace pelmora

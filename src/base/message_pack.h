// The binary record format, in which tables, saves and replays are stored. It is made of MessagePack scalars, big end
// first, in their shortest form; the reader knows the type, so there are no keys:
//     record: [discriminator of a family member] [mask: bit i = field i is present] [the present fields in order]
//     list:   [count] [elements]          date: milliseconds since 1900 in UTC
#pragma once
#include <array>
#include <bit>
#include <concepts>
#include <cstring>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/date_time.h"
#include "base/number.h"
#include "base/record.h"
#include "base/write_buffer.h"

namespace pelmora {

namespace detail {

constexpr uint64_t BigEnd(uint64_t bits) {
    return std::endian::native == std::endian::little ? __builtin_bswap64(bits) : bits;
}

// How integers are written. Tables, because the sizes of numbers are not to be guessed, and branches would try.
struct IntegerForm {
    uint8_t marker = 0, size = 0;  // without a size the marker is the value itself
};
constexpr auto kIntegerForms = [] {  // by sign and width in bits
    std::array<std::array<IntegerForm, 65>, 2> forms;
    for (int negative = 0; negative < 2; negative++)
        for (int width = negative ? 6 : 8; width <= 64; width++) {
            const int power = width + negative <= 8 ? 0 : width + negative <= 16 ? 1 : width + negative <= 32 ? 2 : 3;
            forms[size_t(negative)][size_t(width)] = {uint8_t((negative ? 0xd0 : 0xcc) + power), uint8_t(1 << power)};
        }
    return forms;
}();
struct IntegerMarker {
    uint8_t skip = 0, size = 0;  // bytes before and of the value; no size: no integer
    bool isSigned = false;
};
constexpr auto kIntegerMarkers = [] {
    std::array<IntegerMarker, 256> markers;
    for (size_t m = 0; m < 256; m++) {
        if (m <= 0x7f || m >= 0xe0) markers[m] = {0, 1, true};
        if (m >= 0xcc && m <= 0xcf) markers[m] = {1, uint8_t(1 << (m - 0xcc)), false};
        if (m >= 0xd0 && m <= 0xd3) markers[m] = {1, uint8_t(1 << (m - 0xd0)), true};
    }
    return markers;
}();

}  // namespace detail

class MessagePackSerializer {
public:
    template <class T>
    void Serialize(const T& value) {
        _buffer.Commit(Write(_buffer.Begin(kRoom), value));
    }
    std::string_view Full() const { return _buffer.Full(); }

private:
    // Every Write gets the place to write to and returns the next one. Records, lists and texts begin and end with room
    // for all the numbers that a record can have, so numbers never ask.
    static constexpr size_t kRoom = (64 + 2) * 9;

    template <class T>
    char* Write(char* out, const T& value) {
        if constexpr (std::is_enum_v<T>) {
            return Pack(out, int64_t(value));
        } else if constexpr (std::is_same_v<T, bool>) {
            *out = value ? '\xc3' : '\xc2';
            return out + 1;
        } else if constexpr (std::is_integral_v<T>) {
            return Pack(out, value);
        } else if constexpr (std::is_same_v<T, float>) {
            return PackBits(out, '\xca', std::bit_cast<uint32_t>(value));
        } else if constexpr (std::is_same_v<T, double>) {
            return PackBits(out, '\xcb', std::bit_cast<uint64_t>(value));
        } else if constexpr (requires { typename T::AliasOf; }) {
            return Write(out, value.Value);
        } else {
            return WriteRecord(out, value);
        }
    }
    char* Write(char* out, TimeSpan span) { return Pack(out, span.Ticks); }
    char* Write(char* out, DateTime date) {
        return Pack(out, std::max<int64_t>(0, (date - DateTime::Earliest).TotalMilliseconds()));
    }
    char* Write(char* out, const std::string& text);
    template <class T>
    char* Write(char* out, const std::optional<T>& value) {
        return value ? Write(out, *value) : WriteNil(out);
    }
    template <class Base>
    char* Write(char* out, const std::shared_ptr<Base>& member) {
        if (!member) return WriteNil(out);
        VisitMember(std::as_const(*member), [&](const auto& m) { out = this->Write(out, m); });
        return out;
    }
    template <class T>
    char* Write(char* out, const std::vector<T>& list) {
        out = _buffer.Room(Pack(out, uint64_t(list.size())), list.size() * 9 + kRoom);
        for (const T& element : list) out = Write(out, element);
        return _buffer.Room(out, kRoom);
    }
    template <Record T>
    char* WriteRecord(char* out, const T& record) {
        static_assert(kFieldCount<T> <= 64, "the mask has 64 bits");
        out = _buffer.Room(out, kRoom);
        if constexpr (FamilyMember<T>) out = Pack(out, int32_t(T::kDiscriminator));
        uint64_t mask = kRequiredFields<T>;
        ForEachField(record, [&](size_t i, const auto& field) { mask |= uint64_t(IsPresent(field)) << i; });
        out = Pack(out, mask);
        ForEachField(record, [&](size_t i, const auto& field) {
            if (IsPresent(field) || (kRequiredFields<T> >> i & 1)) out = Write(out, field);
        });
        return _buffer.Room(out, kRoom);
    }

    static char* WriteNil(char* out) {
        *out = '\xc0';
        return out + 1;
    }
    static char* Pack(char* out, std::integral auto value) {
        const auto v = uint64_t(value);
        const bool negative = value < 0;
        const auto form = detail::kIntegerForms[negative][size_t(std::bit_width(negative ? ~v : v))];
        *out = char(form.marker | (form.size ? 0 : v));
        PutBits(out + 1, v << (-8 * form.size & 63));
        return out + 1 + form.size;
    }
    template <class U>
    static char* PackBits(char* out, char marker, U bits) {
        *out = marker;
        PutBits(out + 1, uint64_t(bits) << 8 * (8 - sizeof(U)));
        return out + 1 + sizeof(U);
    }
    static void PutBits(char* out, uint64_t bits) {  // always all eight bytes
        bits = detail::BigEnd(bits);
        std::memcpy(out, &bits, 8);
    }

    WriteBuffer _buffer;
};

// The fewest bytes that a stored value can take. Lists make room by it, so a false count costs next to nothing.
template <class T>
constexpr size_t kLeastSize = [] {
    if constexpr (std::is_floating_point_v<T>) return 1 + sizeof(T);
    if constexpr (Record<T>)  // optional fields, texts and lists may be absent
        return decltype(std::declval<T&>().VisitFields([]<class... F>(F&...) {
            return std::integral_constant<size_t, 1 + ((std::is_arithmetic_v<F> ? kLeastSize<F> : 0) + ... + 0)>();
        }))::value;
    return size_t(1);
}();

// Trusts nothing: whatever cannot be a value of the type throws FormatException.
class MessagePackDeserializer {
public:
    explicit MessagePackDeserializer(std::string_view data) : _next(data.data()), _last(_next + data.size()) {}

    // Nothing when there are no data or they say nil.
    template <class T>
    std::optional<T> Deserialize() {
        std::optional<T> value;
        if (_next != _last) Read(value);
        return value;
    }

private:
    template <class T>
    void Read(T& value) {
        if constexpr (std::is_enum_v<T>) {
            value = T(ReadInteger<std::underlying_type_t<T>>());
        } else if constexpr (std::is_arithmetic_v<T>) {
            value = ReadScalar<T>();
        } else if constexpr (requires { typename T::AliasOf; }) {
            Read(value.Value);
        } else {
            ReadRecord(value);
        }
    }
    void Read(std::string& text);
    void Read(TimeSpan& span) { span.Ticks = ReadInteger<int64_t>(); }
    void Read(DateTime& date);
    template <class T>
    void Read(std::optional<T>& value) {
        if (!TakeNil()) Read(value.emplace());
    }
    template <class T>
    void Read(std::optional<std::vector<T>>& list) {  // never nil: an absent list is left out
        Read(list.emplace());
    }
    template <class T>
    void Read(std::vector<T>& list) {
        const Number number = ReadNumber();
        const auto count = size_t(number.As<int32_t>());
        if (number.Bits > size_t(_last - _next)) throw FormatException("impossible count");  // an element takes a byte
        list.reserve(std::min(count, size_t(_last - _next) / kLeastSize<T> + 1));
        for (size_t i = 0; i < count; i++) {
            if constexpr (std::is_arithmetic_v<T>)
                list.push_back(ReadScalar<T>());
            else
                Read(list.emplace_back());
        }
    }
    template <class Base>
    void Read(std::shared_ptr<Base>& value) {
        if (TakeNil()) return;
        const auto discriminator = ReadNumber().As<int32_t>();
        const bool known = Base::VisitType(discriminator, [&]<class Member>(Member*) {
            const auto member = std::make_shared<Member>();
            value = member;
            ReadFields(*member);
        });
        if (!known) throw FormatException("no such member of a family: " + std::to_string(discriminator));
    }
    template <Record T>
    void ReadRecord(T& record) {
        if constexpr (FamilyMember<T>) ReadInteger<int32_t>();  // the type is known already
        ReadFields(record);
    }
    template <Record T>
    void ReadFields(T& record) {
        auto mask = ReadInteger<uint64_t>();
        ForEachField(record, [&](size_t i, auto& field) {
            if (mask >> i & 1) Read(field);
            if constexpr (requires { field == nullptr; }) mask &= ~(uint64_t(!field) << i);
        });
        if (const auto missing = kRequiredFields<T> & ~mask)
            throw FormatException(std::string(FieldKey<T>(size_t(std::countr_zero(missing)))) + " is missing");
    }

    template <class T>
    T ReadScalar() {
        if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>)
            return ReadInteger<T>();
        else
            return ReadNumber().As<T>();
    }
    template <class T>
    T ReadInteger() {
        if (_last - _next > 8) {
            const auto form = detail::kIntegerMarkers[uint8_t(*_next)];
            if (form.size) {
                uint64_t bits;
                std::memcpy(&bits, _next + form.skip, 8);
                bits = detail::BigEnd(bits);
                _next += form.skip + form.size;
                const int shift = 64 - 8 * form.size;
                return T(form.isSigned ? uint64_t(int64_t(bits) >> shift) : bits >> shift);
            }
        }
        return ReadNumber().As<T>();
    }
    bool TakeNil() {
        if (_next == _last || *_next != '\xc0') return false;
        ++_next;
        return true;
    }
    Number ReadNumber();
    template <class U>
    U ReadBits();
    const char* Take(size_t size);

    const char *_next, *_last;
};

}  // namespace pelmora

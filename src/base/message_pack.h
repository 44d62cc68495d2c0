// The binary record format, in which tables, saves and replays are stored. It is made of MessagePack scalars, big end
// first, in their shortest form; the reader knows the type, so there are no keys:
//     record: [discriminator of a family member] [mask: bit i = field i is present] [the present fields in order]
//     list:   [count] [elements]          date: milliseconds since 1900 in UTC
#pragma once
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

class MessagePackSerializer {
public:
    template <class T>
    void Serialize(const T& value) {
        if constexpr (std::is_enum_v<T>) {
            PackInteger(int64_t(value));
        } else if constexpr (std::is_same_v<T, bool>) {
            _buffer.Write(value ? '\xc3' : '\xc2');
        } else if constexpr (std::is_integral_v<T>) {
            PackInteger(value);
        } else if constexpr (std::is_same_v<T, float>) {
            Pack('\xca', std::bit_cast<uint32_t>(value));
        } else if constexpr (std::is_same_v<T, double>) {
            Pack('\xcb', std::bit_cast<uint64_t>(value));
        } else if constexpr (requires { typename T::AliasOf; }) {
            Serialize(value.Value);
        } else {
            Write(value);
        }
    }
    std::string_view Full() const { return _buffer.Full(); }

private:
    void Write(std::string_view text) {
        const size_t n = text.size();
        if (n <= 31)
            _buffer.Write(char(0xa0 + n));
        else if (n <= 0xff)
            Pack('\xd9', uint8_t(n));
        else if (n <= 0xffff)
            Pack('\xda', uint16_t(n));
        else
            Pack('\xdb', uint32_t(n));
        _buffer.Write(text);
    }
    void Write(TimeSpan span) { PackInteger(span.Ticks); }
    void Write(DateTime date) { PackInteger(std::max<int64_t>(0, (date - DateTime::Earliest).TotalMilliseconds())); }
    template <class T>
    void Write(const std::optional<T>& value) {
        value ? Serialize(*value) : _buffer.Write('\xc0');
    }
    template <class T>
    void Write(const std::vector<T>& list) {
        PackInteger(uint64_t(list.size()));
        for (const T& element : list) Serialize(element);
    }
    template <class Base>
    void Write(const std::shared_ptr<Base>& member) {
        member ? VisitMember(std::as_const(*member), [this](const auto& m) { this->Serialize(m); })
               : _buffer.Write('\xc0');
    }
    template <Record T>
    void Write(const T& record) {
        static_assert(kFieldCount<T> <= 64, "the mask has 64 bits");
        if constexpr (FamilyMember<T>) PackInteger(int32_t(T::kDiscriminator));
        uint64_t mask = kRequiredFields<T>;
        ForEachField(record, [&](size_t i, const auto& field) { mask |= uint64_t(IsPresent(field)) << i; });
        PackInteger(mask);
        ForEachField(record, [&](size_t i, const auto& field) {
            if (mask >> i & 1) Serialize(field);
        });
    }

    template <class T>
    void PackInteger(T value) {
        if (value >= 0) {
            const auto v = uint64_t(value);
            if (v <= 0x7f)
                _buffer.Write(char(v));
            else if (v <= 0xff)
                Pack('\xcc', uint8_t(v));
            else if (v <= 0xffff)
                Pack('\xcd', uint16_t(v));
            else if (v <= 0xffffffff)
                Pack('\xce', uint32_t(v));
            else
                Pack('\xcf', v);
        } else {
            const auto v = int64_t(value);
            if (v >= -32)
                _buffer.Write(char(v));
            else if (v >= INT8_MIN)
                Pack('\xd0', uint8_t(v));
            else if (v >= INT16_MIN)
                Pack('\xd1', uint16_t(v));
            else if (v >= INT32_MIN)
                Pack('\xd2', uint32_t(v));
            else
                Pack('\xd3', uint64_t(v));
        }
    }
    template <class U>
    void Pack(char marker, U bits) {
        char* out = _buffer.Reserve(9);
        *out = marker;
        for (size_t i = 0; i < sizeof(U); i++) out[1 + i] = char(bits >> 8 * (sizeof(U) - 1 - i));
        _buffer.Commit(out + 1 + sizeof(U));
    }

    WriteBuffer _buffer;
};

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
        } else if constexpr (std::is_same_v<T, bool> || std::is_floating_point_v<T>) {
            value = ReadNumber().As<T>();
        } else if constexpr (std::is_integral_v<T>) {
            value = ReadInteger<T>();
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
        const auto count = ReadNumber().As<int64_t>();
        if (count < 0 || count > _last - _next) throw FormatException("impossible count");  // an element takes a byte
        list.reserve(std::min<size_t>(size_t(count), 4096 / sizeof(T) + 8));
        for (int64_t i = 0; i < count; i++) {
            if constexpr (std::is_same_v<T, bool>)
                list.push_back(ReadNumber().As<bool>());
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
        if constexpr (FamilyMember<T>) ReadNumber();  // the type is known already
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
    T ReadInteger() {
        if (_next != _last && int8_t(*_next) >= 0) return T(*_next++);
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

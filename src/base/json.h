// The JSON record format: options, scripted scenes and everything that people write or read. A record is an object of
// its present fields under their keys; a member of a family says its "discriminator" first.
#pragma once
#include <charconv>
#include <cmath>
#include <concepts>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/date_time.h"
#include "base/eight_bytes.h"
#include "base/format_exception.h"
#include "base/record.h"
#include "base/write_buffer.h"

namespace pelmora {

class JsonSerializer {
public:
    template <class T>
    void Serialize(const T& value) {
        _buffer.Commit(Write(_buffer.Begin(kRoom), value));
    }
    std::string_view Full() const { return _buffer.Full(); }

private:
    // Every Write gets the place to write to, with this much room, and returns the next one.
    static constexpr size_t kRoom = 64;

    template <class T>
    char* Write(char* out, const T& value) {
        if constexpr (std::is_enum_v<T>) {
            return WriteInt(out, int64_t(value));
        } else if constexpr (std::is_same_v<T, bool>) {
            return Put(out, value ? std::string_view("true") : "false");
        } else if constexpr (std::is_integral_v<T>) {
            return WriteInt(out, value);
        } else if constexpr (std::is_floating_point_v<T>) {
            return WriteFloat(out, value);
        } else if constexpr (requires { typename T::AliasOf; }) {
            return Write(out, value.Value);
        } else {
            return WriteRecord(out, value);
        }
    }
    char* Write(char* out, const std::string& text);
    char* Write(char* out, TimeSpan span) { return WriteInt(out, span.Ticks); }
    char* Write(char* out, DateTime date);  // as a clock in Japan shows it, to the second
    template <class T>
    char* Write(char* out, const std::optional<T>& value) {
        return value ? Write(out, *value) : Put(out, "null");
    }
    template <class Base>
    char* Write(char* out, const std::shared_ptr<Base>& member) {
        if (!member) return Put(out, "null");
        VisitMember(std::as_const(*member), [&](const auto& m) { out = this->Write(out, m); });
        return out;
    }
    template <class T>
    char* Write(char* out, const std::vector<T>& list) {
        *out++ = '[';
        for (const T& element : list) {
            out = Write(_buffer.Room(out, kRoom), element);
            *out++ = ',';
        }
        return Close(out, ']');
    }
    template <Record T>
    char* WriteRecord(char* out, const T& record) {
        *out++ = '{';
        if constexpr (FamilyMember<T>) {
            out = WriteInt(Put(out, "\"discriminator\":"), int64_t(T::kDiscriminator));
            *out++ = ',';
        }
        ForEachField(record, [&](size_t i, const auto& field) {
            if (!IsWritable(field) && !(kRequiredFields<T> >> i & 1)) return;
            const auto key = detail::Keys<T>::kQuoted[i];
            out = Write(Put(_buffer.Room(out, key.size() + kRoom), key), field);
            *out++ = ',';
        });
        return Close(out, '}');
    }
    static char* Close(char* out, char bracket) {  // in place of the comma behind the last element
        if (out[-1] == ',') --out;
        *out = bracket;
        return out + 1;
    }

    // JSON has no word for infinity: such a value is left out, or it would make the whole text unreadable.
    template <class T>
    static bool IsWritable(const T& field) {
        if constexpr (std::is_floating_point_v<T>) return std::isfinite(field);
        if constexpr (requires { std::isfinite(*field); }) return field && std::isfinite(*field);
        return IsPresent(field);
    }
    static char* WriteInt(char* out, std::integral auto value) {
        auto number = uint64_t(value);
        if (value < 0) *out++ = '-', number = -number;
        return number < 100'000'000 ? WriteDigits(out, uint32_t(number)) : std::to_chars(out, out + 24, number).ptr;
    }
    static char* WriteDigits(char* out, uint32_t number) {
        const uint64_t digits = eight::Digits(number);
        const int zeros = eight::First(digits | uint64_t(1) << 56);
        eight::Store(out, (digits | eight::All('0')) >> 8 * zeros);
        return out + 8 - zeros;
    }
    template <class T>
    static char* WriteFloat(char* out, T value);

    WriteBuffer _buffer;
};

struct TextLocation {  // counted from 1, in characters
    int Row = 1, Column = 1;
    std::string ToString() const { return std::to_string(Row) + ", " + std::to_string(Column); }
};

struct JsonDiagnostics {
    std::string Token;  // from the start of the innermost value to where reading stopped
    size_t Begin = 0, End = 0;
    TextLocation Location;
    std::vector<std::string> Keys;  // the way there, outermost first
    std::string ToString() const;
};

// The message says what is wrong: mostly the token that cannot stand there, a word or the name of its kind. The
// diagnostics tell where.
struct JsonDeserializerException : FormatException {
    JsonDeserializerException(const std::string& token, JsonDiagnostics diagnostics)
        : FormatException(token), Diagnostics(std::move(diagnostics)) {}
    JsonDiagnostics Diagnostics;
};

// Reads keys in any order, skips unknown ones, and is quickest with what JsonSerializer wrote.
class JsonDeserializer {
public:
    explicit JsonDeserializer(std::string_view text) : _text(text), _next(text.data()), _last(_next + text.size()) {}

    // Nothing for an empty text and for null.
    template <class T>
    std::optional<T> Deserialize() {
        std::optional<T> value;
        if (Peek() != '\0') Read(value);
        return value;
    }

private:
    template <class T>
    void Read(T& value) {
        if constexpr (std::is_enum_v<T>) {
            value = T(ReadInt());
        } else if constexpr (std::is_same_v<T, bool>) {
            value = ReadBool();
        } else if constexpr (std::is_integral_v<T>) {
            value = T(ReadInt());
        } else if constexpr (std::is_floating_point_v<T>) {
            value = ReadFloat<T>();
        } else if constexpr (requires { typename T::AliasOf; }) {
            Read(value.Value);
        } else {
            ReadRecord(value);
        }
    }
    void Read(std::string& text);
    void Read(TimeSpan& span) { span.Ticks = int64_t(ReadInt()); }
    void Read(DateTime& date);
    template <class T>
    void Read(std::optional<T>& value) {
        if (TakeNull())
            value.reset();
        else
            Read(value.emplace());
    }
    template <class T>
    void Read(std::vector<T>& list) {
        list.clear();
        if (TakeNull()) return;
        Expect('[');
        while (!Take(']')) {
            if constexpr (std::is_same_v<T, bool>)
                list.push_back(ReadBool());
            else
                Read(list.emplace_back());
            Take(',');
        }
    }
    template <class Base>
    void Read(std::shared_ptr<Base>& value) {
        value.reset();
        if (TakeNull()) return;
        const auto discriminator = FindDiscriminator();
        if (!discriminator) return SkipValue();  // without a discriminator the type is unknown
        const bool known = Base::VisitType(*discriminator, [&]<class Member>(Member*) {
            const auto member = std::make_shared<Member>();
            ReadRecord(*member);
            value = member;
        });
        if (!known) Fail("no such discriminator: " + std::to_string(*discriminator), _next);
    }

    template <Record T>
    void ReadRecord(T& record) {
        Expect('{');
        const char* begin = _next;
        uint64_t seen = 0;
        const auto read = [&](size_t i, auto& field) {
            Read(field);
            if constexpr (requires { field == nullptr; })
                seen |= uint64_t(bool(field)) << i;
            else
                seen |= uint64_t(1) << i;
            Take(',');
        };
        if constexpr (FamilyMember<T>)
            if (TakeRaw("\"discriminator\":")) ReadInt(), Take(',');
        for (;;) {
            ForEachField(record, [&](size_t i, auto& field) {
                if (TakeRaw(detail::Keys<T>::kQuoted[i])) read(i, field);
            });
            if (Take('}')) break;
            // Unknown, out of order or written with spaces.
            const auto key = ReadKey();
            bool known = false;
            ForEachField(record, [&](size_t i, auto& field) {
                if (!known && key == FieldKey<T>(i)) known = true, read(i, field);
            });
            if (!known) SkipValue(), Take(',');
        }
        if (const auto missing = kRequiredFields<T> & ~seen)
            Fail(std::string(FieldKey<T>(size_t(std::countr_zero(missing)))) + " is missing", begin);
    }

    char Peek() {  // the next byte that is no white space; 0 at the end
        return _next != _last && *_next > ' ' ? *_next : SkipSpace();
    }
    char SkipSpace();
    bool Take(char token) {
        if (Peek() != token) return false;
        ++_next;
        return true;
    }
    void Expect(char token) {
        if (!Take(token)) Unexpected();
    }
    bool TakeRaw(std::string_view bytes) {
        if (size_t(_last - _next) < bytes.size() || std::memcmp(_next, bytes.data(), bytes.size()) != 0) return false;
        _next += bytes.size();
        return true;
    }
    bool TakeNull();
    uint64_t ReadInt();  // cut to the field's width by the caller
    template <class T>
    T ReadFloat();
    bool ReadBool();
    std::string_view ReadRawString();  // escapes left as they are
    std::string_view ReadKey();
    std::optional<int32_t> FindDiscriminator();  // of the object that starts here; nothing is consumed
    void SkipValue();
    void AppendEscape(std::string& text);
    [[noreturn, gnu::cold]] void Unexpected();
    [[noreturn, gnu::cold]] void Fail(const std::string& token, const char* begin);

    std::string_view _text;
    const char *_next, *_last;
};

}  // namespace pelmora

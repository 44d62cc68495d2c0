// The JSON record format: options, scripted scenes and everything that people write or read. A record is an object of
// its present fields under their keys; a member of a family says its "discriminator" first.
#pragma once
#include <cmath>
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

class JsonSerializer {
public:
    template <class T>
    void Serialize(const T& value) {
        if constexpr (std::is_enum_v<T>) {
            WriteDecimal(int64_t(value));
        } else if constexpr (std::is_same_v<T, bool>) {
            _buffer.Write(value ? std::string_view("true") : "false");
        } else if constexpr (std::is_integral_v<T>) {
            WriteDecimal(std::conditional_t<std::is_signed_v<T>, int64_t, uint64_t>(value));
        } else if constexpr (std::is_floating_point_v<T>) {
            WriteFloat(value);
        } else if constexpr (requires { typename T::AliasOf; }) {
            Serialize(value.Value);
        } else {
            Write(value);
        }
    }
    std::string_view Full() const { return _buffer.Full(); }

private:
    void Write(std::string_view text);
    void Write(TimeSpan span) { WriteDecimal(span.Ticks); }
    void Write(DateTime date);  // as a clock in Japan shows it, to the second
    template <class T>
    void Write(const std::optional<T>& value) {
        value ? Serialize(*value) : _buffer.Write("null");
    }
    template <class Base>
    void Write(const std::shared_ptr<Base>& member) {
        member ? VisitMember(std::as_const(*member), [this](const auto& m) { this->Serialize(m); })
               : _buffer.Write("null");
    }
    template <class T>
    void Write(const std::vector<T>& list) {
        _buffer.Write('[');
        for (const T& element : list) {
            Serialize(element);
            _buffer.Write(',');
        }
        Close(']');
    }
    template <Record T>
    void Write(const T& record) {
        _buffer.Write('{');
        if constexpr (FamilyMember<T>) {
            _buffer.Write("\"discriminator\":");
            WriteDecimal(int64_t(T::kDiscriminator));
            _buffer.Write(',');
        }
        ForEachField(record, [&](size_t i, const auto& field) {
            if (!IsWritable(field) && !(kRequiredFields<T> >> i & 1)) return;
            _buffer.Write(detail::Keys<T>::kQuoted[i]);
            Serialize(field);
            _buffer.Write(',');
        });
        Close('}');
    }

    // JSON has no word for infinity: such a value is left out, or it would make the whole text unreadable.
    template <class T>
    static bool IsWritable(const T& field) {
        if constexpr (std::is_floating_point_v<T>) return std::isfinite(field);
        if constexpr (requires { std::isfinite(*field); }) return field && std::isfinite(*field);
        return IsPresent(field);
    }
    template <class T>
    void WriteDecimal(T value);  // int64_t or uint64_t
    void WriteFloat(float value);
    void WriteFloat(double value);
    void Close(char bracket) {  // in place of the comma behind the last element
        if (_buffer.Full().back() == ',') _buffer.Commit(_buffer.Reserve(0) - 1);
        _buffer.Write(bracket);
    }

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

// The message is the token that cannot stand there: a word, or the name of its kind.
struct JsonDeserializerException : FormatException {
    JsonDeserializerException(const std::string& token, JsonDiagnostics diagnostics)
        : FormatException(token + " at " + diagnostics.ToString()), Diagnostics(std::move(diagnostics)) {}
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
        if (!discriminator) return SkipValue();  // nobody can tell what it is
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
        if (!std::string_view(_next, size_t(_last - _next)).starts_with(bytes)) return false;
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

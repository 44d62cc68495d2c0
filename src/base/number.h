#pragma once
#include <bit>
#include <cstdint>
#include <string>
#include <type_traits>

#include "base/format_exception.h"

namespace pelmora {

enum class NumberType : uint8_t {
    _null,
    _bool,
    _byte,
    _sbyte,
    _short,
    _ushort,
    _int,
    _uint,
    _long,
    _ulong,
    _float,
    _double
};

// One scalar as it stood in the data. Any integer goes into any integer field, cut to its width, and either float into
// either; nothing is converted between the two.
struct Number {
    NumberType Type = NumberType::_null;
    uint64_t Bits = 0;  // integers widened with their sign

    bool IsNull() const { return Type == NumberType::_null; }

    template <class T>
        requires std::is_arithmetic_v<T>
    T As() const {
        if constexpr (std::is_same_v<T, bool>) {
            if (Type == NumberType::_bool) return Bits != 0;
        } else if constexpr (std::is_integral_v<T>) {
            if (Type >= NumberType::_byte && Type <= NumberType::_ulong) return T(Bits);
        } else {
            if (Type == NumberType::_float) return T(std::bit_cast<float>(uint32_t(Bits)));
            if (Type == NumberType::_double) return T(std::bit_cast<double>(Bits));
        }
        Refuse(NameOf<T>());
    }

private:
    template <class T>
    static constexpr const char* NameOf() {
        constexpr const char* kIntegers[][2] = {
            {"byte", "sbyte"}, {"ushort", "short"}, {"uint", "int"}, {"ulong", "long"}};
        if constexpr (std::is_same_v<T, bool>) return "bool";
        if constexpr (std::is_floating_point_v<T>) return sizeof(T) == 4 ? "float" : "double";
        return kIntegers[std::countr_zero(sizeof(T))][std::is_signed_v<T>];
    }
    [[noreturn, gnu::cold]] void Refuse(const char* target) const {
        constexpr const char* kNames[] = {"_null", "_bool", "_byte", "_sbyte", "_short", "_ushort",
                                          "_int",  "_uint", "_long", "_ulong", "_float", "_double"};
        throw FormatException("cannot convert to " + std::string(target) + ". actual: " + kNames[int(Type)]);
    }
};

}  // namespace pelmora

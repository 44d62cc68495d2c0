// What every stored record has to pass when it is loaded, so that the rules may add and multiply its numbers and follow
// its lists without checks of their own.
#pragma once
#include "base/format_exception.h"
#include "base/record.h"

namespace pelmora {

// Two counts can be added in 32 bits. Factors, such as hit points and values of items, are multiplied with percentages
// and the numbers of the tables.
inline constexpr int32_t kMostCount = 1'000'000'000, kMostFactor = 100'000;

bool IsUnbounded(std::string_view key);

// Throws FormatException when no game can have stored this number under this key.
void ThrowIfOutOfRange(int32_t number, std::string_view key);

// The same for all numbers inside; a nil in a list of records is refused, too.
template <class T>
void ThrowIfOutOfRange(const T& value, std::string_view key = {}) {
    if constexpr (Record<T>) {
        if (IsUnbounded(key)) return;
        ForEachField(value, [](size_t i, const auto& field) { ThrowIfOutOfRange(field, FieldKey<T>(i)); });
    } else if constexpr (requires { typename T::AliasOf; }) {
        ThrowIfOutOfRange(value.Value, key);
    } else if constexpr (requires { value.has_value(); }) {
        if (value) ThrowIfOutOfRange(*value, key);
    } else if constexpr (requires { value->Discriminator(); }) {
        if (!value) throw FormatException("a nil among " + std::string(key));
        VisitMember(*value, [](const auto& member) { ThrowIfOutOfRange(member); });
    } else if constexpr (std::ranges::range<T> && !std::is_same_v<T, std::string>) {
        for (const auto& element : value) ThrowIfOutOfRange(element, key);
    }
}

}  // namespace pelmora

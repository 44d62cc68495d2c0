// Records: everything that is stored. A record names its fields once, in stored order,
//
//     struct Checkpoint {
//         int32_t FloorNumber = 0;
//         int32_t StartPlayerLevel = 0;
//         FIELDS(FloorNumber, StartPlayerLevel)
//     };
//
// and codecs, equality and content checks read that list. The stored key is the name in lower snake case
// (floor_number). Only ever add fields at the end: their order is the stored form.
//
// Fields are numbers, flags, enumerations, DateTime, std::string, other records, and std::optional and std::vector of
// these. A plain text or list that is empty is stored as absent; std::optional keeps the two apart. REQUIRED(Name, ...)
// beside FIELDS lists the fields without which a record is malformed, UNSTORED(Name, ...) members that are not fields.
// A member that stands neither in FIELDS nor in UNSTORED does not compile, except for pointers: they are links, set
// after loading.
//
// A family is told apart by a discriminator. Its base names the members, and a std::shared_ptr to it holds any of them:
//
//     struct Price : Family<PriceType, struct PriceGold, struct PriceMedal> {};
//     struct PriceGold : MemberOf<Price, PriceType::Gold> {
//         int32_t Value = 0;
//         FIELDS(Value)
//     };
#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#define FIELDS(...)                                               \
    static constexpr std::string_view kFieldNames = #__VA_ARGS__; \
    template <class Visit>                                        \
    constexpr decltype(auto) VisitFields(Visit&& visit) {         \
        return visit(__VA_ARGS__);                                \
    }                                                             \
    template <class Visit>                                        \
    constexpr decltype(auto) VisitFields(Visit&& visit) const {   \
        return visit(__VA_ARGS__);                                \
    }
#define REQUIRED(...) static constexpr std::string_view kRequiredNames = #__VA_ARGS__;
#define UNSTORED(...) static constexpr std::string_view kUnstoredNames = #__VA_ARGS__;

namespace pelmora {

template <class T>
concept Record = requires { T::kFieldNames; };

template <class T>
concept FamilyMember = Record<T> && requires { typename T::FamilyBase; };

template <class Type, class... Members>
struct Family {
    virtual ~Family() = default;
    virtual Type Discriminator() const = 0;
    FIELDS()

    // Calls visit with a null Member* of the type that a discriminator stands for; false when there is none.
    template <class Visit>
    static bool VisitType(int32_t discriminator, Visit&& visit) {
        return ((int32_t(Members::kDiscriminator) == discriminator && (visit(static_cast<Members*>(nullptr)), true)) ||
                ...);
    }
};

template <class Base, auto discriminator>
struct MemberOf : Base {
    using FamilyBase = Base;
    static constexpr auto kDiscriminator = discriminator;
    decltype(discriminator) Discriminator() const override { return discriminator; }
    FIELDS()
};

// Calls visit with a member of a family as what it is.
template <class Base, class Visit>
void VisitMember(Base& member, Visit&& visit) {
    Base::VisitType(int32_t(member.Discriminator()), [&]<class M>(M*) {
        visit(static_cast<std::conditional_t<std::is_const_v<Base>, const M, M>&>(member));
    });
}

namespace detail {

// The stored keys of a list of names, each written as it stands in JSON: "floor_number":
template <const std::string_view& names>
struct OwnKeys {
    static constexpr size_t kCount = [] {
        size_t n = names.empty() ? 0 : 1;
        for (const char c : names) n += c == ',';
        return n;
    }();
    struct Table {
        std::array<char, names.size() * 2 + 4> text{};
        std::array<uint16_t, kCount + 1> end{};
    };
    static constexpr Table kTable = [] {
        Table table;
        size_t out = 0, key = 0;
        for (size_t i = 0; i < names.size(); i++) {
            const char c = names[i];
            const bool first = i == 0 || names[i - 1] == ' ', capital = c >= 'A' && c <= 'Z';
            if (c == ' ') continue;
            if (first) table.text[out++] = '"';
            if (capital && !first) table.text[out++] = '_';
            if (c != ',') table.text[out++] = capital ? char(c + 32) : c;
            if (c == ',' || i + 1 == names.size()) {
                table.text[out++] = '"';
                table.text[out++] = ':';
                table.end[++key] = uint16_t(out);
            }
        }
        return table;
    }();
    static constexpr std::string_view Get(size_t i) {
        return {kTable.text.data() + kTable.end[i], size_t(kTable.end[i + 1] - kTable.end[i])};
    }
};

template <class T>
struct Keys {
    static constexpr size_t kInherited = [] {
        if constexpr (FamilyMember<T>) return OwnKeys<T::FamilyBase::kFieldNames>::kCount;
        return size_t(0);
    }();
    static constexpr size_t kCount = kInherited + OwnKeys<T::kFieldNames>::kCount;
    static constexpr auto kQuoted = [] {
        std::array<std::string_view, kCount> all;
        if constexpr (FamilyMember<T>)
            for (size_t i = 0; i < kInherited; i++) all[i] = OwnKeys<T::FamilyBase::kFieldNames>::Get(i);
        for (size_t i = kInherited; i < kCount; i++) all[i] = OwnKeys<T::kFieldNames>::Get(i - kInherited);
        return all;
    }();
};

template <FamilyMember T>
constexpr auto& BaseOf(T& member) {
    using Base = std::remove_const_t<T>::FamilyBase;
    return static_cast<std::conditional_t<std::is_const_v<T>, const Base, Base>&>(member);
}

// Counts the members of a record that FIELDS must name.
struct MemberCounter {
    size_t& count;
    constexpr void operator()(const auto&...) const {}  // a brace or a base
    constexpr void operator()(const char*, const char* indent, const char* type, const char*, const auto&...) const {
        const bool isNested = std::string_view(indent).size() > 2;
        count += !isNested && !std::string_view(type).ends_with('*');
    }
};
template <class T>
union Unbuilt {  // has the members of a record without making one
    constexpr Unbuilt() : nothing() {}
    constexpr ~Unbuilt() {}
    char nothing;
    T record;
};
template <class T>
inline constexpr Unbuilt<T> kUnbuilt;
template <class T>
constexpr size_t kMemberCount = [] {
    size_t count = 0;
    // The compiler calls the counter as if to print the record, once for every member.
    const auto add = [&](const auto* part) { __builtin_dump_struct(part, MemberCounter{count}); };
    if constexpr (FamilyMember<T>) add(&BaseOf(kUnbuilt<T>.record));
    add(&kUnbuilt<T>.record);
    if constexpr (requires { T::kUnstoredNames; }) count -= OwnKeys<T::kUnstoredNames>::kCount;
    return count;
}();

}  // namespace detail

template <Record T>
constexpr size_t kFieldCount = detail::Keys<std::remove_const_t<T>>::kCount;

template <Record T>
constexpr std::string_view FieldKey(size_t index) {
    const auto quoted = detail::Keys<std::remove_const_t<T>>::kQuoted[index];
    return quoted.substr(1, quoted.size() - 3);
}

// Calls visit(index, field) for every field in stored order; those of a family's base come first.
template <Record T, class Visit>
constexpr void ForEachField(T& record, Visit&& visit) {
    static_assert(detail::kMemberCount<std::remove_const_t<T>> == kFieldCount<T>,
                  "FIELDS leaves out a member of this record: it would never be saved");
    size_t index = 0;
    const auto each = [&](auto&... fields) { (visit(index++, fields), ...); };
    if constexpr (FamilyMember<T>) detail::BaseOf(record).VisitFields(each);
    record.VisitFields(each);
}

// Whether a field has anything to store.
template <class T>
bool IsPresent(const T& field) {
    if constexpr (requires { field.empty(); }) return !field.empty();
    if constexpr (requires { field != nullptr; } || requires { field.has_value(); }) return bool(field);
    return true;
}

// Bit i stands for field i.
template <Record T>
constexpr uint64_t kRequiredFields = [] {
    uint64_t mask = 0;
    if constexpr (requires { T::kRequiredNames; }) {
        using Required = detail::OwnKeys<T::kRequiredNames>;
        for (size_t i = 0; i < kFieldCount<T>; i++)
            for (size_t k = 0; k < Required::kCount; k++)
                if (detail::Keys<T>::kQuoted[i] == Required::Get(k)) mask |= uint64_t(1) << i;
    }
    return mask;
}();

namespace detail {

template <class T>
bool Same(const T& a, const T& b) {
    return a == b;
}
template <class T>
bool Same(const std::vector<T>& a, const std::vector<T>& b);
template <class Base>
bool Same(const std::shared_ptr<Base>& a, const std::shared_ptr<Base>& b);

template <class T>
bool SameFields(const T& a, const T& b) {
    return a.VisitFields(
        [&](const auto&... x) { return b.VisitFields([&](const auto&... y) { return (Same(x, y) && ...); }); });
}

}  // namespace detail

template <Record T>
bool operator==(const T& a, const T& b) {
    if constexpr (FamilyMember<T>)
        if (!detail::SameFields(detail::BaseOf(a), detail::BaseOf(b))) return false;
    return detail::SameFields(a, b);
}

template <class T>
bool detail::Same(const std::vector<T>& a, const std::vector<T>& b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](const T& x, const T& y) { return Same(x, y); });
}
// Members of a family are compared by what they hold.
template <class Base>
bool detail::Same(const std::shared_ptr<Base>& a, const std::shared_ptr<Base>& b) {
    if (!a || !b || a->Discriminator() != b->Discriminator()) return a == b;
    bool same = false;
    VisitMember(*a, [&]<class M>(const M& member) { same = member == static_cast<const M&>(*b); });
    return same;
}

}  // namespace pelmora

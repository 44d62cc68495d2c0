#pragma once
#include <cstdint>
#include <string_view>
#include <utility>
#include <vector>

template <class E, E... values>
constexpr std::string_view SpellValues() {
    return __PRETTY_FUNCTION__;
}

// Whether an enumeration has a name for a value below the limit. The compiler knows: it spells such a value
// "pelmora::SkillType::Bread", and others "(pelmora::SkillType)7".
template <class E, int limit>
bool IsMember(int64_t value) {
    static const std::vector<bool> kMembers = [] {
        auto spelled = []<int... i>(std::integer_sequence<int, i...>) {
            return SpellValues<E, E(i)...>();
        }(std::make_integer_sequence<int, limit>());
        spelled.remove_prefix(spelled.find("values = <"));
        std::vector<bool> members;
        while (members.size() < limit) {
            const auto end = spelled.find_first_of(",>", 1);
            members.push_back(spelled.substr(0, end).find('(') == spelled.npos);
            spelled.remove_prefix(end);
        }
        return members;
    }();
    return value >= 0 && value < limit && kMembers[size_t(value)];
}

// How many values an enumeration has from the first one on, without a gap: the rows of a table in its order.
//     static_assert(std::size(kEffects) == CountMembers<Effect>());
template <class E, int first = 0>
constexpr size_t CountMembers() {
    constexpr std::string_view spelled = SpellValues<E, E(first)>();
    constexpr char start = spelled[spelled.find_last_of(":)") + 1];  // of the name, or of the number
    if constexpr (start >= '0' && start <= '9')
        return 0;
    else
        return 1 + CountMembers<E, first + 1>();
}

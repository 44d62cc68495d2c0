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

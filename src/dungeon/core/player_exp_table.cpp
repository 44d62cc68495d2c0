#include "dungeon/core/player_exp_table.h"

#include <algorithm>

namespace pelmora {

PlayerExpTable::PlayerExpTable(std::span<const PlayerExpMaster> rows) {
    int32_t top = 1;
    for (const auto& row : rows) top = std::clamp(row.Level, top, 255);
    _levels.resize(std::size_t(top) + 1);
    for (const auto& row : rows)
        if (row.Level > 0 && row.Level <= top) _levels[std::size_t(row.Level)] = {row.Exp, row.AttackBaseValue};
}

PlayerExpTable::ExpInfo PlayerExpTable::CalcExpInfo(int32_t exp) const {
    int32_t level = 1;
    while (level < PlayerMaxLevel() && exp >= GetExpRequiredToLevel(level + 1)) level++;
    float gauge = 0;
    if (level < PlayerMaxLevel()) {
        const int32_t from = GetExpRequiredToLevel(level), to = GetExpRequiredToLevel(level + 1);
        if (from != to) gauge = float(exp - from) / float(to - from);
    }
    return {level, gauge, GetAttackBaseValue(level)};
}

}  // namespace pelmora

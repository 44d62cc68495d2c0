#pragma once
#include <span>
#include <vector>

#include "masterdata/character.h"

namespace pelmora {

class PlayerExpTable {
public:
    explicit PlayerExpTable(std::span<const PlayerExpMaster> rows);
    int32_t PlayerMaxLevel() const { return int32_t(_levels.size()) - 1; }
    int32_t GetExpRequiredToLevel(int32_t level) const { return _levels[std::size_t(level)].exp; }
    int32_t GetAttackBaseValue(int32_t level) const { return _levels[std::size_t(level)].attackBaseValue; }
    struct ExpInfo {
        int32_t Level;
        float Gauge;  // 0 to 1
        int32_t AttackBaseValue;
    };
    ExpInfo CalcExpInfo(int32_t exp) const;

private:
    struct Entry {
        int32_t exp = 0, attackBaseValue = 0;
    };
    std::vector<Entry> _levels;  // by level
};

}  // namespace pelmora

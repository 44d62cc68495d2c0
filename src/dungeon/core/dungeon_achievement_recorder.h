#pragma once
#include <cstdint>
#include <set>

namespace pelmora {

// What a run does for the galleries at home.
class DungeonAchievementRecorder {
public:
    void SetTamed(int32_t enemyId) { _tamed.insert(enemyId); }
    bool IsTamed(int32_t enemyId) const { return _tamed.contains(enemyId); }
    // Nobody counts these yet.
    void IncreaseKilledCount(int32_t /*enemyId*/) {}
    void IncreaseCrystalCroppedCount(int32_t /*enemyId*/) {}
    void AcquiredItem(int32_t /*itemId*/) {}

private:
    std::set<int32_t> _tamed;
};

}  // namespace pelmora

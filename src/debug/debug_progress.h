#pragma once
#include "gamemodels/child_model_base.h"

namespace pelmora {

// What developers, tests and tools may do to the player's progress. A model like the game's own:
//     DebugProgress(game).DebugUnlockAllDungeon();
class DebugProgress final : public ChildModelBase {
public:
    using ChildModelBase::ChildModelBase;

    void DebugDeleteAllStorage() const;  // the game's own files; nothing is saved afterwards

    void DebugOpeningRedisplay() const;
    void DebugUnlockAllDungeon() const;
    void DebugUnopenedDungeonRewards() const;
    void DebugResetAchievedTimeAttack() const;
    void DebugUnopenedAllGifts() const;
    void DebugResetIsAcquiredTrophy() const;

    void DebugUnlockAllEnemyAchievements(bool isUnlockCrystal, bool isTamed) const;
    void DebugLockAllEnemyAchievements() const;
    void DebugReleaseAllEnemies() const;
};

}  // namespace pelmora

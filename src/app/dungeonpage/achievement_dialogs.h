#pragma once
#include "app/dungeonpage/clear_icons.h"

namespace pelmora {

// At the end of a run: lights the clear achievements that its result has changed, and closes by itself.
struct AchievementAnimationDialogModel : BindableBase {
    AchievementAnimationDialogModel(DungeonClearStatus prev, DungeonClearStatus now)
        : PrevAchievement(std::move(prev)), NowAchievement(std::move(now)) {}
    const DungeonClearStatus PrevAchievement, NowAchievement;  // of the same dungeon
};

// Tells which star stands for which condition, whether it is reached or not.
struct AchievementDetailDialogModel : BindableBase {
    explicit AchievementDetailDialogModel(DungeonClearStatus status) : DungeonAchievement(std::move(status)) {}
    const DungeonClearStatus DungeonAchievement;
};

}  // namespace pelmora

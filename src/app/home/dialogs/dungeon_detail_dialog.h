// One dungeon and the player's record in it. Answers true when the player decides on it.
#pragma once
#include "app/dungeonpage/clear_icons.h"
#include "gamemodels/dungeon_model.h"

namespace pelmora {

struct DungeonDetailDialogModel : BindableBase {
    DungeonDetailDialogModel(const DungeonModel& dungeons, const DungeonMaster& master)
        : Master(master),
          DungeonClearCount(dungeons.GetAchievedCount(master.Id)),
          DungeonTotalPlayCount(dungeons.GetTotalPlayCount(master.Id)),
          DungeonAchievement(dungeons.GetDungeonClearStatus(master.Id)),
          Sealed(dungeons.GetSealed(master)) {}
    const DungeonMaster& Master;
    const int32_t DungeonClearCount, DungeonTotalPlayCount;
    const DungeonClearStatus DungeonAchievement;
    const std::optional<SealType> Sealed;
};

}  // namespace pelmora

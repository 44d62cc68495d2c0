#pragma once
#include "dungeon/core/run/dungeon_page_model.h"
#include "navigation/page_navigator.h"

namespace pelmora {

class GameModel;

// What the group "Dungeon" is to run.
struct DungeonGroupModel : BindableBase {
    int32_t SelectedDungeonMasterId = 0, SelectedCharacterMasterId = 0, SelectedFloorNumber = 1, PlayerLevel = 1;

    // The first real dungeon with the first character, for as long as there is no home to choose them in. What earlier
    // runs have brought home waits in the storehouse for that day; the least valuable is sold when it is full.
    static std::shared_ptr<DungeonGroupModel> CreateModelForFirstDungeon(GameModel& game);
};

class DungeonNavigator final : public GroupModelStateMachinePageNavigatorBase<DungeonGroupModel> {
    using GroupModelStateMachinePageNavigatorBase::GroupModelStateMachinePageNavigatorBase;
    void Initialize() override;
};

}  // namespace pelmora

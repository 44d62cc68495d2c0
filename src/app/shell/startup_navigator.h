#pragma once
#include "navigation/page_navigator.h"

namespace pelmora {

class GameModel;

// Where the player goes from the title.
enum class NavigationType : int32_t { Forward = 0, Refresh = 1, Dungeon = 2, Tutorial = 3, Opening = 4, Ending = 5 };

struct StartupGroupModel : BindableBase {
    explicit StartupGroupModel(pelmora::GameModel& game) : GameModel(game) {}
    pelmora::GameModel& GameModel;
};

class StartupNavigator final : public GroupModelStateMachinePageNavigatorBase<StartupGroupModel> {
    using GroupModelStateMachinePageNavigatorBase::GroupModelStateMachinePageNavigatorBase;
    void Initialize() override;
};

}  // namespace pelmora

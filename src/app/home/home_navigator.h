#pragma once
#include "navigation/page_navigator.h"
#include "savedata/ranking.h"

namespace pelmora {

class GameModel;

// One for each entry into the page group "Home".
struct HomeGroupModel {
    explicit HomeGroupModel(GameModel& game, std::optional<AdventureResult> result = {})
        : Game(game), LatestAdventureResult(std::move(result)) {}
    GameModel& Game;
    std::optional<AdventureResult> LatestAdventureResult;  // of the run that the player comes back from
};

// Shows the home page and leaves the group with the first request of its view. It listens only after the arrival
// sequence: a run or an expedition published before that is lost, a tap on the ranch is kept.
class HomeNavigator final : public GroupModelStateMachinePageNavigatorBase<HomeGroupModel> {
    using GroupModelStateMachinePageNavigatorBase::GroupModelStateMachinePageNavigatorBase;
    void Initialize() override;
};

}  // namespace pelmora

#pragma once
#include "app/home/ranch/ranch_page_model.h"
#include "navigation/page_navigator.h"

namespace pelmora {

// One for each entry into the page group "Ranch".
struct RanchGroupModel {
    explicit RanchGroupModel(GameModel& game);  // begins with the favourites, unless only other tabs have monsters
    RanchGroupModel(GameModel& game, pelmora::RanchEnemyType tab) : Game(game), RanchEnemyType(tab) {}
    GameModel& Game;
    pelmora::RanchEnemyType RanchEnemyType = pelmora::RanchEnemyType::Favorite;
};

// Another tab enters the group again, which adds nothing to the history.
class RanchNavigator final : public GroupModelStateMachinePageNavigatorBase<RanchGroupModel> {
    using GroupModelStateMachinePageNavigatorBase::GroupModelStateMachinePageNavigatorBase;
    void Initialize() override;
};

}  // namespace pelmora

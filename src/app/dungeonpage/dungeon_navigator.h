#pragma once
#include "app/dungeonpage/dungeon_group_model.h"
#include "navigation/page_navigator.h"

namespace pelmora {

// Shows the dungeon page once and turns its result into the next page group.
class DungeonNavigator final : public GroupModelStateMachinePageNavigatorBase<DungeonGroupModel> {
    using GroupModelStateMachinePageNavigatorBase::GroupModelStateMachinePageNavigatorBase;
    void Initialize() override;
    TransitionKey KeyOf(const HomeGroupModelParameter& result) const;
};

}  // namespace pelmora

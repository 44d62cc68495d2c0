#pragma once
#include "navigation/page_navigator.h"

namespace pelmora {

struct StartupGroupModel : BindableBase {};

// The title, from which the player goes on to everything else.
class StartupNavigator final : public GroupModelStateMachinePageNavigatorBase<StartupGroupModel> {
    using GroupModelStateMachinePageNavigatorBase::GroupModelStateMachinePageNavigatorBase;
    void Initialize() override;
};

}  // namespace pelmora

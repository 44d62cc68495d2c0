#pragma once
#include "gamemodels/child_model_base.h"

namespace pelmora {

class ExpeditionModel final : public ChildModelBase {
public:
    using ChildModelBase::ChildModelBase;
    void UpdateUnlockState() {}
};

}  // namespace pelmora

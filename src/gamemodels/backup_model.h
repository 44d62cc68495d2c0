#pragma once
#include "gamemodels/child_model_base.h"

namespace pelmora {

class BackupModel final : public ChildModelBase {
public:
    using ChildModelBase::ChildModelBase;
};

}  // namespace pelmora

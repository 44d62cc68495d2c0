// Lists the eight seals and checks those that were kept, in one run or in all clears of a dungeon.
#pragma once
#include "masterdata/seal_type.h"
#include "tasks/bindable.h"

namespace pelmora {

struct SealedDetailDialogModel : BindableBase {
    explicit SealedDetailDialogModel(SealType sealed) : Sealed(sealed) {}
    const SealType Sealed;
};

}  // namespace pelmora

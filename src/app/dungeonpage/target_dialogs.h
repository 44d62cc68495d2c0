#pragma once
#include "app/dungeonpage/item_selection_dialog.h"

namespace pelmora {

struct TrapMaster;

// On which item something is to work, or what goes in exchange for the item underfoot.
struct DungeonTargetItemSelectionDialogModel : BindableBase {
    DungeonTargetItemSelectionDialogModel(DungeonItemOperationMode mode, const std::vector<ItemRef>& items,
                                          const std::function<bool(const DungeonItem&)>& isEquipped);
    const DungeonItemOperationMode Mode;
    std::vector<std::shared_ptr<DungeonItemSelectionContentModel>> ContentModels;
};

// Whether to step on a trap on purpose.
struct DungeonTrapOperationDialogModel : BindableBase {
    explicit DungeonTrapOperationDialogModel(const TrapMaster& trap) : Trap(trap) {}
    const TrapMaster& Trap;
};

}  // namespace pelmora

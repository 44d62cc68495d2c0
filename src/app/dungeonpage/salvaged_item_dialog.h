#pragma once
#include "app/storehouse/item_row.h"

namespace pelmora {

struct DungeonResult;

// The items that a run brings home.
struct DungeonSalvagedItemDialogModel : BindableBase {
    explicit DungeonSalvagedItemDialogModel(const DungeonResult& result);
    ItemRows ContentModels;
    const bool IsEquippedItemCursed;  // such items come home unequipped, which the dialog says
};

}  // namespace pelmora

#pragma once
#include "app/dungeonpage/item_selection_dialog.h"

namespace pelmora {

// Shows the baggage and the item underfoot for a moment during a replay. The used item blinks.
struct DungeonItemSelectionReplayDialogModel : BindableBase {
    DungeonItemSelectionReplayDialogModel(const Player& player, const ItemRef& used, const ItemRef& foot);
    const bool UseCrystal;  // the crystals are listed, not the baggage
    std::vector<std::shared_ptr<DungeonItemSelectionContentModel>> ContentModels;
    std::shared_ptr<DungeonItemSelectionContentModel> Foot;  // null: nothing
};

}  // namespace pelmora

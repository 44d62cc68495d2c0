#pragma once
#include "app/dungeonpage/item_selection_dialog.h"

namespace pelmora {

// What the player of a recorded run carried, and what lay underfoot. Who looks on sees it for a moment, with what is
// used pointed out.
struct DungeonItemSelectionReplayDialogModel : BindableBase {
    DungeonItemSelectionReplayDialogModel(const Player& player, const ItemRef& used, const ItemRef& foot);
    const bool UseCrystal;  // the crystals are listed, not the baggage
    std::vector<std::shared_ptr<DungeonItemSelectionContentModel>> ContentModels;
    std::shared_ptr<DungeonItemSelectionContentModel> Foot;  // null: nothing
};

}  // namespace pelmora

#include "app/dungeonpage/salvaged_item_dialog.h"

#include <algorithm>

#include "gamemodels/run_records.h"
#include "navigation/list_dialog.h"

namespace pelmora {

DungeonSalvagedItemDialogModel::DungeonSalvagedItemDialogModel(const DungeonResult& result)
    : IsEquippedItemCursed(!result.CursedEquippedItemIds.empty()) {
    for (const auto& item : result.BaggageItems)
        ContentModels.push_back(
            std::make_shared<ItemRowModel>(item, std::ranges::count(result.EquippedItemIds, item.Id) > 0));
}

class DungeonSalvagedItemDialog final : public ListDialog<DungeonSalvagedItemDialogModel, ItemRowModel> {
    Part<> _cursed{this, "cursed"};

    void Bind(DungeonSalvagedItemDialogModel& model) override {
        ShowRows(model.ContentModels);
        ShrinkToRows(model.ContentModels.size());
        ShowIf(_cursed, model.IsEquippedItemCursed);
    }
};
REGISTER_VIEW(DungeonSalvagedItemDialog, "Dialogs/DungeonSalvagedItemDialog");

}  // namespace pelmora

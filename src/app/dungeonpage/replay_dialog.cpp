#include "app/dungeonpage/replay_dialog.h"

#include "dungeon/actors/player.h"
#include "dungeon/skills/items/dungeon_item.h"
#include "navigation/dialog.h"
#include "ui/content_control.h"
#include "ui/list_view.h"

namespace pelmora {

DungeonItemSelectionReplayDialogModel::DungeonItemSelectionReplayDialogModel(const Player& player, const ItemRef& used,
                                                                             const ItemRef& foot)
    : UseCrystal(used && used->IsCrystal()) {
    for (const auto& item : UseCrystal ? player.Crystals() : player.Items())
        ContentModels.push_back(
            std::make_shared<DungeonItemSelectionContentModel>(item, player.IsEquipItem(*item), item == used));
    if (foot && (!used || foot->IsCrystal() == UseCrystal))
        Foot = std::make_shared<DungeonItemSelectionContentModel>(foot, false, foot == used);
}

class DungeonItemSelectionReplayDialog final : public Dialog<DungeonItemSelectionReplayDialogModel> {
    Part<ListView> _items{this, "items"};
    Part<ContentControl> _foot{this, "foot"};
    Part<> _footless{this, "footless"};

    void Bind(DungeonItemSelectionReplayDialogModel& model) override {
        if (model.UseCrystal) {  // one wide row each, which has room for the description
            auto& grid = *_items->GetComponent<engine::GridLayoutGroup>();
            grid.CellSize = {grid.CellSize.x * 2 + grid.Spacing.x, 88};
            grid.ConstraintCount = 1;
        }
        Show(_items, model.ContentModels);
        if (model.Foot) Show(_foot, model.Foot);
        ShowIf(_footless, !model.Foot);
        CloseAfter(TimeSpan::FromSeconds(2.5));
    }
};
REGISTER_VIEW(DungeonItemSelectionReplayDialog, "Dialogs/DungeonItemSelectionReplayDialog");

}  // namespace pelmora

#include "app/dungeonpage/replay_dialog.h"

#include "dungeon/actors/player.h"
#include "dungeon/skills/items/dungeon_item.h"
#include "navigation/list_dialog.h"
#include "tasks/task_helper.h"
#include "ui/content_control.h"

namespace pelmora {

DungeonItemSelectionReplayDialogModel::DungeonItemSelectionReplayDialogModel(const Player& player, const ItemRef& used,
                                                                             const ItemRef& foot) {
    const bool isCrystal = used && used->IsCrystal();
    for (const auto& item : isCrystal ? player.Crystals() : player.Items())
        ContentModels.push_back(
            std::make_shared<DungeonItemSelectionContentModel>(item, player.IsEquipItem(*item), item == used));
    if (foot && (!used || foot->IsCrystal() == isCrystal))
        Foot = std::make_shared<DungeonItemSelectionContentModel>(foot, false, foot == used);
}

class DungeonItemSelectionReplayDialog final
    : public ListDialog<DungeonItemSelectionReplayDialogModel, DungeonItemSelectionContentModel> {
    Part<ContentControl> _foot{this, "foot"};
    Part<> _footless{this, "footless"};

    void Bind(DungeonItemSelectionReplayDialogModel& model) override {
        ShowRows(model.ContentModels);
        if (model.Foot) Show(_foot, model.Foot);
        ShowIf(_footless, !model.Foot);
        CloseSoon().FireAndForget();
    }
    Task<> CloseSoon() {
        co_await Delay(TimeSpan::FromSeconds(2.5), Object().CancelOnDestroy());
        Close();
    }
    void OnChosen(DungeonItemSelectionContentModel&) override {}  // that is history
};
REGISTER_VIEW(DungeonItemSelectionReplayDialog, "Dialogs/DungeonItemSelectionReplayDialog");

}  // namespace pelmora

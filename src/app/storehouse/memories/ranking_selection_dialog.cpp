#include "app/storehouse/memories/ranking_selection_dialog.h"

#include "gamemodels/dungeon_model.h"
#include "navigation/list_dialog.h"

namespace pelmora {

RankingSelectionDialogModel::RankingSelectionDialogModel(DungeonModel& dungeons) {
    for (const auto* dungeon : dungeons.GetDungeonItems())
        if (!dungeons.RankingStorage.GetRanking(dungeon->Id).empty())
            ContentModels.push_back(std::make_shared<DungeonSelectionContentModel>(dungeons, *dungeon, true));
}

class RankingSelectionDialog final
    : public ListDialog<RankingSelectionDialogModel, DungeonSelectionContentModel, std::optional<int32_t>> {
    void Bind(RankingSelectionDialogModel& model) override {
        ShrinkToRows(model.ContentModels.size());
        ShowRows(model.ContentModels);
    }
    void OnChosen(DungeonSelectionContentModel& row) override { Close(row.Master.Id); }
};
REGISTER_VIEW(RankingSelectionDialog, "Dialogs/RankingSelectionDialog");

}  // namespace pelmora

#include "app/storehouse/memories/ranking_selection_dialog.h"

#include <algorithm>

#include "gamemodels/dungeon_model.h"
#include "navigation/list_dialog.h"

namespace pelmora {

RankingSelectionDialogModel::RankingSelectionDialogModel(DungeonModel& dungeons) {
    auto masters = dungeons.GetDungeonItems();
    std::ranges::stable_sort(masters, {}, &DungeonMaster::Order);
    for (const auto* dungeon : masters)
        if (!dungeons.RankingStorage.GetRanking(dungeon->Id).empty()) {
            auto& row = *ContentModels.emplace_back(std::make_shared<RankingRow>());
            row.Title = dungeon->DungeonName, row.DungeonMasterId = dungeon->Id;
        }
}

class RankingSelectionDialog final
    : public ListDialog<RankingSelectionDialogModel, RankingRow, std::optional<int32_t>> {
    void Bind(RankingSelectionDialogModel& model) override { ShowRows(model.ContentModels); }
    void OnChosen(RankingRow& row) override { Close(row.DungeonMasterId); }
};
REGISTER_VIEW(RankingSelectionDialog, "Dialogs/RankingSelectionDialog");

}  // namespace pelmora

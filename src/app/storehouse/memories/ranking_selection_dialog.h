#pragma once
#include <memory>

#include "app/home/dialogs/dungeon_selection_dialog.h"

namespace pelmora {

// The dungeons that have ranked runs. Answers the id of the chosen one, or nothing.
struct RankingSelectionDialogModel : BindableBase {
    RankingSelectionDialogModel(DungeonModel& dungeons, std::optional<int32_t> lastDungeonId);
    std::vector<std::shared_ptr<DungeonSelectionContentModel>> ContentModels;
    size_t Last = 0;  // the row that was chosen before
};

}  // namespace pelmora

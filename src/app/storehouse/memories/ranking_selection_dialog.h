#pragma once
#include <memory>

#include "app/home/dialogs/dungeon_selection_dialog.h"

namespace pelmora {

// The dungeons that have ranked runs. Answers the id of the chosen one, or nothing.
struct RankingSelectionDialogModel : BindableBase {
    explicit RankingSelectionDialogModel(DungeonModel& dungeons);
    std::vector<std::shared_ptr<DungeonSelectionContentModel>> ContentModels;
};

}  // namespace pelmora

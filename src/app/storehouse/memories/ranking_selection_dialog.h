#pragma once
#include <memory>

#include "navigation/text_row.h"

namespace pelmora {

class DungeonModel;

struct RankingRow : TextRowModel {
    int32_t DungeonMasterId = 0;
};

// The dungeons that have ranked runs. Answers the id of the chosen one, or nothing.
struct RankingSelectionDialogModel : BindableBase {
    explicit RankingSelectionDialogModel(DungeonModel& dungeons);
    std::vector<std::shared_ptr<RankingRow>> ContentModels;
};

}  // namespace pelmora

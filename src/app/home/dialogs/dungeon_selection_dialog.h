// The list of unlocked dungeons. Answers the const DungeonMaster* that the player decided on in its detail dialog.
#pragma once
#include "app/dungeonpage/clear_icons.h"

namespace pelmora {

class DungeonModel;

struct DungeonSelectionContentModel : BindableBase {
    // The rankings list dungeons without their clear icons.
    DungeonSelectionContentModel(const DungeonModel& dungeons, const DungeonMaster& master, bool isRanking);
    const DungeonMaster& Master;
    const bool IsNew;
    DungeonClearStatus Achievement;
    std::optional<SealType> Sealed;
};

struct DungeonSelectionDialogModel : BindableBase {
    explicit DungeonSelectionDialogModel(const DungeonModel& dungeons);
    std::vector<std::shared_ptr<DungeonSelectionContentModel>> ContentModels;
};

}  // namespace pelmora

#pragma once
#include <optional>

#include "app/storehouse/memories/gallery_rows.h"

namespace pelmora {

// All rows of one gallery as a grid, as they are when it opens.
struct GallerySelectionDialogModel : BindableBase {
    GallerySelectionDialogModel(GalleryMasterType type, const DungeonAchievementRecorder* recorder,
                                const GalleryModel& saved, const MasterRepository& masters);
    const GalleryMasterType GalleryType;
    EnemyGalleryRows Enemies;  // one of the two is empty
    ItemGalleryRows Items;
    Fraction<int32_t> Count;
    std::optional<Fraction<int32_t>> CrystalCount;  // only in the enemy gallery
};

const std::string& GetGalleryTitle(GalleryMasterType type);

}  // namespace pelmora

#include "app/storehouse/memories/gallery_rows.h"

#include <algorithm>

#include "dungeon/core/dungeon_achievement_recorder.h"
#include "gamemodels/gallery_model.h"
#include "masterdata/master_repository.h"

namespace pelmora {

namespace {
template <class Gallery>
std::vector<const Gallery*> GalleriesOf(const MasterRepository& masters, GalleryMasterType type) {
    std::vector<const Gallery*> galleries;
    for (const auto& gallery : masters.Galleries())
        if (gallery->Discriminator() == type) galleries.push_back(static_cast<const Gallery*>(gallery.get()));
    return galleries;
}
}  // namespace

ItemGallerySelectionContentModel::ItemGallerySelectionContentModel(int32_t index, const GalleryMaster& gallery,
                                                                   const MasterRepository& masters,
                                                                   const GalleryAchievementItem& record)
    : GallerySelectionContentModelBase(index, gallery, record.IsAcquired),
      ItemMaster(*masters.GetItem(record.ItemMasterId)) {}

GalleryAchievementEnemy GetTotalEnemyAchievement(const GalleryModel& saved, const DungeonAchievementRecorder* recorder,
                                                 const GalleryMasterEnemy& gallery) {
    auto total =
        recorder ? recorder->GetEnemyAchievement(gallery) : DungeonAchievementRecorder().GetEnemyAchievement(gallery);
    const auto* stored = saved.GalleryAchievements().TryGetItem(gallery.Id);
    if (const auto* enemy = stored ? dynamic_cast<const GalleryAchievementEnemy*>(stored->get()) : nullptr)
        total += *enemy;
    return total;
}

GalleryAchievementItem GetTotalItemAchievement(const GalleryModel& saved, const DungeonAchievementRecorder* recorder,
                                               const GalleryMaster& gallery) {
    auto total =
        recorder ? recorder->GetItemAchievement(gallery) : DungeonAchievementRecorder().GetItemAchievement(gallery);
    total.IsAcquired |= saved.GalleryAchievements().TryGetItem(gallery.Id) != nullptr;
    return total;
}

EnemyGalleryRows CreateEnemyGalleryRows(const GalleryModel& saved, const DungeonAchievementRecorder* recorder,
                                        std::vector<const GalleryMasterEnemy*> galleries) {
    std::ranges::stable_sort(galleries, {}, &GalleryMaster::SortOrder);
    EnemyGalleryRows rows;
    for (const auto* gallery : galleries)
        rows.push_back(std::make_shared<EnemyGallerySelectionContentModel>(
            int32_t(rows.size()), *gallery, GetTotalEnemyAchievement(saved, recorder, *gallery)));
    return rows;
}

EnemyGalleryRows CreateEnemyGalleryRows(const MasterRepository& masters, const GalleryModel& saved,
                                        const DungeonAchievementRecorder* recorder) {
    return CreateEnemyGalleryRows(saved, recorder, GalleriesOf<GalleryMasterEnemy>(masters, GalleryMasterType::Enemy));
}

ItemGalleryRows CreateItemGalleryRows(const MasterRepository& masters, const GalleryModel& saved,
                                      const DungeonAchievementRecorder* recorder, GalleryMasterType type) {
    auto galleries = GalleriesOf<GalleryMaster>(masters, type);
    std::ranges::stable_sort(galleries, {}, &GalleryMaster::SortOrder);
    ItemGalleryRows rows;
    for (const auto* gallery : galleries)
        rows.push_back(std::make_shared<ItemGallerySelectionContentModel>(
            int32_t(rows.size()), *gallery, masters, GetTotalItemAchievement(saved, recorder, *gallery)));
    return rows;
}

Fraction<int32_t> GetGalleryProgress(const MasterRepository& masters, const GalleryModel& saved,
                                     const DungeonAchievementRecorder* recorder, GalleryMasterType type) {
    Fraction<int32_t> progress;
    if (type == GalleryMasterType::Enemy) {
        for (const auto& row : CreateEnemyGalleryRows(masters, saved, recorder)) {
            progress.Top += row->IsUnlocked + row->IsAcquiredCrystal();
            progress.Bottom += 1 + row->IsDropCrystal();
        }
    } else {
        for (const auto& row : CreateItemGalleryRows(masters, saved, recorder, type)) {
            progress.Top += row->IsUnlocked;
            progress.Bottom++;
        }
    }
    return progress;
}

}  // namespace pelmora

// The rows of the three galleries, and how much of each gallery is collected. All of it joins the saved progress with
// what the running run has recorded; at home there is no recorder.
#pragma once
#include <memory>
#include <vector>

#include "base/fraction.h"
#include "masterdata/enemy.h"
#include "masterdata/gallery.h"
#include "masterdata/item.h"
#include "savedata/gallery_achievement.h"
#include "tasks/bindable.h"

namespace pelmora {

class DungeonAchievementRecorder;
class GalleryModel;

struct GallerySelectionContentModelBase : BindableBase {
    GallerySelectionContentModelBase(int32_t index, const GalleryMaster& gallery, bool isUnlocked)
        : Index(index), IsUnlocked(isUnlocked), IsHidden(gallery.HideIfNotAcquired && !isUnlocked) {}
    const int32_t Index;
    const bool IsUnlocked;
    const bool IsHidden;  // not even its silhouette is shown
};

// Only a kill unlocks an enemy; taming it or seeing its crystal does not.
struct EnemyGallerySelectionContentModel : GallerySelectionContentModelBase {
    EnemyGallerySelectionContentModel(int32_t index, const GalleryMasterEnemy& gallery, GalleryAchievementEnemy record)
        : GallerySelectionContentModelBase(index, gallery, record.KilledCount > 0),
          EnemyMaster(*gallery.EnemyMasters().front()),
          EnemyAchievement(std::move(record)) {}
    const pelmora::EnemyMaster& EnemyMaster;  // the first kind of the gallery row
    const GalleryAchievementEnemy EnemyAchievement;
    bool IsAcquiredCrystal() const { return EnemyAchievement.CrystalDroppedCount > 0; }
    bool IsTamed() const { return EnemyAchievement.IsTamed; }
    bool IsDropCrystal() const { return EnemyMaster.IsDropCrystal(); }
};

struct ItemGallerySelectionContentModel : GallerySelectionContentModelBase {
    ItemGallerySelectionContentModel(int32_t index, const GalleryMaster& gallery, const MasterRepository& masters,
                                     const GalleryAchievementItem& record);
    const pelmora::ItemMaster& ItemMaster;  // the first kind of the gallery row
};

using EnemyGalleryRows = std::vector<std::shared_ptr<EnemyGallerySelectionContentModel>>;
using ItemGalleryRows = std::vector<std::shared_ptr<ItemGallerySelectionContentModel>>;

GalleryAchievementEnemy GetTotalEnemyAchievement(const GalleryModel& saved, const DungeonAchievementRecorder* recorder,
                                                 const GalleryMasterEnemy& gallery);
// A saved record counts as acquired, whatever its own flag says.
GalleryAchievementItem GetTotalItemAchievement(const GalleryModel& saved, const DungeonAchievementRecorder* recorder,
                                               const GalleryMaster& gallery);

// Sorted by their order and numbered from 0.
EnemyGalleryRows CreateEnemyGalleryRows(const GalleryModel& saved, const DungeonAchievementRecorder* recorder,
                                        std::vector<const GalleryMasterEnemy*> galleries);
EnemyGalleryRows CreateEnemyGalleryRows(const MasterRepository& masters, const GalleryModel& saved,
                                        const DungeonAchievementRecorder* recorder);
ItemGalleryRows CreateItemGalleryRows(const MasterRepository& masters, const GalleryModel& saved,
                                      const DungeonAchievementRecorder* recorder, GalleryMasterType type);

// An enemy's crystal counts as an entry of its own.
Fraction<int32_t> GetGalleryProgress(const MasterRepository& masters, const GalleryModel& saved,
                                     const DungeonAchievementRecorder* recorder, GalleryMasterType type);

}  // namespace pelmora

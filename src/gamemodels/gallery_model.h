#pragma once
#include <vector>

#include "base/inventory.h"
#include "gamemodels/child_model_base.h"
#include "masterdata/gallery.h"
#include "savedata/gallery_achievement.h"

namespace pelmora {

enum class EnemyType : int32_t;

// The gallery's entry of an enemy or an item; null when it has none.
const GalleryMasterEnemy* FindGalleryMasterEnemy(const MasterRepository& masters, int32_t enemyMasterId);
const GalleryMaster* GetGalleryMaster(const MasterRepository& masters, int32_t itemMasterId);

using GalleryAchievementRef = std::shared_ptr<GalleryAchievement>;

// What the player has met, and who lives at the ranch.
class GalleryModel final : public ChildModelBase {
public:
    using ChildModelBase::ChildModelBase;

    const DictionaryInventory<GalleryAchievementRef>& GalleryAchievements() const;
    std::vector<int32_t> OpenedGalleryGiftIds() const;
    std::vector<int32_t> FavoriteMonsters() const;
    void UpdateFavoriteMonsters(const std::vector<int32_t>& galleryMasterIds);

    std::vector<std::shared_ptr<GalleryAchievementEnemy>> GetAllTamedEnemies() const;
    std::vector<const GalleryMasterEnemy*> GetTameEnemies(EnemyType type) const;
    bool IsTamedEnemy(int32_t enemyMasterId) const;  // its kind; bosses, too

    int32_t GetGalleryTotalCount() const;
    int32_t GetGalleryCurrentCount() const;
    int32_t GetCanTameCount() const;
    int32_t GetTamedCount() const;
    int32_t GetDefeatedEnemyTotalCount() const;

    std::vector<const GalleryReward*> GetGalleryRewards() const;  // reached, and not opened yet
    void OpenGalleryReward(int32_t giftMasterId);

    // For items that enter the house: what the gallery learns by them. Those that it doesn't know are left out.
    std::vector<GalleryAchievementRef> CreateGalleryAchievementItems(const std::vector<int32_t>& itemMasterIds) const;
    std::vector<SyncDifferenceItem> GetGalleryAchievementSyncDifferenceItems(
        const std::vector<GalleryAchievementRef>& galleryAchievement) const;
    void AddGalleryAchievements(const std::vector<GalleryAchievementRef>& galleryAchievement);  // of a run
    void AddTotalDungeonPlayTimeSeconds(int32_t dungeonPlayTimeSeconds);

    void DebugUnlockAllEnemyAchievements(bool isUnlockCrystal, bool isTamed);
    void DebugLockAllEnemyAchievements();
    void DebugReleaseAllEnemies();
};

}  // namespace pelmora

#pragma once
#include <vector>

#include "gamemodels/child_model_base.h"
#include "masterdata/gallery.h"
#include "masterdata/owned_item.h"
#include "savedata/gallery_achievement.h"
#include "savedata/id.h"
#include "savedata/inventory.h"

namespace pelmora {

enum class EnemyType : int32_t;

// The gallery's entry of an enemy or an item; null when it has none.
const GalleryMasterEnemy* FindGalleryMasterEnemy(const MasterRepository& masters, int32_t enemyMasterId);
const GalleryMaster* GetGalleryMaster(const MasterRepository& masters, int32_t itemMasterId);

// The gallery achievements, and the tamed enemies of the ranch.
class GalleryModel final : public ChildModelBase {
public:
    using ChildModelBase::ChildModelBase;
    using Achievements = std::vector<std::shared_ptr<GalleryAchievement>>;
    using EnemyAchievements = std::vector<std::shared_ptr<const GalleryAchievementEnemy>>;

    const DictionaryInventory<std::shared_ptr<GalleryAchievement>>& GalleryAchievements() const;
    std::shared_ptr<GalleryAchievementEnemy> Copy(int32_t galleryMasterId) const;      // null when it isn't known
    void AddGalleryAchievements(const Achievements& found);                            // of a run
    std::vector<SyncDifferenceItem> LearnItems(const std::vector<Item>& items) const;  // that the player gets at home
    void LearnHeadgears();  // that the player owns, including those of earlier versions, which didn't note them

    int32_t GetGalleryTotalCount() const;
    int32_t GetGalleryCurrentCount() const;
    int32_t GetDefeatedEnemyTotalCount() const;
    int32_t GetCanTameCount() const;
    int32_t GetTamedCount() const;
    EnemyAchievements GetAllTamedEnemies() const;  // but for bosses
    std::vector<const GalleryMasterEnemy*> GetTameEnemies(EnemyType type) const;
    bool IsTamedEnemy(int32_t enemyMasterId) const;  // or another of its entry; bosses, too

    std::vector<int32_t> FavoriteMonsters() const;  // by entry
    void UpdateFavoriteMonsters(const std::vector<int32_t>& galleryMasterIds);

    const DictionaryInventory<Id>& OpenedGalleryGiftIds() const;
    std::vector<const GalleryReward*> GetGalleryRewards() const;  // reached, and not opened yet
    void OpenGalleryReward(int32_t giftMasterId);

    void AddTotalDungeonPlayTimeSeconds(int32_t dungeonPlayTimeSeconds);

private:
    EnemyAchievements Enemies() const;
};

}  // namespace pelmora

#pragma once
#include <memory>
#include <vector>

#include "savedata/gallery_achievement.h"

namespace pelmora {

class GalleryModel;
class MasterRepository;
struct GalleryMaster;
struct GalleryMasterEnemy;

// The gallery achievements of a run: for each kind of enemy how many were killed, dropped a crystal and were tamed, and
// which kinds of items were acquired. Kinds without a gallery row do not count.
class DungeonAchievementRecorder {
public:
    DungeonAchievementRecorder() = default;  // notes nothing
    explicit DungeonAchievementRecorder(const MasterRepository& masters) : _masters(&masters) {}
    // As a suspended run has stored it, a word for each enemy and the ids of the items.
    DungeonAchievementRecorder(const MasterRepository& masters, const std::vector<int32_t>& enemies,
                               const std::vector<int32_t>& items);
    std::vector<int32_t> ToEnemyAchievementInterruptionData() const;
    std::vector<int32_t> ToItemAchievementInterruptionData() const;

    void IncreaseKilledCount(int32_t enemyId);
    void IncreaseCrystalCroppedCount(int32_t enemyId);
    void SetTamed(int32_t enemyId);
    bool IsTamed(int32_t enemyId) const;                    // this enemy or another of its gallery row
    int32_t GetTamedCount(const GalleryModel& home) const;  // gallery rows, with those tamed before the run
    void AcquiredItem(int32_t itemId);

    // Of one entry, for whoever looks at the gallery during the run; of all, when it is over.
    GalleryAchievementEnemy GetEnemyAchievement(const GalleryMasterEnemy& entry) const;
    GalleryAchievementItem GetItemAchievement(const GalleryMaster& entry) const;
    std::vector<std::shared_ptr<GalleryAchievement>> GetGalleryAchievements() const;

private:
    GalleryAchievementEnemy* EnemyOf(int32_t enemyId);  // null without an entry

    const MasterRepository* _masters = nullptr;
    std::vector<GalleryAchievementEnemy> _enemies;  // a kind each, in the order in which they were first noted
    std::vector<GalleryAchievementItem> _items;
};

}  // namespace pelmora

/*
 * Keeps what the player has achieved for gallery entries, as one record type for enemies and one
 * for items under a common base with the entry's id.
 */
#pragma once
#include "base/record.h"

namespace pelmora {

enum class GalleryAchievementType : int32_t { Enemy = 0, Item = 1 };

// What the player has done for an entry of the gallery.
struct GalleryAchievement
    : Family<GalleryAchievementType, struct GalleryAchievementEnemy, struct GalleryAchievementItem> {
    int32_t GalleryMasterId = 0;
    FIELDS(GalleryMasterId)
};
// DictionaryInventory uses such an identity as its key and so holds one record at most for each.
inline int32_t IdentityOf(const GalleryAchievement& achievement) {
    return achievement.GalleryMasterId;
}

struct GalleryAchievementEnemy : MemberOf<GalleryAchievement, GalleryAchievementType::Enemy> {
    int32_t EnemyMasterId = 0;
    int32_t KilledCount = 0;
    int32_t CrystalDroppedCount = 0;
    bool IsTamed = false;
    FIELDS(EnemyMasterId, KilledCount, CrystalDroppedCount, IsTamed)
    void operator+=(const GalleryAchievementEnemy& other) {
        // Counts add up, 3 and 2 kills making 5, while taming, once true, stays. The ids are not
        // compared.
        KilledCount += other.KilledCount;
        CrystalDroppedCount += other.CrystalDroppedCount;
        IsTamed |= other.IsTamed;
    }
};

struct GalleryAchievementItem : MemberOf<GalleryAchievement, GalleryAchievementType::Item> {
    int32_t ItemMasterId = 0;
    bool IsAcquired = false;
    FIELDS(ItemMasterId, IsAcquired)
};

}  // namespace pelmora

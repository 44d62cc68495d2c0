#pragma once
#include "base/record.h"
#include "masterdata/language.h"
#include "masterdata/masters.h"

namespace pelmora {

struct EnemyMaster;
struct GiftMaster;

enum class GalleryMasterType : int32_t { Enemy = 0, Item = 1, Equipment = 2 };

// An entry of the gallery, which may stand for several enemies or items.
struct GalleryMaster
    : Family<GalleryMasterType, struct GalleryMasterEnemy, struct GalleryMasterItem, struct GalleryMasterEquipment> {
    int32_t Id = 0;
    std::optional<int32_t> Order;
    bool HideIfNotAcquired = false;
    std::string Memo;
    FIELDS(Id, Order, HideIfNotAcquired, Memo)
    int32_t SortOrder() const { return Order.value_or(Id); }
};

struct GalleryMasterEnemy : MemberOf<GalleryMaster, GalleryMasterType::Enemy> {
    std::vector<int32_t> EnemyMasterIds;
    FIELDS(EnemyMasterIds)
    REQUIRED(EnemyMasterIds)
    MASTERS
    int32_t EnemyMasterId() const { return EnemyMasterIds.front(); }  // the one that stands for all
    std::vector<const EnemyMaster*> EnemyMasters() const;
};

struct GalleryMasterItem : MemberOf<GalleryMaster, GalleryMasterType::Item> {
    std::vector<int32_t> ItemMasterIds;
    FIELDS(ItemMasterIds)
    REQUIRED(ItemMasterIds)
    int32_t ItemMasterId() const { return ItemMasterIds.front(); }
};

struct GalleryMasterEquipment : MemberOf<GalleryMaster, GalleryMasterType::Equipment> {
    std::vector<int32_t> ItemMasterIds;
    FIELDS(ItemMasterIds)
    REQUIRED(ItemMasterIds)
    int32_t ItemMasterId() const { return ItemMasterIds.front(); }
};

// A gift for a number of entries filled.
struct GalleryReward {
    int32_t Count = 0;
    int32_t GiftMasterId = 0;
    FIELDS(Count, GiftMasterId)
    MASTERS
    const pelmora::GiftMaster* GiftMaster() const;
};

struct HomeAchievement : Family<int32_t, struct HomeAchievementEnemyCollectionBookAchievement> {
    std::vector<PlatformId> Ids;
    FIELDS(Ids)
};

struct HomeAchievementEnemyCollectionBookAchievement : MemberOf<HomeAchievement, 1> {
    int32_t Count = 0;
    FIELDS(Count)
};

}  // namespace pelmora

#pragma once
#include "base/date_time.h"
#include "base/record.h"
#include "masterdata/drama.h"
#include "masterdata/owned_item.h"
#include "savedata/gallery_achievement.h"
#include "savedata/id.h"
#include "savedata/interruption.h"

namespace pelmora {

// What the player has achieved in a dungeon or an expedition.
struct ActionRecord : Family<int32_t, struct ActionRecordDungeon, struct ActionRecordExpedition> {
    int32_t MasterId = 0;
    int32_t AchievedCount = 0;
    bool Unlocked = false;
    FIELDS(MasterId, AchievedCount, Unlocked)
};
inline int32_t IdentityOf(const ActionRecord& record) {
    return record.MasterId;
}

struct ActionRecordDungeon : MemberOf<ActionRecord, 1> {
    int32_t FailCount = 0;
    int32_t SpecialAchievedCount = 0;
    int32_t SpecialAchievedCountFromCheckpoint = 0;
    int32_t TotalPlayCount = 0;
    int32_t CompletedFloorNumber = 0;
    SealType Sealed{};
    FIELDS(FailCount, SpecialAchievedCount, SpecialAchievedCountFromCheckpoint, TotalPlayCount, CompletedFloorNumber,
           Sealed)
};

struct ActionRecordExpedition : MemberOf<ActionRecord, 2> {};

// How often an expedition was run on a day.
struct ExpeditionExecInfo {
    int32_t ExpeditionMasterId = 0;
    pelmora::DateTime DateTime;
    int32_t Count = 0;
    FIELDS(ExpeditionMasterId, DateTime, Count)
};
inline int32_t IdentityOf(const ExpeditionExecInfo& info) {
    return info.ExpeditionMasterId;
}

struct ReadDrama {
    int32_t Id = 0;
    DramaCategory Category{};
    int32_t DramaId = 0;
    int32_t CharacterMasterId = 0;
    FIELDS(Id, Category, DramaId, CharacterMasterId)
};

struct ReadTips {
    int32_t Id = 0;
    int32_t DungeonId = 0;
    int32_t TipsId = 0;
    FIELDS(Id, DungeonId, TipsId)
};

struct EquippedHeadgear {
    int32_t CharacterMasterId = 0;
    int32_t ItemMasterId = 0;
    FIELDS(CharacterMasterId, ItemMasterId)
};
inline int32_t IdentityOf(const EquippedHeadgear& headgear) {
    return headgear.CharacterMasterId;
}

struct FavoriteMonster {
    int32_t GalleryMasterId = 0;
    FIELDS(GalleryMasterId)
};
inline int32_t IdentityOf(const FavoriteMonster& monster) {
    return monster.GalleryMasterId;
}

// The player's whole progress.
struct SyncResult {
    int32_t DataVersionInternal = 0;
    int32_t Gold = 0;
    int32_t Medal = 0;
    int32_t ExpeditionTicket = 0;
    std::vector<Id> EquippedItemIds;
    std::vector<Item> BaggageItems;
    std::vector<Item> StorehouseItems;
    std::optional<int32_t> LatestSelectedCharacterId;
    std::vector<Id> UnlockedCharacterIds;
    std::vector<ActionRecordDungeon> DungeonRecords;
    std::vector<std::shared_ptr<GalleryAchievement>> GalleryAchievements;
    std::vector<ActionRecordExpedition> ExpeditionRecords;
    std::vector<ExpeditionExecInfo> ExpeditionExecInfos;
    std::vector<ReadDrama> ReadDramas;
    std::vector<pelmora::ReadTips> ReadTips;
    bool IsOpeningRead = false;
    bool IsAchievedTimeAttack = false;
    std::vector<Id> PurchasedShopMasterIds;
    std::vector<Id> ShopLineupIds;
    std::vector<Id> DungeonLineupIds;
    bool IsAcquiredBread = false;
    std::vector<Id> OpenedDungeonRewardGiftIds;
    std::vector<Id> OpenedOneTimeGiftIds;
    std::vector<Id> OpenedGalleryGiftIds;
    DateTime OpenedDailyGiftDateTime;  // IsNever until the first one
    int32_t TotalDungeonPlayTimeSeconds = 0;
    bool IsAcquiredTrophy = false;
    bool IsReviewed = false;
    std::vector<EquippedHeadgear> EquippedHeadgears;
    std::vector<Id> AcquiredItemIds;
    std::vector<FavoriteMonster> FavoriteMonsters;
    FIELDS(DataVersionInternal, Gold, Medal, ExpeditionTicket, EquippedItemIds, BaggageItems, StorehouseItems,
           LatestSelectedCharacterId, UnlockedCharacterIds, DungeonRecords, GalleryAchievements, ExpeditionRecords,
           ExpeditionExecInfos, ReadDramas, ReadTips, IsOpeningRead, IsAchievedTimeAttack, PurchasedShopMasterIds,
           ShopLineupIds, DungeonLineupIds, IsAcquiredBread, OpenedDungeonRewardGiftIds, OpenedOneTimeGiftIds,
           OpenedGalleryGiftIds, OpenedDailyGiftDateTime, TotalDungeonPlayTimeSeconds, IsAcquiredTrophy, IsReviewed,
           EquippedHeadgears, AcquiredItemIds, FavoriteMonsters)
};

}  // namespace pelmora

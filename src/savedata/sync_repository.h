// The player's progress while the game runs. Everybody may follow its fields; whoever changes them says what changes:
//     repository.ChangeImmediate({SyncDifferenceItem::Update(&SyncRepository::Gold, 50),
//                                 SyncDifferenceItem::Add(&SyncRepository::UnlockedCharacterIds, Id{3})});
#pragma once
#include "savedata/inventory.h"
#include "savedata/progress.h"

namespace pelmora {

struct SyncRepository;

// What becomes of one field.
class SyncDifferenceItem {
public:
    template <template <class> class Field, class T>
    static SyncDifferenceItem Update(Field<T> SyncRepository::* field, std::type_identity_t<T> item) {
        return Change(field, InventoryItemChangedArg<T>::Update(std::move(item)));
    }
    template <template <class> class Field, class T>
    static SyncDifferenceItem Add(Field<T> SyncRepository::* field, std::type_identity_t<T> item) {
        return Change(field, InventoryItemChangedArg<T>::Add(std::move(item)));
    }
    template <template <class> class Field, class T>
    static SyncDifferenceItem Remove(Field<T> SyncRepository::* field, std::type_identity_t<T> item) {
        return Change(field, InventoryItemChangedArg<T>::Remove(std::move(item)));
    }
    template <template <class> class Field, class T>
    static SyncDifferenceItem Reset(Field<T> SyncRepository::* field, std::type_identity_t<std::vector<T>> all) {
        return Change(field, InventoryItemChangedArg<T>::Reset(std::move(all)));
    }

private:
    friend SyncRepository;
    template <template <class> class Field, class T>
    static SyncDifferenceItem Change(Field<T> SyncRepository::* field, InventoryItemChangedArg<T> change) {
        SyncDifferenceItem difference;
        difference._apply = [field, change = std::move(change)](SyncRepository& repository) {
            return (repository.*field).Change(change, true);
        };
        return difference;
    }
    std::function<ActionDisposable(SyncRepository&)> _apply;
};

// The fields of a SyncResult, in the same order.
struct SyncRepository {
    ItemHolder<int32_t> DataVersionInternal, Gold, Medal, ExpeditionTicket;
    DictionaryInventory<Id> EquippedItemIds;
    DictionaryInventory<Item> BaggageItems, StorehouseItems;
    ItemHolder<std::optional<int32_t>> LatestSelectedCharacterId;
    DictionaryInventory<Id> UnlockedCharacterIds;
    DictionaryInventory<ActionRecordDungeon> DungeonRecords;
    DictionaryInventory<std::shared_ptr<GalleryAchievement>> GalleryAchievements;
    DictionaryInventory<ActionRecordExpedition> ExpeditionRecords;
    DictionaryInventory<ExpeditionExecInfo> ExpeditionExecInfos;
    DictionaryInventory<ReadDrama> ReadDramas;
    DictionaryInventory<pelmora::ReadTips> ReadTips;
    ItemHolder<bool> IsOpeningRead, IsAchievedTimeAttack;
    DictionaryInventory<Id> PurchasedShopMasterIds, ShopLineupIds, DungeonLineupIds;
    ItemHolder<bool> IsAcquiredBread;
    DictionaryInventory<Id> OpenedDungeonRewardGiftIds, OpenedOneTimeGiftIds, OpenedGalleryGiftIds;
    ItemHolder<DateTime> OpenedDailyGiftDateTime;
    ItemHolder<int32_t> TotalDungeonPlayTimeSeconds;
    ItemHolder<bool> IsAcquiredTrophy, IsReviewed;
    DictionaryInventory<EquippedHeadgear> EquippedHeadgears;
    DictionaryInventory<Id> AcquiredItemIds;
    DictionaryInventory<FavoriteMonster> FavoriteMonsters;
    FIELDS(DataVersionInternal, Gold, Medal, ExpeditionTicket, EquippedItemIds, BaggageItems, StorehouseItems,
           LatestSelectedCharacterId, UnlockedCharacterIds, DungeonRecords, GalleryAchievements, ExpeditionRecords,
           ExpeditionExecInfos, ReadDramas, ReadTips, IsOpeningRead, IsAchievedTimeAttack, PurchasedShopMasterIds,
           ShopLineupIds, DungeonLineupIds, IsAcquiredBread, OpenedDungeonRewardGiftIds, OpenedOneTimeGiftIds,
           OpenedGalleryGiftIds, OpenedDailyGiftDateTime, TotalDungeonPlayTimeSeconds, IsAcquiredTrophy, IsReviewed,
           EquippedHeadgears, AcquiredItemIds, FavoriteMonsters)

    void Reset(const SyncResult& sync);  // all fields are set before any subscriber is notified
    SyncResult ToSyncResult() const;
    // Changes one field and leaves it to the caller to notify; null when nothing has changed.
    ActionDisposable Change(const SyncDifferenceItem& item) { return item._apply(*this); }
    // One after the other: each is notified before the next is made.
    void ChangeImmediate(const std::vector<SyncDifferenceItem>& items);
};

}  // namespace pelmora

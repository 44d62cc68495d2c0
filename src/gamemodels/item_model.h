// What the player owns at home: the baggage for the next run, the storehouse, gold and medals, and what is worn.
// Every operation is one change of the progress: the file holds all of it or nothing.
#pragma once
#include <optional>

#include "gamemodels/child_model_base.h"
#include "gamemodels/item_storage_type.h"
#include "savedata/inventory.h"
#include "savedata/progress.h"
#include "savedata/sync_repository.h"

namespace pelmora {

struct CharacterMaster;
struct RewardItem;
struct ShopMaster;

class ItemModel final : public ChildModelBase {
public:
    using Changes = std::vector<SyncDifferenceItem>;
    static constexpr int32_t MaximumGoldValue = 999999999, MaximumMedalValue = 999999999;

    explicit ItemModel(GameModel& parent);

    const ItemHolder<int32_t>& Gold() const;
    const ItemHolder<int32_t>& Medal() const;
    void AddGold(int32_t addGold);  // may be negative; the sum is clamped to its range
    void AddMedal(int32_t addMedal);

    const DictionaryInventory<Item>& BaggageItems() const;
    const DictionaryInventory<Item>& StorehouseItems() const;
    int32_t StorehouseCapacity() const;
    const ShopMaster* GetExtendStorehouseItem() const;  // the next one to buy; null when all are
    bool IsBaggageFull(int32_t characterMasterId) const;
    int32_t GetMaxItemId() const;  // 0 when there is no item

    static bool TakesPlace(ItemCategoryType type);  // others are only counted, or owned by having been bought
    // Gold, medals and tickets go where they belong, whatever room there is for the rest. Other changes that come with
    // the rewards, such as the mark that a gift is opened, are made first.
    void AddBaggageItems(const std::vector<RewardItem>& rewards, Changes changes = {});
    void AddStorehouseItems(const std::vector<RewardItem>& rewards, Changes changes = {});
    bool MoveToBaggage(int32_t characterMasterId, const std::vector<int32_t>& ids);  // false: there is no room
    bool MoveToStorehouse(const std::vector<int32_t>& ids);
    void SellItem(const std::vector<int32_t>& ids);
    void Sort(ItemStorageType type);
    void ResetItems(std::vector<Item> storehouseItems, std::vector<Item> baggageItems,
                    const std::vector<int32_t>& equipmentItemIds, Changes changes = {});
    // The items that a run brings home replace the baggage. Crystals are dropped.
    void MovePlayerBaggageFromDungeonToHome(const std::vector<int32_t>& dungeonPlayerEquippedItemIds,
                                            const std::vector<Item>& dungeonPlayerBaggages);
    // For a run that left the baggage at home. As with rewards, the storehouse's capacity is no limit.
    void MovePlayerBaggageFromDungeonToStorehouse(const std::vector<Item>& dungeonPlayerBaggages);

    // The bread that the player may take once after each run.
    bool CanAcquisitionBread() const;
    const Property<bool>& CanAcquisitionBreadChanged() const { return _canAcquisitionBreadChanged; }
    bool AddBread(int32_t characterMasterId);  // false: there is no room

    const DictionaryInventory<Id>& EquippedItemIds() const;
    std::vector<Item> EquippedItems() const;
    std::optional<Item> EquippedWeapon() const;
    std::optional<Item> EquippedShield() const;
    void Equip(const Item& item);  // of the baggage; or takes it off

    // Headgear is no item: it is owned when it was bought or won, and each character has its own.
    const DictionaryInventory<EquippedHeadgear>& EquippedHeadgears() const;
    const ItemMaster* GetEquippedHeadgear(int32_t characterMasterId) const;
    void EquipHeadgear(int32_t characterMasterId, std::optional<int32_t> itemMasterId);
    std::vector<const ItemMaster*> GetHeadgearItems(int32_t characterMasterId) const;  // that the player owns
    std::vector<const ItemMaster*> GetHeadgearItemsForAllCharacters() const;
    const CharacterMaster* TryGetCharacterMaster(int32_t itemMasterId) const;  // whose headgear it is

private:
    using Place = DictionaryInventory<Item> SyncRepository::*;
    std::vector<const ShopMaster*> ExtendStorehouseItems(bool isPurchased) const;
    void AddRewards(Place place, const std::vector<RewardItem>& rewards, Changes changes);
    void Reset(Changes& changes, Place place, std::vector<Item> items) const;
    std::vector<int32_t> EquippedIds() const;
    std::optional<Item> Equipped(ItemCategoryType category) const;

    Property<bool> _canAcquisitionBreadChanged;
    Scope _scope;
};

}  // namespace pelmora

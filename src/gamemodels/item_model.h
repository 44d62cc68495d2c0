#pragma once
#include <optional>
#include <utility>
#include <vector>

#include "base/inventory.h"
#include "gamemodels/child_model_base.h"
#include "gamemodels/item_storage_type.h"
#include "savedata/progress.h"

namespace pelmora {

struct CharacterMaster;
struct ItemMaster;
struct RewardItem;
struct ShopMaster;

// What the player owns at home: the baggage for the next run, the storehouse, gold and medals, and what is worn.
class ItemModel final : public ChildModelBase {
public:
    static constexpr int32_t MaximumGoldValue = 999999999, MaximumMedalValue = 999999999;

    explicit ItemModel(GameModel& parent);

    const ItemHolder<int32_t>& Gold() const;
    const ItemHolder<int32_t>& Medal() const;
    void AddGold(int32_t addGold);  // or takes it; never below 0
    void AddMedal(int32_t addMedal);

    const DictionaryInventory<Item>& BaggageItems() const;
    const DictionaryInventory<Item>& StorehouseItems() const;
    int32_t StorehouseCapacity() const;
    int32_t AdditionalStorehouseCapacity() const;
    std::vector<const ShopMaster*> GetPurchasedExtendStorehouse() const;
    const ShopMaster* GetExtendStorehouseItem() const;  // the next one to buy; null when all are
    bool IsBaggageFull(int32_t characterMasterId) const;
    int32_t GetMaxItemId() const;  // 0 when there is no item

    // Books gold, medals and tickets. The items that it makes belong nowhere yet.
    std::vector<Item> AddRepositoryItems(const std::vector<RewardItem>& rewards);
    void AddBaggageItems(const std::vector<Item>& items);
    void AddBaggageItems(const std::vector<RewardItem>& rewards);
    void AddStorehouseItem(const std::vector<Item>& items);
    void AddStorehouseItems(const std::vector<RewardItem>& rewards);
    void ResetBaggageItem(std::vector<Item> items);
    void ResetStorehouseItem(std::vector<Item> items);
    void ResetItems(std::vector<Item> storehouseItems, std::vector<Item> baggageItems,
                    const std::vector<int32_t>& equipmentItemIds);
    bool MoveToBaggage(int32_t characterMasterId, const std::vector<int32_t>& ids);  // false: there is no room
    bool MoveToStorehouse(const std::vector<int32_t>& ids);
    void SellItem(const std::vector<int32_t>& ids);
    // What a run brings home takes the place of the baggage. Crystals are gone.
    void MovePlayerBaggageFromDungeonToHome(const std::vector<int32_t>& dungeonPlayerEquippedItemIds,
                                            const std::vector<Item>& dungeonPlayerBaggages);

    // The bread that the player may take once after each run.
    bool IsAcquiredBread() const;
    bool CanAcquisitionBread() const;
    const Property<bool>& CanAcquisitionBreadChanged() const { return _canAcquisitionBreadChanged; }
    bool AddBread(int32_t characterMasterId);

    const DictionaryInventory<Id>& EquippedItemIds() const;
    std::vector<Item> EquippedItems() const;
    std::optional<Item> EquippedWeapon() const;
    std::optional<Item> EquippedShield() const;
    void Equip(const Item& item);                                 // or takes it off
    void ResetEquipmentItemIds(const std::vector<int32_t>& ids);  // saved with the change that follows

    const DictionaryInventory<EquippedHeadgear>& EquippedHeadgears() const;
    const ItemMaster* GetEquippedHeadgear(int32_t characterMasterId) const;
    void EquipHeadgear(int32_t characterMasterId, std::optional<int32_t> itemMasterId);
    std::vector<const ItemMaster*> GetHeadgearItems(int32_t characterMasterId) const;  // those that the player owns
    std::vector<const ItemMaster*> GetHeadgearItems(const CharacterMaster& characterMaster) const;
    std::vector<const ItemMaster*> GetHeadgearItemsForAllCharacters() const;
    const CharacterMaster* TryGetCharacterMaster(int32_t itemMasterId) const;  // whose headgear it is

    void Sort(ItemStorageType type);

private:
    Property<bool> _canAcquisitionBreadChanged;
    Scope _scope;
};

}  // namespace pelmora

#include "gamemodels/item_model.h"

#include <algorithm>

#include "gamemodels/character_model.h"
#include "gamemodels/gallery_model.h"
#include "gamemodels/game_model.h"
#include "gamemodels/option_model.h"
#include "masterdata/character.h"
#include "masterdata/game_setting.h"
#include "masterdata/item.h"
#include "masterdata/shop.h"

namespace pelmora {

namespace {

int32_t Sum(int32_t owned, int64_t more, int32_t maximum) {
    return int32_t(std::clamp<int64_t>(owned + more, 0, maximum));
}

// Takes the items with these ids out of a list.
std::vector<Item> Take(std::vector<Item>& items, const std::vector<int32_t>& ids) {
    const auto taken =
        std::ranges::stable_partition(items, [&](const Item& item) { return !std::ranges::count(ids, item.Id); });
    std::vector<Item> all(taken.begin(), taken.end());
    items.erase(taken.begin(), taken.end());
    return all;
}

void Append(std::vector<Item>& items, const std::vector<Item>& more) {
    items.insert(items.end(), more.begin(), more.end());
}

// The first stack of a kind is filled from the later ones, then the next.
std::vector<Item> CompactArrows(const std::vector<Item>& items) {
    std::vector<Item> compact;
    for (Item item : items) {
        const auto isKind = [&](const Item& other) { return other.ItemMasterId == item.ItemMasterId; };
        const auto stack = std::ranges::find_if(compact.rbegin(), compact.rend(), isKind);
        if (item.ItemMaster()->Type == ItemCategoryType::Arrow && stack != compact.rend()) {
            const int32_t moved = CountArrowsToMove(stack->Value, item.Value);
            stack->Value += moved;
            item.Value -= moved;
            if (item.Value <= 0) continue;
        }
        compact.push_back(item);
    }
    return compact;
}

}  // namespace

ItemModel::ItemModel(GameModel& parent) : ChildModelBase(parent) {
    const auto update = [this](const auto&) { _canAcquisitionBreadChanged = CanAcquisitionBread(); };
    _scope += Repository().IsAcquiredBread.Changed().Subscribe(update);
    _scope += BaggageItems().Changed().Subscribe(update);
    _scope += StorehouseItems().Changed().Subscribe(update);
}

const ItemHolder<int32_t>& ItemModel::Gold() const {
    return Repository().Gold;
}
const ItemHolder<int32_t>& ItemModel::Medal() const {
    return Repository().Medal;
}
void ItemModel::AddGold(int32_t addGold) {
    Change({SyncDifferenceItem::Update(&SyncRepository::Gold, Sum(Gold().Item(), addGold, MaximumGoldValue))});
}
void ItemModel::AddMedal(int32_t addMedal) {
    Change({SyncDifferenceItem::Update(&SyncRepository::Medal, Sum(Medal().Item(), addMedal, MaximumMedalValue))});
}

const DictionaryInventory<Item>& ItemModel::BaggageItems() const {
    return Repository().BaggageItems;
}
const DictionaryInventory<Item>& ItemModel::StorehouseItems() const {
    return Repository().StorehouseItems;
}
std::vector<const ShopMaster*> ItemModel::ExtendStorehouseItems(bool isPurchased) const {
    std::vector<const ShopMaster*> rows;
    for (const auto& row : Masters().Shops())
        if (row->Item.ItemMaster()->Type == ItemCategoryType::StorehouseExtension &&
            isPurchased == !!Repository().PurchasedShopMasterIds.TryGetItem(row->Id))
            rows.push_back(row.get());
    return rows;
}
int32_t ItemModel::StorehouseCapacity() const {
    int32_t capacity = Masters().StorehouseSettingMaster()->DefaultStorehouseCapacity;
    for (const auto* row : ExtendStorehouseItems(true)) capacity += row->Item.Value;
    return capacity;
}
const ShopMaster* ItemModel::GetExtendStorehouseItem() const {
    const auto rows = ExtendStorehouseItems(false);
    return rows.empty() ? nullptr : rows.front();
}
bool ItemModel::IsBaggageFull(int32_t characterMasterId) const {
    return int32_t(BaggageItems().Count()) >= Parent.CharacterModel->GetBaggageCapacity(characterMasterId);
}
int32_t ItemModel::GetMaxItemId() const {
    int32_t id = 0;
    for (const auto* place : {&BaggageItems(), &StorehouseItems()})
        for (const Item& item : place->Items()) id = std::max(id, item.Id);
    return id;
}

// ── items come and go

void ItemModel::Reset(Changes& changes, Place place, std::vector<Item> items) const {
    for (Item& item : items) item.SetRepository(Masters());
    auto learned = Parent.GalleryModel->LearnItems(items);
    changes.push_back(SyncDifferenceItem::Reset(place, std::move(items)));
    std::ranges::move(learned, std::back_inserter(changes));
}
void ItemModel::ResetItems(std::vector<Item> storehouseItems, std::vector<Item> baggageItems,
                           const std::vector<int32_t>& equipmentItemIds, Changes changes) {
    std::vector<Id> equipped;
    for (const int32_t id : equipmentItemIds)
        if (std::ranges::count(baggageItems, id, &Item::Id)) equipped.push_back({id});
    changes.push_back(SyncDifferenceItem::Reset(&SyncRepository::EquippedItemIds, std::move(equipped)));
    Reset(changes, &SyncRepository::StorehouseItems, std::move(storehouseItems));
    Reset(changes, &SyncRepository::BaggageItems, std::move(baggageItems));
    Change(changes);
}

bool ItemModel::TakesPlace(ItemCategoryType type) {
    using enum ItemCategoryType;
    return type != Gold && type != Medal && type != ExpeditionTicket && type != Headgear && type != StorehouseExtension;
}

void ItemModel::AddRewards(Place place, const std::vector<RewardItem>& rewards, Changes changes) {
    auto items = (Repository().*place).Items();
    int64_t gold = 0, medals = 0, tickets = 0;
    int32_t id = GetMaxItemId();
    for (const RewardItem& reward : rewards) {
        const auto type = reward.ItemMaster()->Type;
        if (type == ItemCategoryType::Gold) gold += reward.Value;
        if (type == ItemCategoryType::Medal) medals += reward.Value;
        if (type == ItemCategoryType::ExpeditionTicket) tickets += reward.Value;
        if (TakesPlace(type)) items.push_back({.Id = ++id, .ItemMasterId = reward.ItemMasterId, .Value = reward.Value});
    }
    const auto add = [&](ItemHolder<int32_t> SyncRepository::* field, int64_t more, int32_t maximum) {
        if (more > 0)
            changes.push_back(SyncDifferenceItem::Update(field, Sum((Repository().*field).Item(), more, maximum)));
    };
    add(&SyncRepository::ExpeditionTicket, tickets, INT32_MAX);
    add(&SyncRepository::Gold, gold, MaximumGoldValue);
    add(&SyncRepository::Medal, medals, MaximumMedalValue);
    Reset(changes, place, std::move(items));
    Parent.ChangeTogether([&] {
        Change(changes);
        Parent.GalleryModel->LearnHeadgears();  // those that have become the player's own
    });
}
void ItemModel::AddBaggageItems(const std::vector<RewardItem>& rewards, Changes changes) {
    AddRewards(&SyncRepository::BaggageItems, rewards, std::move(changes));
}
void ItemModel::AddStorehouseItems(const std::vector<RewardItem>& rewards, Changes changes) {
    AddRewards(&SyncRepository::StorehouseItems, rewards, std::move(changes));
}

bool ItemModel::MoveToBaggage(int32_t characterMasterId, const std::vector<int32_t>& ids) {
    const int32_t capacity = Parent.CharacterModel->GetBaggageCapacity(characterMasterId);
    if (capacity < int32_t(BaggageItems().Count() + ids.size())) return false;
    auto storehouse = StorehouseItems().Items(), baggage = BaggageItems().Items();
    Append(baggage, Take(storehouse, ids));
    ResetItems(std::move(storehouse), std::move(baggage), EquippedIds());
    return true;
}
bool ItemModel::MoveToStorehouse(const std::vector<int32_t>& ids) {
    if (StorehouseCapacity() < int32_t(StorehouseItems().Count() + ids.size())) return false;
    auto storehouse = StorehouseItems().Items(), baggage = BaggageItems().Items();
    Append(storehouse, Take(baggage, ids));
    ResetItems(std::move(storehouse), std::move(baggage), EquippedIds());
    return true;
}
void ItemModel::SellItem(const std::vector<int32_t>& ids) {
    auto storehouse = StorehouseItems().Items(), baggage = BaggageItems().Items();
    auto sold = Take(baggage, ids);
    Append(sold, Take(storehouse, ids));
    int64_t price = 0;
    for (const Item& item : sold) price += item.ItemMaster()->GetSellingPrice(item.Value);
    ResetItems(std::move(storehouse), std::move(baggage), EquippedIds(),
               {SyncDifferenceItem::Update(&SyncRepository::Gold, Sum(Gold().Item(), price, MaximumGoldValue))});
}

void ItemModel::Sort(ItemStorageType type) {
    const Place place =
        type == ItemStorageType::Baggage ? &SyncRepository::BaggageItems : &SyncRepository::StorehouseItems;
    const auto isEquipped = [&](const Item& item) { return EquippedItemIds().TryGetItem(item.Id) != nullptr; };
    const auto order = [&](const Item& item) {
        const auto category = item.ItemMaster()->Type;
        return isEquipped(item) ? ConvertEquipmentSortingOrder(category) : ConvertItemCategorySortingOrder(category);
    };
    auto items = (Repository().*place).Items();
    std::ranges::stable_partition(items, isEquipped);  // so that their arrows are filled first
    items = CompactArrows(items);
    std::ranges::stable_sort(items, [&](const Item& a, const Item& b) {
        if (order(a) != order(b)) return order(a) < order(b);
        return CompareItemMaster(*a.ItemMaster(), *b.ItemMaster(), Parent.OptionModel->LanguageCode) < 0;
    });
    Changes changes;
    Reset(changes, place, std::move(items));
    Change(changes);
}

void ItemModel::MovePlayerBaggageFromDungeonToHome(const std::vector<int32_t>& dungeonPlayerEquippedItemIds,
                                                   const std::vector<Item>& dungeonPlayerBaggages) {
    std::vector<Item> baggage;
    std::vector<int32_t> equipped;
    int32_t id = GetMaxItemId();
    for (Item item : dungeonPlayerBaggages) {
        ++id;
        const auto* master = Masters().GetItem(item.ItemMasterId);
        if (!master || master->Type == ItemCategoryType::Crystal) continue;  // no master: it is no longer in the tables
        if (std::ranges::count(dungeonPlayerEquippedItemIds, item.Id)) equipped.push_back(id);
        item.Id = id;
        baggage.push_back(std::move(item));
    }
    ResetItems(StorehouseItems().Items(), std::move(baggage), equipped);
}

void ItemModel::MovePlayerBaggageFromDungeonToStorehouse(const std::vector<Item>& dungeonPlayerBaggages) {
    auto storehouse = StorehouseItems().Items();
    for (int32_t id = GetMaxItemId(); const auto& item : dungeonPlayerBaggages) storehouse.emplace_back(item).Id = ++id;
    Changes changes;
    Reset(changes, &SyncRepository::StorehouseItems, std::move(storehouse));
    Change(changes);
}

bool ItemModel::CanAcquisitionBread() const {
    const auto* bread = Masters().DungeonSettingMaster()->BreadItemMaster();
    const auto has = [&](const auto& place) {
        return std::ranges::count(place.Items(), bread->Id, &Item::ItemMasterId);
    };
    return !Repository().IsAcquiredBread.Item() && bread && !has(BaggageItems()) && !has(StorehouseItems());
}
bool ItemModel::AddBread(int32_t characterMasterId) {
    const auto bread = Masters().DungeonSettingMaster()->BreadMasterId;
    if (!bread || IsBaggageFull(characterMasterId)) return false;
    AddBaggageItems({{.ItemMasterId = *bread, ._masters = &Masters()}},
                    {SyncDifferenceItem::Update(&SyncRepository::IsAcquiredBread, true)});
    return true;
}

// ── what is worn

const DictionaryInventory<Id>& ItemModel::EquippedItemIds() const {
    return Repository().EquippedItemIds;
}
std::vector<int32_t> ItemModel::EquippedIds() const {
    std::vector<int32_t> ids;
    for (const Id id : EquippedItemIds().Items()) ids.push_back(id.Value);
    return ids;
}
std::vector<Item> ItemModel::EquippedItems() const {
    std::vector<Item> items;
    for (const int32_t id : EquippedIds())
        if (const Item* item = BaggageItems().TryGetItem(id)) items.push_back(*item);
    return items;
}
std::optional<Item> ItemModel::Equipped(ItemCategoryType category) const {
    for (const Item& item : EquippedItems())
        if (item.ItemMaster()->Type == category) return item;
    return {};
}
std::optional<Item> ItemModel::EquippedWeapon() const {
    return Equipped(ItemCategoryType::Weapon);
}
std::optional<Item> ItemModel::EquippedShield() const {
    return Equipped(ItemCategoryType::Shield);
}
void ItemModel::Equip(const Item& item) {
    const auto category = item.ItemMaster()->Type;
    if (!CanEquip(category)) return;
    std::vector<Id> ids;
    for (const Item& other : EquippedItems())
        if (other.ItemMaster()->Type != category) ids.push_back({other.Id});
    if (!EquippedItemIds().TryGetItem(item.Id)) ids.push_back({item.Id});
    Change({SyncDifferenceItem::Reset(&SyncRepository::EquippedItemIds, std::move(ids))});
}

const DictionaryInventory<EquippedHeadgear>& ItemModel::EquippedHeadgears() const {
    return Repository().EquippedHeadgears;
}
const ItemMaster* ItemModel::GetEquippedHeadgear(int32_t characterMasterId) const {
    const auto* headgear = EquippedHeadgears().TryGetItem(characterMasterId);
    return headgear ? Masters().GetItem(headgear->ItemMasterId) : nullptr;
}
void ItemModel::EquipHeadgear(int32_t characterMasterId, std::optional<int32_t> itemMasterId) {
    auto headgears = EquippedHeadgears().Items();
    std::erase_if(headgears, [&](const auto& worn) { return worn.CharacterMasterId == characterMasterId; });
    if (itemMasterId) headgears.push_back({characterMasterId, *itemMasterId});
    Change({SyncDifferenceItem::Reset(&SyncRepository::EquippedHeadgears, std::move(headgears))});
}
std::vector<const ItemMaster*> ItemModel::GetHeadgearItems(int32_t characterMasterId) const {
    std::vector<const ItemMaster*> headgears;
    const auto isOwned = [&](const ItemMaster* headgear) {
        if (Repository().AcquiredItemIds.TryGetItem(headgear->Id)) return true;
        return std::ranges::any_of(Repository().PurchasedShopMasterIds.Items(), [&](Id id) {
            const auto* row = Masters().GetShop(id.Value);
            return row && row->Item.ItemMasterId == headgear->Id;
        });
    };
    if (const auto* character = Masters().GetCharacter(characterMasterId))
        std::ranges::copy_if(character->HeadgearItemMasters(), std::back_inserter(headgears), isOwned);
    std::ranges::stable_sort(headgears, {}, &ItemMaster::Order);
    return headgears;
}
std::vector<const ItemMaster*> ItemModel::GetHeadgearItemsForAllCharacters() const {
    std::vector<const ItemMaster*> headgears;
    for (const auto& character : Masters().Characters())
        std::ranges::copy(GetHeadgearItems(character.Id), std::back_inserter(headgears));
    std::ranges::stable_sort(headgears, {}, &ItemMaster::Order);
    return headgears;
}
const CharacterMaster* ItemModel::TryGetCharacterMaster(int32_t itemMasterId) const {
    for (const auto& character : Masters().Characters())
        if (std::ranges::count(character.HeadgearItemIds, itemMasterId)) return &character;
    return nullptr;
}

}  // namespace pelmora

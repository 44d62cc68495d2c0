#include "dungeon/actors/player.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/lists.h"
#include "dungeon/core/run/main_system.h"
#include "masterdata/ability_type.h"
#include "masterdata/game_setting.h"

namespace pelmora {

namespace {
constexpr ItemCategoryType kSlots[] = {ItemCategoryType::Weapon, ItemCategoryType::Shield, ItemCategoryType::Arrow,
                                       ItemCategoryType::Accessory};
auto IsItem(const DungeonItem& item) {
    return [&item](const ItemRef& other) { return other.get() == &item; };
}
bool IsEquipment(ItemCategoryType type) {  // arrows do not count
    return type == ItemCategoryType::Weapon || type == ItemCategoryType::Shield;
}
}  // namespace

// ── the bag and the crystals; gold is no item

void Player::InitItems(const std::vector<ItemRef>& items) {
    std::tie(_crystals, _items) = Partition(items, [](const ItemRef& item) { return item->IsCrystal(); });
    ItemsChanged.OnNext();
}
ItemRef Player::FindStackFor(const DungeonItem& arrows) const {
    const auto found = std::ranges::find_if(_items, [&](const ItemRef& item) {
        return item->MasterId() == arrows.MasterId() &&
               CountArrowsToMove(item->Value(), arrows.Value()) == arrows.Value();
    });
    return arrows.IsArrow() && found != _items.end() ? *found : nullptr;
}
bool Player::CanAddItem(const DungeonItem& item) const {
    if (item.IsGold()) return true;
    if (item.IsCrystal()) return int32_t(_crystals.size()) < CrystalMaxCount();
    return !BaggageIsFull() || FindStackFor(item);
}
bool Player::AddItem(ItemRef item) {
    if (!CanAddItem(*item)) return false;
    if (item->IsGold()) {
        Gold = Gold + item->Value();
    } else if (const auto stack = FindStackFor(*item)) {
        stack->IncreaseValue(item->Value());
        ItemsChanged.OnNext();
    } else {
        (item->IsCrystal() ? _crystals : _items).push_back(item);
        ItemsChanged.OnNext();
        ObserveItemAdd.OnNext(item);
    }
    return true;
}
void Player::RemoveItem(const DungeonItem& item) {
    RemoveEquipmentIf(item);
    if (std::erase_if(_items, IsItem(item)) + std::erase_if(_crystals, IsItem(item)) > 0) ItemsChanged.OnNext();
}
ItemRef Player::TakeOne(const ItemRef& arrows) {
    if (arrows->Value() > 1) {
        auto one = arrows->RemoveOne(Sys);
        ItemsChanged.OnNext();
        return one;
    }
    RemoveItem(*arrows);
    return arrows;
}

ItemRef Player::GetItem(int32_t itemId) const {
    for (const auto* items : {&_items, &_crystals}) {
        const auto found = std::ranges::find_if(*items, [&](const ItemRef& item) { return item->Id == itemId; });
        if (found != items->end()) return *found;
    }
    return nullptr;
}
ItemRef Player::FindItem(SkillType skill, bool onlyIdentified) const {
    const auto found = std::ranges::find_if(_items, [&](const ItemRef& item) {
        return item->HasSkill(skill) && !(onlyIdentified && item->IsUnidentified());
    });
    return found == _items.end() ? nullptr : *found;
}
bool Player::HasItem(ItemCategoryType type) const {
    return std::ranges::any_of(_items, [&](const ItemRef& item) { return item->IsType(type); });
}
int32_t Player::CountItem(SkillType skill) const {
    return int32_t(std::ranges::count_if(_items, [&](const ItemRef& item) { return item->HasSkill(skill); }));
}

void Player::CompactArrows() {
    auto stacks = _items;
    std::erase_if(stacks, [](const ItemRef& item) { return !item->IsArrow(); });
    std::ranges::stable_partition(stacks, [&](const ItemRef& item) { return item == EquippedArrow; });  // filled first
    for (size_t i = 0; i < stacks.size(); i++)
        for (size_t later = i + 1; later < stacks.size(); later++) {
            if (stacks[i]->MasterId() != stacks[later]->MasterId()) continue;
            const int32_t moved = CountArrowsToMove(stacks[i]->Value(), stacks[later]->Value());
            stacks[i]->IncreaseValue(moved);
            stacks[later]->DecreaseValue(moved);
        }
    std::erase_if(_items, [](const ItemRef& item) { return item->IsArrow() && item->Value() == 0; });
}

int Player::CompareInBag(const DungeonItem& a, const DungeonItem& b) const {
    const auto rank = [&](const DungeonItem& item) {
        return IsEquipItem(item) ? ConvertEquipmentSortingOrder(item.Type())
                                 : ConvertItemCategorySortingOrder(item.Type());
    };
    if (rank(a) != rank(b)) return int(rank(a)) - int(rank(b));
    if (a.IsUnidentified() != b.IsUnidentified()) return a.IsUnidentified() ? 1 : -1;
    if (!a.IsUnidentified()) {
        if (a.Order() != b.Order()) return a.Order() < b.Order() ? -1 : 1;
        if (a.IsArrow()) return b.Value() - a.Value();
    }
    return CompareTexts(a.DisplayNameWithColor(), b.DisplayNameWithColor(), TermDefinition::Language());
}
void Player::SortItems() {
    CompactArrows();
    std::ranges::stable_sort(_items, [&](const ItemRef& a, const ItemRef& b) { return CompareInBag(*a, *b) < 0; });
    ItemsChanged.OnNext();
    ObserveItemSorted.OnNext();
}

// ── what it knows

void Player::IdentifyItemDirectly(DungeonItem& item) {
    if (item.IdentificationState == ItemIdentificationState::IdentifiedDirectly) return;
    item.IdentifyDirectly();
    if (!IsEquipment(item.Type())) ItemIdentificationManager.Identify(item.MasterId());
}
void Player::IdentifyItemIndirectlyByMasterId(int32_t itemMasterId) {
    for (const auto& item : _items)
        if (item->MasterId() == itemMasterId) item->IdentifyIndirectly();
}

// ── what it wears

ItemRef* Player::Slot(ItemCategoryType type) {
    switch (type) {
        case ItemCategoryType::Weapon:
            return &EquippedWeapon;
        case ItemCategoryType::Shield:
            return &EquippedShield;
        case ItemCategoryType::Arrow:
            return &EquippedArrow;
        case ItemCategoryType::Accessory:
            return &EquippedAccessory;
        default:
            return nullptr;
    }
}
ItemRef Player::GetEquipment(ItemCategoryType type) const {
    const auto* slot = const_cast<Player*>(this)->Slot(type);
    return slot ? *slot : nullptr;
}
std::vector<ItemRef> Player::EquippedItems() const {
    std::vector<ItemRef> items;
    for (const auto type : kSlots)
        if (auto item = GetEquipment(type)) items.push_back(std::move(item));
    return items;
}
bool Player::IsEquipItem(const DungeonItem& item) const {
    return GetEquipment(item.Type()).get() == &item;
}

EquipResult Player::Equip(const ItemRef& item) {
    auto* slot = Slot(item->Type());
    const bool isWorn = *slot == item;
    if (*slot && (*slot)->IsCursed) return EquipResult::CannotRemoveForCursed;
    if (*slot) RemoveEquipment(*slot);
    if (isWorn) return EquipResult::Removed;
    *slot = item;
    ClearSealing(ToSealType(item->Type()));
    View().Equip(item->Master());
    ItemsChanged.OnNext();
    ObserveEquipmentChanged.OnNext(item->Master());
    return item->IsCursed ? EquipResult::EquippedCursed : EquipResult::Equipped;
}
void Player::EquipHeadgear(const ItemMaster& item) {
    Headgear = &item;
    View().EquipHeadgear(item.ImageId);
    ObserveEquipmentChanged.OnNext(item);
}

void Player::RemoveEquipment(ItemRef& slot) {
    const auto item = std::exchange(slot, nullptr);
    if (item->IsType(ItemCategoryType::Weapon)) View().RemoveWeapon();
    if (item->IsType(ItemCategoryType::Shield)) View().RemoveShield();
    ItemsChanged.OnNext();
}
void Player::RemoveEquipmentIf(const DungeonItem& item) {
    if (IsEquipItem(item)) RemoveEquipment(*Slot(item.Type()));
}
bool Player::RemoveEquipmentForce() {
    const auto items = EquippedItems();
    for (const auto& item : items) RemoveEquipmentIf(*item);
    return !items.empty();
}
void Player::ResetEquipment() {
    RemoveEquipmentForce();
    Headgear = nullptr;
    View().RemoveHeadgear();
}

// ── what it can lose

std::vector<ItemRef> Player::CollectLosableItems() const {
    std::vector<ItemRef> items;
    std::ranges::copy_if(_items, std::back_inserter(items),
                         [&](const ItemRef& item) { return !IsEquipItem(*item) && !item->Master().CannotLose(); });
    return items;
}
ItemRef Player::TakeAwayRandomStealableItem(RandomBase& random) {
    auto items = CollectLosableItems();
    if (items.empty()) return nullptr;
    std::ranges::sort(items, {}, &DungeonItem::Id);
    const auto item = ChooseOne(items, random);
    RemoveItem(*item);
    return item;
}
std::vector<ItemRef> Player::Trip(int32_t count, RandomBase& random) {
    auto items = CollectLosableItems();
    std::ranges::sort(items, {}, &DungeonItem::Id);
    Shuffle(items, random);
    items.resize(std::min(items.size(), std::size_t(std::max(0, count))));
    for (const auto& item : items) RemoveItem(*item);
    return items;
}

std::vector<ItemRef> Player::CurseEquipmentCandidates() const {
    std::vector<ItemRef> items;
    for (const auto& item : {EquippedWeapon, EquippedShield, EquippedAccessory})
        if (item && !item->IsCursed) items.push_back(item);
    return items;
}
DowngradingEquipmentResultType Player::DowngradeEquipment(ItemCategoryType weaponOrShield, int32_t delta,
                                                          RandomBase& random) {
    using enum DowngradingEquipmentResultType;
    const auto item = GetEquipment(weaponOrShield);
    if (!item) return None;
    const auto guard = weaponOrShield == ItemCategoryType::Weapon ? AbilityType::NoEffectDowngradeEquippedWeapon
                                                                  : AbilityType::NoEffectDowngradeEquippedShield;
    const int32_t chance = GetAbilitySumValue(guard).value_or(0) +
                           GetAbilitySumValue(AbilityType::NoEffectDowngradeSwordAndShield).value_or(0);
    if (chance > 0 && Utils::IsFire(chance, random)) return Guarded;
    return item->DowngradeStrength(delta, Sys.DungeonSettingMaster().EquipmentCorrectionValueLowerLimit) ? Downgraded
                                                                                                         : LowerLimit;
}

bool Player::DecayBread() {
    const auto* rotten = Sys.DungeonSettingMaster().RottenFoodItemMaster();
    bool isAny = false;
    for (auto& item : _items)
        if (rotten && item->IsType(ItemCategoryType::Food) && item->MasterId() != rotten->Id) {
            item = Sys.ItemFactory.CreateFromItem(item->ToItem(), *rotten);
            isAny = true;
        }
    if (isAny) ItemsChanged.OnNext();
    return isAny;
}

}  // namespace pelmora

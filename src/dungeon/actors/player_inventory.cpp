#include "dungeon/actors/player.h"
#include "dungeon/skills/dungeon_item.h"

namespace pelmora {

void Player::InitItems(const std::vector<ItemRef>&) {}
bool Player::CanAddItem(const DungeonItem&) const {
    return false;
}
bool Player::AddItem(ItemRef) {
    return false;
}
void Player::RemoveItem(const DungeonItem&) {}
ItemRef Player::GetItem(int32_t) const {
    return nullptr;
}
bool Player::IsOwnItem(const DungeonItem&) const {
    return false;
}
ItemRef Player::FindItem(SkillType, bool) const {
    return nullptr;
}
bool Player::HasItem(ItemCategoryType) const {
    return false;
}
int32_t Player::CountItem(SkillType) const {
    return 0;
}
void Player::SortItems() {}

void Player::IdentifyItemDirectly(DungeonItem&) {}
void Player::IdentifyItemIndirectly(DungeonItem&) {}
void Player::IdentifyItemIndirectlyByMasterId(int32_t) {}

std::vector<ItemRef> Player::EquippedItems() const {
    return {};
}
bool Player::IsEquipItem(const DungeonItem&) const {
    return false;
}
EquipResult Player::Equip(const ItemRef&) {
    return EquipResult::Equipped;
}
void Player::EquipHeadgear(const ItemMaster&) {}
void Player::RemoveEquipmentIf(const DungeonItem&) {}
bool Player::RemoveEquipmentForce() {
    return false;
}
void Player::ResetEquipment() {}
ItemRef Player::TakeEquipArrowOne() {
    return nullptr;
}

std::vector<ItemRef> Player::CollectLosableItems() const {
    return {};
}
ItemRef Player::TakeAwayRandomStealableItem(RandomBase&) {
    return nullptr;
}
std::vector<ItemRef> Player::Trip(int32_t, RandomBase&) {
    return {};
}
std::vector<ItemRef> Player::CurseEquipmentCandidates() const {
    return {};
}
DowngradingEquipmentResultType Player::DowngradeEquippedWeapon(int32_t, RandomBase&) {
    return {};
}
DowngradingEquipmentResultType Player::DowngradeEquippedShield(int32_t, RandomBase&) {
    return {};
}
bool Player::DecayBread() {
    return false;
}

}  // namespace pelmora

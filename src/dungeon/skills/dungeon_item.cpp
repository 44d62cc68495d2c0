#include "dungeon/skills/dungeon_item.h"

#include <algorithm>

namespace pelmora {

DungeonItem::DungeonItem(int32_t id, const ItemMaster& master, std::optional<pelmora::BonusAbility> bonus,
                         int32_t value)
    : Id(id),
      BonusAbility(std::move(bonus)),
      _master(master),
      _value(value),
      _skill(master.Skill, {.Type = SkillOwnerType::Item, .Item = &master}) {
    const bool isCapped = IsType(ItemCategoryType::Weapon) || IsType(ItemCategoryType::Shield);
    if (isCapped) _value = std::min(master.StrengthUpgradeUpperLimit, value);
}

std::vector<int32_t> DungeonItem::GetAbilityValues(AbilityType type) const {
    std::vector<int32_t> values;
    const auto add = [&](const Ability& ability) {
        if (ability.Id == type) values.push_back(ability.Value);
    };
    for (const auto& ability : _master.Abilities) add(ability);
    if (BonusAbility && BonusAbility->Ability) add(*BonusAbility->Ability);
    if (TemporaryAbility) add(*TemporaryAbility);
    return values;
}

bool DungeonItem::CanEquip() const {
    return false;
}
void DungeonItem::Repair() {}
bool DungeonItem::CanUpgradeStrength() const {
    return false;
}
bool DungeonItem::UpgradeStrength(int32_t) {
    return false;
}
bool DungeonItem::DowngradeStrength(int32_t, int32_t) {
    return false;
}
ItemRef DungeonItem::RemoveOne(MainSystem&) {
    return nullptr;
}
bool DungeonItem::RedrawBonusAbility(MainSystem&, int32_t) {
    return false;
}
bool DungeonItem::IsUnidentified() const {
    return false;
}
void DungeonItem::IdentifyIndirectly() {}
std::string DungeonItem::Desc() const {
    return _master.Description;
}
std::string DungeonItem::TrueNameWithColor() const {
    return _master.Name;
}
std::string DungeonItem::DisplayNameWithColor() const {
    return _master.Name;
}
Item DungeonItem::ToItem() const {
    return {Id, MasterId(), Value(), BonusAbility, IsCursed};
}
ItemInterruptionData DungeonItem::ToInterruptionData(Loc, bool) const {
    return {};
}

}  // namespace pelmora

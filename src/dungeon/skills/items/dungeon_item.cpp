#include "dungeon/skills/items/dungeon_item.h"

#include <algorithm>
#include <numeric>

#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/main_system.h"
#include "masterdata/lottery.h"
#include "texts/colors.h"
#include "texts/item_texts.h"
#include "texts/terms/common.h"

namespace pelmora {

DungeonItem::DungeonItem(int32_t id, const ItemMaster& master, std::optional<pelmora::BonusAbility> bonus,
                         int32_t value)
    : Id(id),
      BonusAbility(std::move(bonus)),
      _master(master),
      _value(value),
      _skill(master.Skill, {.Type = SkillOwnerType::Item, .Item = &master}) {
    if (IsTypeAny(ItemCategoryType::Weapon, ItemCategoryType::Shield))
        _value = std::min(master.StrengthUpgradeUpperLimit, value);
}

// ── value

void DungeonItem::Repair() {
    if (IsTypeAny(ItemCategoryType::Weapon, ItemCategoryType::Shield)) _value = std::max(0, Value());
}
bool DungeonItem::CanUpgradeStrength() const {
    return Value() < std::max(0, _master.StrengthUpgradeUpperLimit);
}
bool DungeonItem::UpgradeStrength(int32_t delta) {
    const int32_t old = Value();
    _value = std::min(std::max(0, _master.StrengthUpgradeUpperLimit), old + delta);
    return Value() > old;
}
bool DungeonItem::DowngradeStrength(int32_t delta, int32_t lowerLimit) {
    const int32_t old = Value();
    _value = std::max(lowerLimit, old - delta);
    return Value() < old;
}
ItemRef DungeonItem::RemoveOne(MainSystem& sys) {
    DecreaseValue(1);
    return sys.ItemFactory.CreateWithValue(*this, 1);
}

// ── abilities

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
int32_t DungeonItem::GetAbilitySumValue(AbilityType type) const {
    const auto values = GetAbilityValues(type);
    return std::accumulate(values.begin(), values.end(), 0);
}
// Its rank stays as it was, however good the new ability is.
bool DungeonItem::RedrawBonusAbility(MainSystem& sys, int32_t rankUpProbability) {
    if (!BonusAbility || !BonusAbility->Ability) return false;
    const bool isRankUp = sys.Random().Next(100) < rankUpProbability;
    const auto drawn = RedrawAbility(sys.MasterGetter().Masters, BonusAbility->CorrectedRank + isRankUp,
                                     *BonusAbility->Ability, _master, sys.Random());
    if (drawn) BonusAbility->Ability = drawn->Ability;
    return isRankUp;
}

// ── identification

void DungeonItem::SetUnidentified(pelmora::ItemIdentificationState state, const AliasMaker* aliases) {
    IdentificationState = state;
    Alias = aliases ? aliases->GetAlias(_master) : _master.Name;
}
bool DungeonItem::IsKindOnlyKnown() const {
    return IdentificationState == ItemIdentificationState::IdentifiedIndirectly &&
           IsTypeAny(ItemCategoryType::Wand, ItemCategoryType::Accessory);
}
bool DungeonItem::IsUnidentified() const {
    return IdentificationState == ItemIdentificationState::Unidentified || IsKindOnlyKnown();
}
void DungeonItem::IdentifyIndirectly() {
    if (IdentificationState == ItemIdentificationState::Unidentified)
        IdentificationState = ItemIdentificationState::IdentifiedIndirectly;
}

// ── names and texts

std::string DungeonItem::Desc() const {
    using enum ItemCategoryType;
    const bool isSecret =
        IsTypeAny(Potion, Magic, Wand, Accessory) && IdentificationState == ItemIdentificationState::Unidentified;
    const bool isOfRuns = Type() <= Crystal || IsType(Feed);
    return isSecret || !isOfRuns ? TermDefinition::Common::Unidentified() : _master.Description;
}
std::string DungeonItem::TrueNameWithColor() const {
    return _master.GetDisplayNameWithColor(Value(), GetFontColor(ToItem()));
}
std::string DungeonItem::DisplayNameWithColor() const {
    if (!IsUnidentified()) return TrueNameWithColor();
    return ToRichText(IsKindOnlyKnown() ? _master.Name : Alias, ColorConstants::UnidentifiedColor);
}

// ── records

Item DungeonItem::ToItem() const {
    return {Id, MasterId(), Value(), BonusAbility, IsCursed};
}
ItemInterruptionData DungeonItem::ToInterruptionData(Loc loc, bool isDiscovered) const {
    return {ToItem(), loc.ToInterruptionData(), isDiscovered, MimicEnemyId, IdentificationState, TemporaryAbility};
}

}  // namespace pelmora

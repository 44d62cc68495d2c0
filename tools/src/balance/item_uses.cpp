/*
 * Sorts items by purpose and worth, so that the decisions elsewhere need not know single skills.
 * What the player can't know yet is held back first, and only then is the item's master data
 * looked up, for purpose and for gear score alike. Collecting items joins the purpose with the
 * check of what the player's condition allows, so callers get only what can be used at once. No
 * state is kept between calls.
 */
#include "item_uses.h"

#include "masterdata/ability_type.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"

namespace pelmora::balance {

namespace {

// The lookup takes the first row with a skill, so a second row for it would have no effect. A
// skill without a row has no use and a worth of 0. Worth also ranks items of one use: Eat takes
// bread at 90 before moldy bread at 40.
constexpr std::pair<SkillType, ItemUse> kUses[] = {
    {SkillType::Revive, {Use::Revive, 100}},
    {SkillType::Bread, {Use::Food, 90}},
    {SkillType::MoldyBread, {Use::Food, 40}},
    {SkillType::CureHp, {Use::Heal, 80}},
    {SkillType::CureHpAndHunger, {Use::Heal, 75}},
    {SkillType::SimpleCureHp, {Use::Heal, 35}},
    {SkillType::CrystalHeal, {Use::Heal, 80}},
    {SkillType::CrystalHealAndCurePoison, {Use::Heal, 80}},
    {SkillType::CrystalHealHpAndSatiety, {Use::Heal, 80}},
    {SkillType::CrystalHealHpAndElixir, {Use::Heal, 80}},
    {SkillType::CrystalHealAndWarp, {Use::Flee, 80}},
    {SkillType::CrystalHealHpAndMaxHpUp, {Use::Grow, 90}},
    {SkillType::MaxHpUp, {Use::Grow, 90}},
    {SkillType::MaxPowerUp, {Use::Grow, 90}},
    {SkillType::MaxSatietyUp, {Use::Grow, 90}},
    {SkillType::LevelUp, {Use::Grow, 90}},
    {SkillType::UpgradeEquippedWeapon, {Use::Sharpen, 70}},
    {SkillType::UpgradeEquippedSheild, {Use::Polish, 70}},
    {SkillType::RepairEquipment, {Use::Mend, 40}},
    {SkillType::RemoveCurse, {Use::Uncurse, 30}},
    {SkillType::IdentifyItem, {Use::Identify, 35}},
    {SkillType::RecoverPower, {Use::RestorePower, 15}},
    {SkillType::Elixir, {Use::RestorePower, 15}},
    {SkillType::Invincible, {Use::Bless, 85, StatusType::Invincible}},
    {SkillType::DoubleSpeed, {Use::Bless, 65, StatusType::DoubleSpeed}},
    {SkillType::DefenseUp, {Use::Bless, 55, StatusType::DefenseUp}},
    {SkillType::OffenseUp, {Use::Bless, 55, StatusType::OffenseUp}},
    {SkillType::CrystalDirectAttackReflection, {Use::Bless, 55, StatusType::DirectAttackReflection}},
    {SkillType::DeepSleep, {Use::Aim, 60, StatusType::DeepSleep}},
    {SkillType::Confusion, {Use::Aim, 55, StatusType::Confusion}},
    {SkillType::Blind, {Use::Aim, 50, StatusType::Blindness}},
    {SkillType::HalfSpeed, {Use::Aim, 50, StatusType::HalfSpeed}},
    {SkillType::Warp, {Use::Aim, 60}},
    {SkillType::HalveHp, {Use::Aim, 55}},
    {SkillType::SwapHp, {Use::Aim, 50}},
    {SkillType::EnemyTransformation, {Use::Aim, 35}},
    {SkillType::RouletteEnemyTransformation, {Use::Aim, 35}},
    {SkillType::IceRod, {Use::Aim, 40}},
    {SkillType::FrontLineDamage, {Use::Blow, 30}},
    {SkillType::CrystalAttackFront, {Use::Blow, 50}},
    {SkillType::CrystalAttackFront1, {Use::Blow, 40}},
    {SkillType::CrystalAttackFront3, {Use::Blow, 40}},
    {SkillType::CrystalAttackFrontForCriticalHit, {Use::Blow, 50}},
    {SkillType::CrystalAttackAndHalfSpeed, {Use::Blow, 50}},
    {SkillType::CrystalSuccessiveAttack, {Use::Blow, 60}},
    {SkillType::CrystalFireballFront3, {Use::Blow, 50}},
    {SkillType::CrystalIceFront, {Use::Blow, 50}},
    {SkillType::CrystalAroundDamage, {Use::Blow, 50}},
    {SkillType::DamageInRoom, {Use::Room, 40}},
    {SkillType::DeepSleepInRoom, {Use::Room, 65, StatusType::DeepSleep}},
    {SkillType::BlindnessInRoom, {Use::Room, 55, StatusType::Blindness}},
    {SkillType::CrystalDeepSleepInRoom, {Use::Room, 65, StatusType::DeepSleep}},
    {SkillType::CrystalConfusionInRoom, {Use::Room, 60, StatusType::Confusion}},
    {SkillType::CrystalHalfSpeedInRoom, {Use::Room, 55, StatusType::HalfSpeed}},
    {SkillType::CrystalAttackAndWarp, {Use::Flee, 50}},
    {SkillType::CrystalWarpStairsRoom, {Use::Flee, 50}},
    {SkillType::EscapeDungeon, {Use::Leave, 80}},
};

}  // namespace

ItemUse UseOf(const ItemMaster& item) {
    // Gear is settled before the skill is looked at, so a weapon with a skill is still gear. Its
    // worth stays 0, because WorthInBag judges gear by comparing it with what is worn.
    if (CanEquip(item.Type)) return {Use::Gear};
    if (!item.Skill) return {};
    // The table goes by skill alone and would make this potion something to aim at an enemy, so
    // the exception has to come before the lookup.
    if (item.Skill->Id == SkillType::Warp && item.Type == ItemCategoryType::Potion) return {Use::Flee, 50};
    const auto* row = std::ranges::find(kUses, item.Skill->Id, &std::pair<SkillType, ItemUse>::first);
    return row == std::end(kUses) ? ItemUse() : row->second;
}
ItemUse UseOf(const DungeonItem& item) {
    const bool isArms = item.IsTypeAny(ItemCategoryType::Weapon, ItemCategoryType::Shield);
    // The true skill must not show through here, so all such items look alike. Weapons and shields
    // pass, as their kind is plain to see and GearScore hides the rest.
    if (item.IdentificationState == ItemIdentificationState::Unidentified && !isArms) return {Use::Unknown, 38};
    // A wand with a value below 1 has no use, which leaves it only its selling price in
    // WorthInBag. While it is unidentified, the value is not consulted.
    return item.IsWand() && !item.IsUnidentified() && item.Value() < 1 ? ItemUse() : UseOf(item.Master());
}

// Strength 5 with an upgrade of 2, a curse and one ordinary ability gives 65 + 20 - 15 + 5 = 75.
// Arrows go by strength alone, so their scores are not on the scale of other gear.
int32_t GearScore(const ItemMaster& master, const Item& item) {
    if (master.Type == ItemCategoryType::Arrow) return master.Strength;
    // Strength counts for more than the upgrade, since further upgrades can follow.
    int32_t score = 13 * master.Strength + 10 * item.Value - (item.IsCursed ? 15 : 0);
    const auto add = [&](const Ability& ability) {
        using enum AbilityType;
        const bool isPoints = ability.Id == OffenseUp || ability.Id == DefenseUp;
        // A value of 100 or less is no drawback and earns the ordinary 5.
        const bool isHungry = ability.Id == SatietySpeedChange && ability.Value > 100;
        // A point of offense or defense from an ability weighs as much as one upgrade.
        score += isPoints ? 10 * ability.Value : isHungry ? -15 : ability.Id == EvasionUp ? 12 : 5;
    };
    std::ranges::for_each(master.Abilities, add);
    if (item.BonusAbility && item.BonusAbility->Ability) add(*item.BonusAbility->Ability);
    return score;
}
int32_t GearScore(const DungeonItem& item) {
    // A blank item stands in for the real upgrade, curse and bonus ability, so the score can't
    // give them away. Strength and the abilities of the master data still count.
    return GearScore(item.Master(), item.IsUnidentified() ? Item() : item.ToItem());
}

bool CanUse(const Player& player, const DungeonItem& item) {
    using enum ItemCategoryType;
    const bool isThrown = UseOf(item).Use == Use::Aim;
    // A seal stops eating, drinking, reading and crystals, but not throwing, so items to aim are
    // exempt.
    if (player.IsStatus(StatusType::Seal) && item.IsTypeAny(Food, Potion, Magic, Crystal) && !isThrown) return false;
    // Blindness rules out magic even when it is meant for an enemy.
    return !player.IsBlindness() || !item.IsType(Magic);
}
std::vector<const DungeonItem*> CollectItems(const Player& player, Use use) {
    std::vector<const DungeonItem*> items;
    // Crystals come first, so FindItem prefers one to a bag item of the same use. The order says
    // nothing of worth, and callers who want the best or the weakest must compare.
    for (const auto* place : {&player.Crystals(), &player.Items()})
        for (const auto& item : *place)
            if (UseOf(*item).Use == use && CanUse(player, *item)) items.push_back(item.get());
    return items;
}
const DungeonItem* FindItem(const Player& player, Use use) {
    const auto items = CollectItems(player, use);
    return items.empty() ? nullptr : items.front();
}

}  // namespace pelmora::balance

#include "dungeon/skills/damage_calculator.h"

#include <cmath>

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/run/main_system.h"
#include "masterdata/ability_type.h"
#include "masterdata/game_setting.h"
#include "masterdata/status_type.h"

namespace pelmora::DamageCalculator {

namespace {

// An integer product first, then single precision.
float CalcLevelOffense(const Player& player, int32_t strength) {
    const int32_t base = player.AttackBaseValue;
    return std::max(0.f, float(base * strength) * 0.07f + float(base));
}
float CalcPlayerDirectAttackOffense(const Player& player) {
    return CalcLevelOffense(player, player.Offense() + player.Power - 6);
}
float CalcPlayerLongDistanceOffense(const Player& player, int32_t arrowStrength) {
    return std::max(0.f, float(arrowStrength) * 0.9f + float(player.AttackBaseValue));
}
// The thrown item takes the weapon's place in the formula.
float CalcPlayerEquipmentThrowOffense(const Player& player, const DungeonItem& item) {
    const int32_t up = std::max(0, player.GetAbilitySumValue(AbilityType::OffenseUp).value_or(0));
    return CalcLevelOffense(player, item.Strength() + item.Value() + up + player.Power - 6) * 1.1f;
}

float CalcDamageFactor(const CharacterBase& actor, const CharacterBase& target) {
    const float factor = actor.IsStatus(StatusType::OffenseUp) ? 1.3f : 1;
    return target.IsStatus(StatusType::DefenseUp) ? factor * 0.7f : factor;
}

int32_t CalcDamage(const CharacterBase& actor, float offense, float defense, float damageFactor, RandomBase& random) {
    const auto& config = actor.Sys.Config;
    const double base = std::pow(double(0.938f), double(defense)) * double(offense);
    const double low = base * config.DamageMinCoefficient / 100, high = base * config.DamageMaxCoefficient / 100;
    const int32_t drawn = random.Next(int32_t(low), int32_t(std::max(low, high)) + 1);
    return std::max(1, int32_t(float(drawn) * damageFactor));
}

int32_t CalcDamage(const CharacterBase& actor, const CharacterBase& target, bool isCritical, RandomBase& random) {
    const float offense =
        actor.IsPlayer() ? CalcPlayerDirectAttackOffense(static_cast<const Player&>(actor)) : float(actor.Offense());
    const float defense = float(target.Defense()) / (isCritical ? 5 : 1);
    return CalcDamage(actor, offense, defense, CalcDamageFactor(actor, target), random);
}

std::optional<float> CalcProduct(const CharacterBase& character, std::optional<AbilityType> type) {
    return type ? character.GetAbilityProductValue(*type) : std::nullopt;
}

}  // namespace

int32_t CalcEnemyDamage(const Player& player, const Enemy& enemy, bool isCritical, float damageFactor,
                        RandomBase& random) {
    int32_t damage = CalcDamage(player, enemy, isCritical, random);
    if (const auto killer = CalcProduct(player, GetEnemyKillerAbilityType(enemy.Type())))
        damage = int32_t(*killer * float(damage));
    float scaled = float(damage) * damageFactor;
    if (isCritical) scaled = float(player.Sys.DungeonSettingMaster().PlayerCriticalDamageCoefficient) / 100 * scaled;
    return std::max(1, int32_t(scaled));
}
int32_t CalcEnemyCrystalArrowDamage(const Player& player, int32_t strength, const Enemy& enemy, RandomBase& random) {
    return CalcDamage(player, CalcPlayerLongDistanceOffense(player, strength), float(enemy.Defense()),
                      CalcDamageFactor(player, enemy), random);
}
int32_t CalcEnemyEquipItemHitDamage(const Player& player, const DungeonItem& item, const Enemy& enemy,
                                    RandomBase& random) {
    return CalcDamage(player, CalcPlayerEquipmentThrowOffense(player, item), float(enemy.Defense()),
                      CalcDamageFactor(player, enemy), random);
}

int32_t CalcEnemyAttackDamage(const Enemy& enemy, const CharacterBase& target, RandomBase& random) {
    int32_t damage = CalcDamage(enemy, target, false, random);
    if (!target.IsPlayer()) return damage;
    if (const auto protector = CalcProduct(target, GetEnemyProtectorAbilityType(enemy.Type())))
        damage = int32_t((1 - *protector) * float(damage) + float(damage));
    return std::max(1, int32_t(target.AdversityDamageFactor().value_or(1) * float(damage)));
}

int32_t CapOnMetal(const CharacterBase& target, int32_t damage) {
    return target.IsMetalBody() ? std::min(1, damage) : damage;
}

}  // namespace pelmora::DamageCalculator

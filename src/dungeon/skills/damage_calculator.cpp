#include "dungeon/skills/damage_calculator.h"

#include <cmath>

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/main_system.h"

namespace pelmora::DamageCalculator {

namespace {
// An integer product first, then single precision.
float LevelOffense(const Player& player, int32_t strength) {
    const int32_t base = player.AttackBaseValue;
    return float(base * strength) * 0.07f + float(base);
}
}  // namespace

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
    float offense = float(actor.Offense()), defense = float(target.Defense());
    if (actor.IsPlayer())
        offense = std::max(0.f, LevelOffense(static_cast<const Player&>(actor), actor.Offense() + actor.Power - 6));
    if (isCritical) defense /= 5;
    return CalcDamage(actor, offense, defense, CalcDamageFactor(actor, target), random);
}

int32_t CalcEnemyDamage(const Player& player, const Enemy& enemy, bool isCritical, float damageFactor,
                        RandomBase& random) {
    const int32_t damage =
        AbilityFactor::EnemyKiller(player, CalcDamage(player, enemy, isCritical, random), enemy.Type());
    float scaled = float(damage) * damageFactor;
    if (isCritical) scaled = float(player.Sys.DungeonSettingMaster().PlayerCriticalDamageCoefficient) / 100 * scaled;
    return std::max(1, int32_t(scaled));
}
int32_t CalcEnemyCrystalArrowDamage(const Player& player, int32_t strength, const Enemy& enemy, RandomBase& random) {
    const float offense = std::max(0.f, float(strength) * 0.9f + float(player.AttackBaseValue));
    return CalcDamage(player, offense, float(enemy.Defense()), CalcDamageFactor(player, enemy), random);
}
int32_t CalcEnemyEquipItemHitDamage(const Player& player, const DungeonItem& item, const Enemy& enemy,
                                    RandomBase& random) {
    const int32_t up = std::max(0, player.GetAbilitySumValue(AbilityType::OffenseUp).value_or(0));
    const float offense =
        std::max(0.f, LevelOffense(player, item.Strength() + item.Value() + up + player.Power - 6)) * 1.1f;
    return CalcDamage(player, offense, float(enemy.Defense()), CalcDamageFactor(player, enemy), random);
}

int32_t CalcEnemyAttackDamage(const Enemy& enemy, const CharacterBase& target, RandomBase& random) {
    int32_t damage = CalcDamage(enemy, target, false, random);
    if (!target.IsPlayer()) return damage;
    damage = AbilityFactor::EnemyProtector(target, damage, enemy.Type());
    if (const auto adversity = target.AdversityDamageFactor()) damage = int32_t(*adversity * float(damage));
    return std::max(1, damage);
}

}  // namespace pelmora::DamageCalculator

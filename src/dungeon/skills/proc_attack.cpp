#include "dungeon/skills/proc_attack.h"

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/main_system.h"
#include "dungeon/skills/damage_calculator.h"
#include "dungeon/skills/proc.h"
#include "dungeon/view/c_action.h"
#include "dungeon/view/effect_anim.h"

namespace pelmora {

namespace {

bool Draw(const Player& player, int32_t percent, std::initializer_list<AbilityType> abilities) {
    int32_t p = percent * 100;
    for (const auto ability : abilities) p += player.GetAbilitySumValue(ability).value_or(0);
    return player.Sys.IsFirePermyriad(p);
}

Routine Hit(Player& player, Enemy& target, bool isAlwaysCritical, float damageFactor, MainSystem& sys) {
    const auto& setting = sys.DungeonSettingMaster();
    const bool isCritical =
        isAlwaysCritical ||
        (player.IsAlertSatiety() ? Draw(player, setting.PlayerCriticalHitProbability,
                                        {AbilityType::CriticalHitUp, AbilityType::CriticalHitUpDuringAlertSatiety})
                                 : Draw(player, setting.PlayerCriticalHitProbability, {AbilityType::CriticalHitUp}));
    int32_t damage = DamageCalculator::CalcEnemyDamage(player, target, isCritical, damageFactor, sys.Random());
    if (!isCritical && IsMetalBody(target)) damage = std::min(1, damage);
    sys.Play(SoundEffects::PlayerWeaponSwing);
    sys.PlaySeDamage(target, isCritical);
    sys.Msg().Damage(player, target, damage, isCritical);
    co_await Proc::DirectDamage(player, target, damage, isCritical, CauseType::PlayerDirectAttack, sys);
}

Routine Miss(Player& player, Enemy& target, MainSystem& sys) {
    sys.Message("MissAttackFormat", player.Name());
    sys.Play(SoundEffects::PlayerAttackMiss);
    sys.PlayAside(EffectAnim::PopupMiss(target));
    co_return;
}

}  // namespace

Routine ProcPlayerDirectAttack::Run(Player& player, Enemy& target, Blow blow, MainSystem& sys) {
    // Who cannot see strikes people by their voices.
    const auto& weapon = player.EquippedWeapon;
    if (player.IsBlindness() && weapon && weapon->HasAbility(AbilityType::DemiHumanKiller)) {
        blow.IsAlwaysHit = true;
        blow.DamageFactor *= 1.2f;
    }
    const bool isHit = blow.IsAlwaysHit ||
                       Draw(player, sys.DungeonSettingMaster().PlayerAttackHitProbability, {AbilityType::AccuracyUp});
    if (isHit && blow.OnHit) blow.OnHit(target);
    auto outcome =
        isHit ? Hit(player, target, blow.IsAlwaysCritical, blow.DamageFactor, sys) : Miss(player, target, sys);
    if (blow.HasAnimation)
        co_await Parallel(CharacterUtils::SwingingDownFist(player, std::move(outcome)),
                          CharacterUtils::MoveDuringDirectAttack(player));
    else
        co_await outcome;
}

Routine ProcPlayerSwing::Run(Player& player, MainSystem& sys) {
    sys.Play(SoundEffects::PlayerWeaponSwing);
    player.Play(Motion::Attack);
    co_await player.WaitAnimation(7);
    const auto trap = sys.FindFieldTrap(player.Front());
    if (trap && !trap->IsDiscovered && player.IsReachAttack(player.Dir)) {
        trap->OnDiscovered(player.IsBlindness());
        sys.UpdateFieldTrapVisible();
    }
    co_await player.WaitAnimation();
    player.PlayWalk();
}

}  // namespace pelmora

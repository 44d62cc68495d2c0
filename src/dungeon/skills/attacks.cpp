#include "dungeon/skills/attacks.h"

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/geometry.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/skills/damage_calculator.h"
#include "dungeon/skills/damage_steps.h"
#include "dungeon/view/blows.h"
#include "dungeon/view/effect_anim.h"
#include "dungeon/view/motion.h"
#include "masterdata/ability_type.h"
#include "masterdata/game_setting.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

// Percent, with the permyriads of the abilities.
bool Draw(const Player& player, int32_t percent, std::initializer_list<AbilityType> abilities) {
    int32_t p = percent * 100;
    for (const auto ability : abilities) p += player.GetAbilitySumValue(ability).value_or(0);
    return player.Sys.IsFirePermyriad(p);
}
bool DrawCriticalHitProbability(const Player& player) {
    const int32_t percent = player.Sys.DungeonSettingMaster().PlayerCriticalHitProbability;
    using enum AbilityType;
    return player.IsAlertSatiety() ? Draw(player, percent, {CriticalHitUp, CriticalHitUpDuringAlertSatiety})
                                   : Draw(player, percent, {CriticalHitUp});
}

// A blind player with a weapon against demi-humans always hits, and harder.
bool IsKarveshMode(const Player& player) {
    const auto& weapon = player.EquippedWeapon;
    return player.IsBlindness() && weapon && weapon->HasAbility(AbilityType::DemiHumanKiller);
}

Routine Hit(Player& player, Enemy& target, bool isAlwaysCritical, float damageFactor, MainSystem& sys) {
    const bool isCritical = isAlwaysCritical || DrawCriticalHitProbability(player);
    int32_t damage = DamageCalculator::CalcEnemyDamage(player, target, isCritical, damageFactor, sys.Random());
    if (!isCritical) damage = DamageCalculator::CapOnMetal(target, damage);
    sys.Play(SoundEffects::PlayerWeaponSwing);
    sys.PlaySeDamage(target, isCritical);
    sys.Msg().Damage(player, target, damage, isCritical);
    co_await Proc::DirectDamage(player, target, damage, isCritical, CauseType::PlayerDirectAttack, sys);
}

Routine Miss(Player& player, Enemy& target, MainSystem& sys) {
    sys.Msg().Miss(player);
    sys.Play(SoundEffects::PlayerAttackMiss);
    sys.PlayAside(EffectAnim::PopupMiss(target));
    co_return;
}

}  // namespace

Enemy* ProcPlayerDirectAttack::FindTarget(const Player& player) {
    return player.IsReachAttack(player.Dir) ? FindEnemy(player.Front(), player.Sys) : nullptr;
}
bool ProcPlayerDirectAttack::DrawAttackHitProbability(const Player& player) {
    return Draw(player, player.Sys.DungeonSettingMaster().PlayerAttackHitProbability, {AbilityType::AccuracyUp});
}
Routine ProcPlayerDirectAttack::Run(Player& player, Enemy& target, Blow blow, MainSystem& sys) {
    if (IsKarveshMode(player)) {
        blow.IsAlwaysHit = true;
        blow.DamageFactor *= 1.2f;
    }
    const bool isHit = blow.IsAlwaysHit || DrawAttackHitProbability(player);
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
    const auto trap = FindFieldTrap(player.Front(), sys);
    if (trap && !trap->IsDiscovered && player.IsReachAttack(player.Dir)) {
        co_await player.WaitAnimation(7);
        const bool wasVisible = trap->Sprite.Visible();
        trap->OnDiscovered(player.IsBlindness());
        if (!wasVisible && trap->Sprite.Visible()) {
            if (trap->RestsOff()) trap->Sprite.PlayOff();
            UpdateFieldTrapVisible(sys);
        }
    }
    co_await CharacterUtils::RestoreWalk(player);
}

Vec3 ProcPlayerShoot::CalcArrowEnd(Vec3 start, Loc way) {
    constexpr float a = Config::ActualMapChipSize;
    const float col = float(way.Sign().Col), row = float(way.Sign().Row);
    Vec3 end = start + Vec3(a * float(way.Col), -a * float(way.Row));
    if (way.Row == 0) {
        end.x -= a * col * 0.8f;
    } else if (way.Col == 0) {
        end.y += a * row + a * (row < 1 ? 0.3f : -0.4f);
    } else {
        end.x -= a * col * 0.6f;
        end.y += a * row * 0.5f;
    }
    return end;
}
Routine ProcPlayerShoot::ShootArrowAnimation(Player& player, Loc destinationLoc, bool isHit, Dir arrowDir,
                                             int32_t arrowImageId, MainSystem& sys) {
    player.View().PlayShoot(player.Dir, arrowImageId);
    co_await player.WaitAnimation(10);
    constexpr Vec2 kBows[] = {{6, 10}, {10, 1}, {17, -6}, {9, -13}, {-6, -18}, {-17, -11}, {-17, 1}, {-12, 13}};
    const Vec3 start = player.ActualPosition() + Vec3(Config::Dot2Size(kBows[int(player.Dir)]));
    const Loc way = destinationLoc - player.Loc();
    Vec3 end = CalcArrowEnd(start, way);
    if (!isHit) {
        constexpr float a = Config::ActualMapChipSize;
        const float col = float(way.Sign().Col), row = float(way.Sign().Row);
        end.x -= a * col * (way.Row == 0 ? 0.4f : 0.5f);
        end.y += a * row * (way.Col == 0 && row > 0 ? 0.4f : 0.5f);
    }
    co_await CAction::Fly(kArrowFlight, start, ClampInScreen(start, end), arrowDir, arrowImageId, sys);
}

namespace {
Routine BodyAttackBackAnimation(CharacterBase& actor, Vec3 src, Vec3 dst) {
    co_await actor.WaitAnimation(11);
    for (; actor.View().IsAnimationRunning(); co_await NextFrame())
        actor.SetPosition(Lerp(dst, src, float(actor.View().Frame() - 10) / 19, dst.z));
    actor.SetPosition(src);
    actor.PlayWalk();
}
}  // namespace

Routine ProcEnemyBodyAttack::Run(Enemy& sender, CharacterBase& target, Routine atHit, MainSystem& sys) {
    sys.Play(SoundEffects::EnemyBodyAttack);
    sender.Play(Motion::Attack);
    const Vec3 src = sender.Position();
    Vec3 dst = CharacterUtils::CalcEnemyAttackDstPosition(sender, target);
    if (sender.IsQuad()) dst = {src.x + (dst.x - src.x) * 1.3f, src.y + (dst.y - src.y) * 1.3f, dst.z};
    for (; sender.View().IsAnimationRunning() && sender.View().Frame() < 7; co_await NextFrame())
        sender.SetPosition(Lerp(src, dst, float(sender.View().Frame()) / 6, dst.z));
    co_await Parallel(std::move(atHit), BodyAttackBackAnimation(sender, src, dst));
}

}  // namespace pelmora

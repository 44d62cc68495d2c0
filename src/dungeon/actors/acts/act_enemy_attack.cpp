#include "dungeon/actors/acts/act_enemy_attack.h"

#include "base/enum_members.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/skills/attacks.h"
#include "dungeon/skills/damage_calculator.h"
#include "dungeon/view/blows.h"
#include "dungeon/view/effect_anim.h"
#include "dungeon/view/effect_sprite.h"
#include "dungeon/view/motion.h"
#include "masterdata/game_setting.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

constexpr EnemyBlow kBlows[] = {
    {.Type = EnemyAttackMotionType::Goblin_Knight, .HitFrame = 6, .ApproachRate = 50},
    {.Type = EnemyAttackMotionType::Slime_Fairy, .ApproachRate = 80, .IsBody = true, .HasCaptureStep = false},
    {.Type = EnemyAttackMotionType::Succuba, .HitFrame = 6, .ApproachRate = 25},
    {.Type = EnemyAttackMotionType::DarkElf},  // shoots: act_enemy_arrow.cpp
    {.Type = EnemyAttackMotionType::Mimic, .HitFrame = 10, .ApproachRate = 80},
    {.Type = EnemyAttackMotionType::Dragon, .HitFrame = 6, .ApproachRate = 50},
    {.Type = EnemyAttackMotionType::Samurai,
     .HitFrame = 6,
     .SecondHitFrame = 26,
     .ApproachRate = 50,
     .Motion = Motion::SlashAttack,
     .HasStance = true,
     .HasSideEffect = false,
     .HasCaptureStep = false},
    {.Type = EnemyAttackMotionType::Boss, .HitFrame = 6, .HasSlash = true, .HasSideEffect = false},
    {.Type = EnemyAttackMotionType::BlizzardKnight,
     .HitFrame = 6,
     .SecondHitFrame = 26,
     .ApproachRate = 50,
     .Motion = Motion::SlashAttack,
     .HasSideEffect = false,
     .HasCaptureStep = false},
    {.Type = EnemyAttackMotionType::Plant, .HitFrame = 6},
    {.Type = EnemyAttackMotionType::UnionSlime, .HitFrame = 10},
};
static_assert(std::size(kBlows) == CountMembers<EnemyAttackMotionType>());
static_assert(std::ranges::is_sorted(kBlows, {}, &EnemyBlow::Type));

Routine StartMoveOnAttack(Enemy& enemy, const CharacterBase& target) {
    return enemy.Visible() ? CharacterUtils::Lunge(enemy, target) : Routine();
}
Routine WaitAttack(Enemy& enemy) {
    co_await enemy.WaitAnimation();
    enemy.SetPosition(enemy.Loc().ToPosition());
    enemy.PlayWalk();
}

}  // namespace

const EnemyBlow& FindEnemyBlow(EnemyAttackMotionType type) {
    return kBlows[std::size_t(type)];
}

void TurnToEachOther(Enemy& attacker, CharacterBase& target, MainSystem& sys) {
    attacker.TurnAround(target);
    const auto* player = target.AsPlayer();
    if (player && attacker.IsGhostFamily() && !player->IsVisibleGhost()) return;  // the player cannot see this attacker
    TurnAroundTargetIfNeeded(target, attacker, sys);
}

ActEnemyAttack::ActEnemyAttack(pelmora::Enemy& enemy, CharacterBase& target, Loc targetLoc, DirectDamageResult damage)
    : ActEnemyBase(enemy),
      Target(target),
      TargetLoc(targetLoc),
      _blow(FindEnemyBlow(enemy.Master().AttackMotionId)),
      _damage(damage) {}

bool ActEnemyAttack::IsInvalid() const {
    const bool isInReach = Enemy.StrategyType == StrategyType::ArrowAttack || Enemy.IsNeighbor(TargetLoc);
    const bool isThere = Target.Hp() > 0 && Target.IsOnFloor() && Target.IsOccupy(TargetLoc);
    return ActEnemyBase::IsInvalid() || !isThere || !isInReach;
}

std::optional<SideEffect> ActEnemyAttack::DecideSideEffect(RandomBase& random) const {
    const auto& skill = Enemy.Skill;
    if (!_blow.HasSideEffect || !IsHit() || !skill.IsSideEffect() || Enemy.IsStatus(StatusType::Seal)) return {};
    const auto decided = skill.Kind().DecideSideEffect(Target, random);
    return decided && Utils::IsFire(Enemy.Master().SkillInvokeProbability, random) ? decided : std::nullopt;
}

Routine ActEnemyAttack::Run(MainSystem& sys) {
    TurnToEachOther(Enemy, Target, sys);
    const auto sideEffect = DecideSideEffect(sys.Random());
    if (_blow.HasStance) co_await Enemy.PlayOneShot(Motion::Kamae);
    if (_blow.IsBody)
        co_await ProcEnemyBodyAttack::Run(Enemy, Target, Outcome(sideEffect, {}, sys), sys);
    else
        co_await Parallel(StartAttack(sideEffect, sys), _blow.HasSlash ? Routine() : StartMoveOnAttack(Enemy, Target));

    if (Enemy.IsFireChanger() || Enemy.IsIceChanger()) Enemy.SpendCharge();
    if (IsHit()) co_await Proc::ReflectDirectDamageIf(Enemy, Target, {_damage.Damage}, sys);
    if (_blow.HasCaptureStep) co_await sys.OnCaptureEnemyIfExists();
}
Routine ActEnemyAttack::RunAdditional(MainSystem& sys) {
    const auto& skill = Enemy.Skill;
    if (Enemy.IsStatus(StatusType::Seal) || _damage.IsMiss || Target.Hp() < 1 || !skill.Kind().IsAdditional) co_return;
    if (sys.IsFire(Enemy.Master().SkillInvokeProbability)) co_await skill.Apply(Enemy, Target, sys);
}

Routine ActEnemyAttack::StartAttack(std::optional<SideEffect> sideEffect, MainSystem& sys) {
    sys.Play(SoundEffects::EnemyAttackSwing);
    Enemy.Play(_blow.Motion);
    if (_blow.HasSlash) {
        co_await Enemy.WaitAnimation(_blow.HitFrame - 3);
        if (Enemy.View().IsAnimationRunning())
            sys.PlayAside(EffectSprite::Play(Effect::MaouSlash, Target.ActualPosition(), sys));
    }
    co_await Enemy.WaitAnimation(_blow.HitFrame);
    co_await Outcome(std::move(sideEffect), WaitAttack(Enemy), sys);
}

Routine ActEnemyAttack::Outcome(std::optional<SideEffect> sideEffect, Routine wayBack, MainSystem& sys) {
    if (!IsHit()) {
        co_await Parallel(MissAttack(Target, false, sys), std::move(wayBack));
    } else if (!sideEffect) {
        co_await Parallel(HitAttack(Target, sys), std::move(wayBack));
    } else {
        const auto& kind = Enemy.Skill.Kind();
        co_await Parallel(HitAttack(Target, sys), std::move(wayBack), kind.PlaySideEffect(*sideEffect, Target, sys));
        co_await kind.ApplySideEffect(Enemy.Skill, *sideEffect, Target, sys);
    }
}
Routine ActEnemyAttack::HitAttack(CharacterBase& target, MainSystem& sys) {
    const int32_t damage = DamageCalculator::CapOnMetal(target, _damage.Damage);
    sys.Msg().Damage(Enemy, target, damage, false);
    sys.PlaySeDamage(target, false);
    co_await Proc::DirectDamage(Enemy, target, damage, sys);
}
void ActEnemyAttack::TellMiss(CharacterBase& target, bool isShoot, MainSystem& sys) {
    sys.Msg().Miss(Enemy);
    if (!target.IsStatusSleepFamily()) target.PlayWalk();
    sys.Play(isShoot ? SoundEffects::EnemyArrowMiss : SoundEffects::EnemyAttackMiss);
}
Routine ActEnemyAttack::MissAttack(CharacterBase& target, bool isShoot, MainSystem& sys) {
    TellMiss(target, isShoot, sys);
    return EffectAnim::PopupMiss(target);
}

// ── two blows

Vec2 ActEnemyDoubleAttack::BodyPosition() const {
    const auto* figure = Enemy.View().Root();
    return Vec2(Enemy.ActualPosition()) + (figure ? figure->PartPosition("body") : Vec2());
}
Routine ActEnemyDoubleAttack::WaitStartHit(int frame, Vec2 body) {
    const auto& view = Enemy.View();
    const Vec3 place = Enemy.Loc().ToPosition();
    for (; view.IsAnimationRunning() && view.Frame() < frame; co_await NextFrame())
        Enemy.View().SyncShadowPosition(place + Vec3(BodyPosition() - body));
}

Routine ActEnemyDoubleAttack::Strike(DirectDamageResult result, Vec3 popupOffset, float popupDepth, MainSystem& sys) {
    if (result.IsMiss) {
        TellMiss(Target, false, sys);
        sys.PlayAside(EffectAnim::PopupMiss(Target, popupOffset, popupDepth));
        co_return;
    }
    const int32_t damage = Target.IsStatus(StatusType::Invincible) ? 0 : result.Damage;
    sys.Msg().Damage(Enemy, Target, damage, false);
    sys.PlaySeDamage(Target, false);
    Target.DamageHp(damage, {CauseType::Enemy, Enemy.Id()}, SkillDamageAttribute::None, sys.Random());
    sys.PlayAside(EffectAnim::PopupDamageValue(Target, damage, popupOffset, popupDepth));
    const bool isWakeUpDeepSleep =
        Target.IsStatus(StatusType::DeepSleep) && sys.IsFire(sys.DungeonSettingMaster().DeepSleepWakeUpProbability);
    co_await Target.ActionDamage(isWakeUpDeepSleep);
}

Routine ActEnemyDoubleAttack::StartAttack(MainSystem& sys) {
    constexpr float aside = Config::ActualMapChipSize / 8;  // so that the two damage numbers do not overlap
    const Vec2 body = BodyPosition();
    sys.Play(SoundEffects::EnemyAttackSwing);
    Enemy.Play(Motion::Attack);
    co_await WaitStartHit(_blow.HitFrame, body);
    co_await Strike(_damage, {}, 0.5f, sys);
    co_await WaitStartHit(_blow.SecondHitFrame, body);
    sys.Play(SoundEffects::EnemyAttackSwing);
    co_await Strike(_second, {aside, aside}, 0, sys);
    co_await WaitAttack(Enemy);
}

Routine ActEnemyDoubleAttack::Run(MainSystem& sys) {
    TurnToEachOther(Enemy, Target, sys);
    if (_blow.HasStance) co_await Enemy.PlayOneShot(Motion::Kamae);
    co_await Parallel(StartAttack(sys), StartMoveOnAttack(Enemy, Target));
    co_await Proc::DieIf(&Enemy, Target, {{CauseType::Enemy, Enemy.Id()}}, sys);
    std::vector<int32_t> damages;
    for (const auto& blow : {_damage, _second})
        if (blow.IsHit()) damages.push_back(blow.Damage);
    if (!damages.empty()) co_await Proc::ReflectDirectDamageIf(Enemy, Target, damages, sys);
    co_await sys.OnCaptureEnemyIfExists();
}

// ── none at all

namespace {
Routine PlayPretense(Enemy& enemy, CharacterBase& target) {
    enemy.Play(Motion::Attack);
    co_await enemy.WaitAnimation(FindEnemyBlow(enemy.Master().AttackMotionId).HitFrame);
    co_await Parallel(target.ActionDamage(), WaitAttack(enemy));
}
}  // namespace
Routine PretendAttack(Enemy& enemy, CharacterBase& target, MainSystem& sys) {
    TurnToEachOther(enemy, target, sys);
    co_await Parallel(PlayPretense(enemy, target), StartMoveOnAttack(enemy, target));
}

}  // namespace pelmora

#include "dungeon/actors/act_enemy_attack.h"

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/main_system.h"
#include "dungeon/core/utils.h"
#include "dungeon/skills/proc.h"
#include "dungeon/skills/proc_attack.h"
#include "dungeon/view/c_action.h"
#include "dungeon/view/effect_anim.h"
#include "dungeon/view/effect_sprite.h"

namespace pelmora {

namespace {

// The rows stand in the order of the types.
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

Routine Lunge(Enemy& enemy, const CharacterBase& target) {
    if (!enemy.Visible() || !FindEnemyBlow(enemy.Master().AttackMotionId).ApproachRate) return {};
    return CAction::MoveWithEase(enemy, 0.1f, CharacterUtils::CalcEnemyAttackDstPosition(enemy, target),
                                 EaseType::OutExpo);
}
Routine WaitAttack(Enemy& enemy) {
    co_await enemy.WaitAnimation();
    enemy.SetPosition(enemy.Loc().ToPosition());
    enemy.PlayWalk();
}

}  // namespace

const EnemyBlow& FindEnemyBlow(EnemyAttackMotionType type) {
    return kBlows[std::size_t(type) % std::size(kBlows)];
}

void TurnToEachOther(Enemy& attacker, CharacterBase& target, MainSystem& sys) {
    attacker.TurnAround(target);
    const auto* player = target.AsPlayer();
    if (player && attacker.IsGhostFamily() && !player->IsVisibleGhost()) return;  // nobody there, it seems
    sys.TurnAroundTargetIfNeeded(target, attacker);
}

ActEnemyAttack::ActEnemyAttack(Enemy& enemy, CharacterBase& target, Loc targetLoc, DirectDamageResult damage)
    : Act(enemy),
      Target(target),
      TargetLoc(targetLoc),
      _blow(FindEnemyBlow(enemy.Master().AttackMotionId)),
      _damage(damage) {
    ShouldSaveInterruptionData = IsKeepEvenIfActorDead = true;
}
Enemy& ActEnemyAttack::Attacker() const {
    return static_cast<Enemy&>(Actor);
}

bool ActEnemyAttack::NeedsApplySideEffect(RandomBase& random) const {
    const auto& skill = Attacker().Skill;
    return _blow.HasSideEffect && IsHit() && skill.IsSideEffect() && !Actor.IsStatus(StatusType::Seal) &&
           skill.Kind().NeedsApplySideEffect(skill, Target, random) &&
           Utils::IsFire(Attacker().Master().SkillInvokeProbability, random);
}

Routine ActEnemyAttack::Run(MainSystem& sys) {
    TurnToEachOther(Attacker(), Target, sys);
    const bool isApplySideEffect = NeedsApplySideEffect(sys.Random());
    if (_blow.HasStance) co_await Actor.PlayOneShot(Motion::Kamae);
    if (_blow.IsBody)
        co_await ProcEnemyBodyAttack::Run(Attacker(), Target, Outcome(isApplySideEffect, {}, sys), sys);
    else
        co_await Parallel(StartAttack(isApplySideEffect, sys), Lunge(Attacker(), Target));

    const int32_t image = Attacker().ImageId();
    if (image == 61 || image == 62) {  // fire and ice spend their charge
        Actor.View().SetAuraVisible(false);
        Actor.RemoveStatus(StatusType::PowerCharged);
    }
    if (IsHit()) co_await Proc::ReflectDirectDamageIf(Actor, Target, {_damage.Damage}, sys);
    if (_blow.HasCaptureStep) co_await sys.OnCaptureEnemyIfExists();
    IsKeepEvenIfActorDead = false;
}
Routine ActEnemyAttack::RunAdditional(MainSystem& sys) {
    const auto& skill = Attacker().Skill;
    if (Actor.IsStatus(StatusType::Seal) || _damage.IsMiss || Target.Hp() < 1 || !skill.Kind().IsAdditional) co_return;
    if (sys.IsFire(Attacker().Master().SkillInvokeProbability)) co_await skill.Apply(Attacker(), Target, sys);
}

Routine ActEnemyAttack::StartAttack(bool isApplySideEffect, MainSystem& sys) {
    sys.Play(SoundEffects::EnemyAttackSwing);
    Actor.Play(_blow.Motion);
    if (_blow.HasSlash) {
        co_await Actor.WaitAnimation(_blow.HitFrame - 3);
        if (Actor.View().IsAnimationRunning())
            sys.PlayAside(EffectSprite::Play(Effect::MaouSlash, Target.ActualPosition(), sys));
    }
    co_await Actor.WaitAnimation(_blow.HitFrame);
    co_await Outcome(isApplySideEffect, WaitAttack(Attacker()), sys);
}

Routine ActEnemyAttack::Outcome(bool isApplySideEffect, Routine wayBack, MainSystem& sys) {
    if (!IsHit()) {
        co_await Parallel(MissAttack(Target, false, sys), std::move(wayBack));
    } else if (!isApplySideEffect) {
        co_await Parallel(HitAttack(Target, sys), std::move(wayBack));
    } else {
        const auto& skill = Attacker().Skill;
        const auto& kind = skill.Kind();
        co_await Parallel(HitAttack(Target, sys), std::move(wayBack),
                          kind.PlaySideEffect ? kind.PlaySideEffect(skill, Target, sys) : Routine());
        if (kind.ApplySideEffect) co_await kind.ApplySideEffect(skill, Target, sys);
    }
}
Routine ActEnemyAttack::HitAttack(CharacterBase& target, MainSystem& sys) {
    const int32_t damage = IsMetalBody(target) ? std::min(1, _damage.Damage) : _damage.Damage;
    sys.Msg().Damage(Actor, target, damage, false);
    sys.PlaySeDamage(target, false);
    co_await Proc::DirectDamage(Attacker(), target, damage, sys);
}
Routine ActEnemyAttack::MissAttack(CharacterBase& target, bool isShoot, MainSystem& sys) {
    sys.Message("MissAttackFormat", Actor.Name());
    if (!target.IsStatusSleepFamily()) target.PlayWalk();
    sys.Play(isShoot ? SoundEffects::EnemyArrowMiss : SoundEffects::EnemyAttackMiss);
    co_await EffectAnim::PopupMiss(target);
}

namespace {
Routine PlayPretense(Enemy& enemy, CharacterBase& target) {
    enemy.Play(Motion::Attack);
    co_await enemy.WaitAnimation(FindEnemyBlow(enemy.Master().AttackMotionId).HitFrame);
    co_await Parallel(target.ActionDamage(target.Dir, target.Dir, false), WaitAttack(enemy));
}
}  // namespace
Routine PretendAttack(Enemy& enemy, CharacterBase& target, MainSystem& sys) {
    TurnToEachOther(enemy, target, sys);
    co_await Parallel(PlayPretense(enemy, target), Lunge(enemy, target));
}

}  // namespace pelmora

#include "dungeon/actors/act_enemy_attack.h"

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/main_system.h"
#include "dungeon/core/utils.h"
#include "dungeon/skills/proc.h"
#include "dungeon/view/c_action.h"
#include "dungeon/view/effect_anim.h"

namespace pelmora {

namespace {
// The rows stand in the order of the types.
constexpr EnemyBlow kBlows[] = {
    {.Type = EnemyAttackMotionType::Goblin_Knight, .HitFrame = 6, .ApproachRate = 50},
    {.Type = EnemyAttackMotionType::Slime_Fairy, .ApproachRate = 80},
    {.Type = EnemyAttackMotionType::Succuba, .HitFrame = 6, .ApproachRate = 25},
    {.Type = EnemyAttackMotionType::DarkElf},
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
    {.Type = EnemyAttackMotionType::Boss, .HitFrame = 6, .HasSideEffect = false},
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
}  // namespace

const EnemyBlow& FindEnemyBlow(EnemyAttackMotionType type) {
    return kBlows[std::size_t(type) % std::size(kBlows)];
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
    return _blow.HasSideEffect && _damage.IsHit() && skill.IsSideEffect() && !Actor.IsStatus(StatusType::Seal) &&
           skill.Kind().NeedsApplySideEffect(skill, Target, random) &&
           Utils::IsFire(Attacker().Master().SkillInvokeProbability, random);
}

Routine ActEnemyAttack::Run(MainSystem& sys) {
    Actor.TurnAround(Target);
    sys.TurnAroundTargetIfNeeded(Target, Actor);
    const bool isApplySideEffect = NeedsApplySideEffect(sys.Random());
    if (_blow.HasStance) co_await Actor.PlayOneShot(Motion::Kamae);
    co_await Parallel(StartAttack(isApplySideEffect, sys), StartMoveOnAttack(sys));
    if (_damage.IsHit()) co_await Proc::ReflectDirectDamageIf(Actor, Target, {_damage.Damage}, sys);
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
    co_await Actor.WaitAnimation(_blow.HitFrame);
    if (!isApplySideEffect) {
        co_await Parallel(_damage.IsMiss ? MissAttack(sys) : HitAttack(sys), WaitAttack());
        co_return;
    }
    const auto& skill = Attacker().Skill;
    co_await Parallel(HitAttack(sys), WaitAttack(), skill.Kind().PlaySideEffect(skill, Target, sys));
    co_await skill.Kind().ApplySideEffect(skill, Target, sys);
}
Routine ActEnemyAttack::WaitAttack() {
    co_await Actor.WaitAnimation();
    Actor.SetPosition(Actor.Loc().ToPosition());
    Actor.PlayWalk();
}
Routine ActEnemyAttack::StartMoveOnAttack(MainSystem&) {
    if (!Actor.Visible() || !_blow.ApproachRate) return {};
    return CAction::MoveWithEase(Actor, 0.1f, CharacterUtils::CalcEnemyAttackDstPosition(Attacker(), Target),
                                 EaseType::OutExpo);
}

Routine ActEnemyAttack::HitAttack(MainSystem& sys) {
    const int32_t damage = IsMetalBody(Target) ? std::min(1, _damage.Damage) : _damage.Damage;
    sys.Msg().Damage(Actor, Target, damage, false);
    sys.PlaySeDamage(Target, false);
    return Proc::DirectDamage(Attacker(), Target, damage, sys);
}
Routine ActEnemyAttack::MissAttack(MainSystem& sys) {
    sys.Message("MissAttackFormat", Actor.Name());
    if (!Target.IsStatusSleepFamily()) Target.PlayWalk();
    sys.Play(SoundEffects::EnemyAttackMiss);
    return EffectAnim::PopupMiss(Target);
}

}  // namespace pelmora

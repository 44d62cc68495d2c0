#include "dungeon/actors/act_enemy_skill.h"

#include "dungeon/actors/act_enemy_attack.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/main_system.h"

namespace pelmora {

ActEnemySkillAttack::ActEnemySkillAttack(Enemy& enemy, CharacterBase& target, std::optional<Loc> targetLoc)
    : Act(enemy), _target(target), _targetLoc(targetLoc) {
    ShouldSaveInterruptionData = IsKeepEvenIfActorDead = true;
}

bool ActEnemySkillAttack::IsInvalid() const {
    auto& enemy = *Actor.AsEnemy();
    const auto isValid = enemy.Skill.Kind().IsValidApply;
    if (auto* player = _target.AsPlayer(); player && isValid && !isValid(enemy.Skill, enemy, *player, player->Loc()))
        return true;
    return _targetLoc && *_targetLoc != _target.Loc();
}

Routine ActEnemySkillAttack::Run(MainSystem& sys) {
    auto& enemy = *Actor.AsEnemy();
    enemy.TurnAround(_target);
    constexpr int32_t kDevil = 18;  // it speaks with its gesture
    if (const auto& message = enemy.Master().SkillInvokeMessage; !message.empty() && enemy.ImageId() != kDevil)
        sys.Msg().Message(Format(message, enemy.Name()));

    if (enemy.Master().SkillMotionId == SkillMotionType::OnlyPlay) {
        const int32_t image = enemy.ImageId();
        if (image == 2 || image == 35) sys.Play(SoundEffects::EnemySuccubusSkill);
        if (image == 3 || image == 31) sys.Play(SoundEffects::EnemyFairySkill);
        co_await enemy.Action(Motion::Skill);
    } else if (enemy.Master().SkillMotionId == SkillMotionType::Attack) {
        const auto skill = enemy.Skill.SkillId();
        if (skill == SkillType::StealGold || skill == SkillType::StealItem) sys.Play(SoundEffects::EnemySteal);
        co_await PretendAttack(enemy, _target, sys);
    }
    co_await enemy.Skill.Apply(enemy, _target, sys);
    IsKeepEvenIfActorDead = false;
}

}  // namespace pelmora

#include "dungeon/actors/acts/act_enemy.h"
#include "dungeon/actors/acts/act_enemy_attack.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/run_texts.h"
#include "dungeon/view/motion.h"
#include "dungeon/view/white_mask.h"
#include "masterdata/skill_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {
bool IsTheft(const SkillBase& skill) {
    return skill.SkillId() == SkillType::StealGold || skill.SkillId() == SkillType::StealItem;
}
}  // namespace

ActEnemySkillAttack::ActEnemySkillAttack(pelmora::Enemy& enemy, CharacterBase& target, std::optional<Loc> targetLoc,
                                         std::optional<SkillBase> skill)
    : ActEnemyBase(enemy), _target(target), _targetLoc(targetLoc), _skill(std::move(skill)) {}

bool ActEnemySkillAttack::IsInvalid() const {
    if (ActEnemyBase::IsInvalid() || _target.Hp() < 1 || !_target.IsOnFloor()) return true;
    if (IsTheft(Skill()) && !Enemy.IsNeighbor(_target.Loc())) return true;
    const auto isValid = Skill().Kind().IsValidApply;
    if (auto* player = _target.AsPlayer(); player && isValid && !isValid(Skill(), Enemy, *player, player->Loc()))
        return true;
    return _targetLoc && *_targetLoc != _target.Loc();
}

Routine ActEnemySkillAttack::Run(MainSystem& sys) {
    const auto& master = Enemy.Master();
    Enemy.TurnAround(_target);
    if (!master.SkillInvokeMessage.empty() && !Enemy.IsDevil())  // the devil's message comes with his gesture
        sys.Msg().Message(Format(master.SkillInvokeMessage, Enemy.Name()));

    if (master.SkillMotionId == SkillMotionType::OnlyPlay) {
        if (Enemy.IsSuccubusSeries()) sys.Play(SoundEffects::EnemySuccubusSkill);
        if (Enemy.IsFairySeries()) sys.Play(SoundEffects::EnemyFairySkill);
        co_await Enemy.Action(Motion::Skill);
    } else if (master.SkillMotionId == SkillMotionType::Attack) {
        if (IsTheft(Enemy.Skill)) sys.Play(SoundEffects::EnemySteal);
        co_await PretendAttack(Enemy, _target, sys);
    }
    co_await Skill().Apply(Enemy, _target, sys);
}

// ── the devils' flash

namespace {

Routine Freeze(Enemy& enemy) {
    co_await Seconds(0.8f);
    enemy.View().PauseAnimation(true);
}
Routine ContinueSkillAnimation(Enemy& enemy) {
    co_await Seconds(0.05f);
    enemy.View().PauseAnimation(false);
    co_await enemy.WaitAnimation();
    enemy.PlayWalk();
}

Routine TakeBlessings(Player& player, MainSystem& sys) {
    bool isAny = false;
    for (const auto type : Status::PositivesInBuffDeactivation()) isAny |= player.RemoveStatus(type);
    return isAny ? sys.MessageWithWait(RunTexts::BuffDeactivation, player.Name()) : Routine();
}

}  // namespace

Routine ActEnemyBuffDeactivation::Flash(pelmora::Enemy& enemy, Vec3 center, MainSystem& sys) {
    auto& player = sys.Player();
    sys.Message(RunTexts::BuffDeactivation_Invoke, enemy.Name());
    WhiteMask mask(center, sys);
    const bool isDevil = enemy.IsDevil();  // the devil holds his gesture during the white flash
    enemy.Play(Motion::Skill, enemy.Toward(player));
    co_await enemy.WaitAnimation(isDevil ? 10 : 8);
    sys.Play(SoundEffects::CrystalInvoke);
    co_await Parallel(mask.Fade(0, 1, 0.7f), isDevil ? Freeze(enemy) : Routine());
    co_await Seconds(0.26f);
    if (!isDevil) enemy.PlayWalk();
    co_await TakeBlessings(player, sys);
    co_await Parallel(mask.Fade(1, 0, 0.8f), isDevil ? ContinueSkillAnimation(enemy) : Routine());
    co_await Seconds(0.45f);
}
Routine ActEnemyBuffDeactivation::Run(MainSystem& sys) {
    return Flash(Enemy, sys.Player().Position(), sys);
}

}  // namespace pelmora

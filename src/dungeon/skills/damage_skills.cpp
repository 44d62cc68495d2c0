#include <cmath>

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/run_texts.h"
#include "dungeon/skills/damage_steps.h"
#include "dungeon/skills/effect_ball.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/motion.h"
#include "masterdata/ability_type.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

// Values of all: the least and the greatest damage.
Routine SimpleDamage(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    return skill.DamageInternal(sender, skill.DrawDamage(sys), sender, sys);
}

Routine FireHit(const SkillBase& skill, CharacterBase& sender, CharacterBase& target, MainSystem& sys) {
    return ProcEffectball::Hit(kFireball, skill, sender, target, {}, sys);
}
Routine FireShot(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    auto* player = sender.AsPlayer();
    auto* target = player ? co_await ProcEffectball::Shoot(kFireball, *player, player->Dir, sys) : nullptr;
    if (target) co_await FireHit(skill, sender, *target, sys);
}
Routine IceHit(const SkillBase& skill, CharacterBase& sender, CharacterBase& target, MainSystem& sys) {
    return ProcEffectball::Hit(kIceball, skill, sender, target, {}, sys);
}

// A boss that has charged its power strikes harder, once.
Routine RestoreAfterIce(Enemy& boss, bool isPowerCharged) {
    co_await boss.RestoreWalkAnimation();
    if (isPowerCharged) boss.SpendCharge();
}
Routine LongRangeIceAttack(const SkillBase& skill, Enemy& sender, CharacterBase& target, MainSystem& sys) {
    if (!target.IsPlayer()) co_return;
    sys.Play(SoundEffects::EnemyAttackSwing);
    sender.Play(Motion::Attack, sender.Toward(target));
    co_await sender.WaitAnimation(8);
    const bool isCharged = sender.IsStatus(StatusType::PowerCharged);
    const float factor = isCharged ? float(sender.GetStrategyRestValue(4, 100)) / 100 : 1;
    const float min = std::max(1.f, factor * float(skill.GetValue(0)));
    const float max = std::max(min, factor * float(skill.GetValue(1)));
    const int32_t damage = Utils::RandomRange(int32_t(min), int32_t(max), sys.Random());
    co_await Parallel(ProcEffectball::Hit(kIceball, skill, sender, target, damage, sys),
                      RestoreAfterIce(sender, isCharged));
}

// ── lightning on everybody in the room. A third value takes the brighter bolt.

Routine Lightning(const SkillBase& skill, CharacterBase& sender, Enemy& enemy, int32_t damage, MainSystem& sys) {
    const auto bolt = skill.GetValue(2) ? Effect::Lightning2 : Effect::Lightning;
    EffectSpriteObject effect(bolt, enemy.ActualPosition(), sys);
    if (!InScreen(enemy, sys)) effect.SetAlpha(0);
    effect.Play("play");
    co_await effect.WaitAnimation();
    effect.Dispose();
    co_await skill.DamageInternal(enemy, damage, sender, sys);
}
Routine DamageInRoom(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    std::vector<Routine> bolts;
    for (auto* enemy : SortedByRow(CollectEnemiesAround(sender)))
        bolts.push_back(Lightning(skill, sender, *enemy, skill.DrawDamage(sys), sys));

    if (!bolts.empty()) {
        sys.Play(SoundEffects::EffectLightning);
        co_await Parallel(std::move(bolts));
        co_await WaitForMessages(sys);
    } else if (sender.IsPlayer() && skill.Owner.IsBreadOwner()) {
        sys.Play(SoundEffects::EffectLightning);
        co_await sys.MessageWithWait(RunTexts::Skill_EmptyUse);
        co_await LogNotWorking(sys);
    }
}

// ── a share of everybody's hit points

// Values: percent of the present hit points.
Routine LosePercentage(const SkillBase& skill, CharacterBase& sender, Enemy& enemy, bool isShowLog, MainSystem& sys) {
    sys.Play(SoundEffects::EffectStatusLower);
    co_await EffectSprite::Play(Effect::Lower, enemy);
    const int32_t percent = skill.GetValue(0);
    const auto damage = int32_t(std::ceil(enemy.Hp() * percent / 100.0));
    sys.PlaySeDamage(enemy, false);
    if (isShowLog) sys.Message(RunTexts::SkillPercentageDamageInFloorFormat, percent);
    co_await skill.DamageInternal(enemy, damage, sender, sys, false);
}
Routine PercentageDamageInFloor(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    const auto enemies = sys.GetEnemies();
    std::vector<Routine> all;
    for (bool isFirst = true; auto* enemy : enemies) {
        if (enemy->Guard(AbilityType::NoEffectPercentageDamage, sys.Random()))
            all.push_back(Proc::EffectPopupResist(*enemy, sys, enemies.size() == 1));
        else
            all.push_back(LosePercentage(skill, sender, *enemy, std::exchange(isFirst, false), sys));
    }
    co_await Parallel(std::move(all));
    co_await Seconds(0.5f);
}

constexpr SkillKind kDamageSkillKinds[] = {
    {.Id = SkillType::SimpleDamage, .Use = SimpleDamage},
    {.Id = SkillType::FrontLineDamage,
     .Use = FireShot,
     .Hit = FireHit,
     .DamageAttributes = SkillDamageAttribute::Fire,
     .HidesWandHitEffect = true},
    {.Id = SkillType::IceRod, .Hit = IceHit, .DamageAttributes = SkillDamageAttribute::Ice, .HidesWandHitEffect = true},
    {.Id = SkillType::LongRangeIceAttack, .Apply = LongRangeIceAttack, .DamageAttributes = SkillDamageAttribute::Ice},
    {.Id = SkillType::DamageInRoom,
     .Use = DamageInRoom,
     .DamageAttributes = SkillDamageAttribute::Thunder | SkillDamageAttribute::MetalBodyDefenseBreak},
    {.Id = SkillType::CrystalPercentageDamageInFloor,
     .Use = PercentageDamageInFloor,
     .DamageAttributes = SkillDamageAttribute::MetalBodyDefenseBreak},
};

}  // namespace

const std::span<const SkillKind> kDamageSkills = kDamageSkillKinds;

}  // namespace pelmora

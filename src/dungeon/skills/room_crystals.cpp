#include "dungeon/actors/character_base.h"
#include "dungeon/core/main_system.h"
#include "dungeon/skills/proc.h"
#include "dungeon/skills/skill_base.h"

namespace pelmora {

namespace {

// Values: 0 for the kinds of this floor, else those of the whole dungeon.
Routine Transform(const SkillBase& skill, CharacterBase& enemy, MainSystem& sys) {
    return Proc::TryTransformEnemy(enemy, {}, skill.GetValue(0) == 0, sys);
}
// Values: the new kind.
Routine TransformToTarget(const SkillBase& skill, CharacterBase& enemy, MainSystem& sys) {
    return Proc::TryTransformEnemy(enemy, skill.GetValue(0), false, sys);
}
Routine Spark(const SkillBase& outer, CharacterBase& sender, MainSystem& sys) {
    const SkillBase skill(SkillType::DamageInRoom, {outer.GetValue(0), outer.GetValue(1), 1}, outer.Owner);
    co_await skill.Use(sender, sys);
}

constexpr SkillKind kAll[] = {
    {.Id = SkillType::CrystalConfusionInRoom, .Use = InRoom<As<SkillType::Confusion>>},
    {.Id = SkillType::CrystalHalfSpeedInRoom, .Use = InRoom<As<SkillType::HalfSpeed>>},
    {.Id = SkillType::CrystalPersistentPoisonInRoom, .Use = InRoom<As<SkillType::PersistentPoison>>},
    {.Id = SkillType::CrystalDeepSleepInRoom, .Use = InRoom<As<SkillType::DeepSleep>>},
    {.Id = SkillType::CrystalShadowbindInRoom, .Use = InRoom<As<SkillType::Shadowbind>>},
    {.Id = SkillType::CrystalEnemyTransformationInRoom, .Use = InRoom<Transform>},
    {.Id = SkillType::CrystalEnemyTransformationToTargetInRoom, .Use = InRoom<TransformToTarget>},
    {.Id = SkillType::CrystalSpark, .Use = Spark},
    {.Id = SkillType::CrystalDirectAttackReflection, .Use = As<SkillType::DirectAttackReflection>},
    {.Id = SkillType::CrystalStealth, .Use = As<SkillType::Stealth>},
};

}  // namespace

const std::span<const SkillKind> kRoomCrystals = kAll;

}  // namespace pelmora

// Crystals for a whole room or floor.
#include "dungeon/actors/character_base.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/core/run/room_changes.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/skills/damage_steps.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/effect_sprite.h"
#include "masterdata/skill_type.h"
#include "storage/sound_effects.h"
#include "texts/terms/skill_crystal.h"

namespace pelmora {

namespace {

// ── everybody in the room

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

// ── the floor itself

Routine WarpStairsRoom(const SkillBase&, CharacterBase&, MainSystem& sys) {
    return WarpStairsRoom(sys);
}

Routine RemoveTrap(FieldTrapRef trap, MainSystem& sys) {
    co_await Seconds(0.5f);
    RemoveFieldTrap(trap, sys);
    UpdateFieldTrapVisible(sys);
}
// Values: percent of the floor's traps.
Routine BreakTrap(const SkillBase& skill, CharacterBase&, MainSystem& sys) {
    const auto traps = sys.FieldTraps;
    const int32_t all = int32_t(traps.size());
    Term outcome = TermDefinition::SkillCrystal::BreakTrap_NoTrap;
    if (all > 0) {
        const int32_t count = std::clamp(int32_t(skill.GetValue(0) * all / 100.0), 1, all);
        std::vector<Routine> breaks;
        for (const auto& trap : Utils::ChooseN(traps, count, sys.Random()))
            breaks.push_back(Parallel(EffectSprite::Play(Effect::Smoke, trap->Loc, sys), RemoveTrap(trap, sys)));
        sys.Play(SoundEffects::EffectBadness);
        co_await Parallel(std::move(breaks));
        outcome = count == all ? TermDefinition::SkillCrystal::BreakTrap_AllTrapsBroken
                               : TermDefinition::SkillCrystal::BreakTrap_SomeTrapsBroken;
    }
    sys.Message(outcome);
    co_await Seconds(1.3f);
}

constexpr SkillKind kRoomCrystalKinds[] = {
    {.Id = SkillType::CrystalConfusionInRoom, .Use = InRoom<As<SkillType::Confusion>>},
    {.Id = SkillType::CrystalHalfSpeedInRoom, .Use = InRoom<As<SkillType::HalfSpeed>>},
    {.Id = SkillType::CrystalPersistentPoisonInRoom, .Use = InRoom<As<SkillType::PersistentPoison>>},
    {.Id = SkillType::CrystalDeepSleepInRoom, .Use = InRoom<As<SkillType::DeepSleep>>},
    {.Id = SkillType::CrystalShadowbindInRoom, .Use = InRoom<As<SkillType::Shadowbind>>},
    {.Id = SkillType::CrystalEnemyTransformationInRoom, .Use = InRoom<Transform>},
    {.Id = SkillType::CrystalEnemyTransformationToTargetInRoom, .Use = InRoom<TransformToTarget>},
    {.Id = SkillType::CrystalSpark, .Use = Spark},
    {.Id = SkillType::CrystalWarpStairsRoom, .Use = WarpStairsRoom},
    {.Id = SkillType::CrystalBreakTrap, .Use = BreakTrap},
};

}  // namespace

const std::span<const SkillKind> kRoomCrystals = kRoomCrystalKinds;

}  // namespace pelmora

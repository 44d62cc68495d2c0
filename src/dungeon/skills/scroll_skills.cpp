#include "dungeon/actors/player.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/run_texts.h"
#include "dungeon/skills/skill_base.h"
#include "masterdata/skill_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

// ── on an item that the player chooses

Routine RemoveCurse(const SkillBase&, CharacterBase&, ItemRef target, MainSystem& sys) {
    const auto name = target->DisplayNameWithColor();
    target->IsCursed = false;
    sys.Msg().RemoveCurse(name);
    sys.Play(SoundEffects::EffectRemoveCurse);
    return {};
}
Routine RepairEquipment(const SkillBase&, CharacterBase&, ItemRef target, MainSystem& sys) {
    if (target->Value() >= 0) return {};
    const auto name = target->DisplayNameWithColor();
    target->Repair();
    sys.Play(SoundEffects::EffectGoodness2);
    sys.Message(RunTexts::SkillRepairEquipmentFormat, name);
    return {};
}

// ── on the floor

Routine RevealFloorEnemyAll(const SkillBase&, CharacterBase&, MainSystem& sys) {
    sys.Play(SoundEffects::EffectGoodness);
    RevealFloorEnemyAll(sys);
    return sys.EffectMessage(RunTexts::SkillRevealFloorEnemyAll);
}
Routine RevealFloorItemAll(const SkillBase&, CharacterBase&, MainSystem& sys) {
    sys.Play(SoundEffects::EffectGoodness);
    RevealFloorItemAll(sys);
    return sys.EffectMessage(RunTexts::SkillRevealFloorItemAll);
}
Routine DisplayMinimap(const SkillBase&, CharacterBase&, MainSystem& sys) {
    sys.Play(SoundEffects::EffectGoodness);
    sys.Floor().MappingModel->VisitAll();
    sys.Message(RunTexts::SkillDisplayMinimap);
    co_await Seconds(0.5f);
}

// The escape begins when the act that used it has ended.
Routine EscapeDungeon(const SkillBase&, CharacterBase& sender, MainSystem& sys) {
    sys.Play(SoundEffects::PlayerDungeonExit);
    return sender.View().EffectExit();
}

// Revives a player who dies with it in the baggage; using it only writes a log line.
Routine Revive(const SkillBase&, CharacterBase&, MainSystem& sys) {
    return LogNotWorking(sys);
}

constexpr SkillKind kScrollSkillKinds[] = {
    {.Id = SkillType::IdentifyItem, .ExecuteType = SkillExecuteType::TargetSelection},  // by an act of its own
    {.Id = SkillType::RemoveCurse, .UseOn = RemoveCurse, .ExecuteType = SkillExecuteType::TargetSelection},
    {.Id = SkillType::RepairEquipment, .UseOn = RepairEquipment, .ExecuteType = SkillExecuteType::TargetSelection},
    {.Id = SkillType::RevealFloorEnemyAll, .Use = RevealFloorEnemyAll},
    {.Id = SkillType::RevealFloorItemAll, .Use = RevealFloorItemAll},
    {.Id = SkillType::DisplayMinimap, .Use = DisplayMinimap},
    {.Id = SkillType::EscapeDungeon, .Use = EscapeDungeon, .IsEscape = true},
    {.Id = SkillType::DeepSleepInRoom, .Use = InRoom<As<SkillType::DeepSleep>>},
    {.Id = SkillType::BlindnessInRoom, .Use = InRoom<As<SkillType::Blind>>},
    {.Id = SkillType::Revive, .Use = Revive, .HitsLikeUse = true},
};

}  // namespace

const std::span<const SkillKind> kScrollSkills = kScrollSkillKinds;

}  // namespace pelmora

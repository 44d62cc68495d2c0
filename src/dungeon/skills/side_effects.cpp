// Side effects of an enemy's blow: decided before it, shown with it, applied after it.
#include "dungeon/actors/player.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/run_texts.h"
#include "dungeon/skills/damage_steps.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/effect_sprite.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

std::optional<SideEffect> DecideCurse(CharacterBase& target, RandomBase& random) {
    return target.IsPlayer() ? Proc::DrawCurse(*target.AsPlayer(), random) : std::nullopt;
}
Routine TellCurse(ItemRef equipment, MainSystem& sys) {
    co_await Seconds(1);
    sys.Message(RunTexts::GotCursedMessageFormat, equipment->DisplayNameWithColor());
    sys.Play(SoundEffects::PlayerEquipmentCursed);
}
Routine PlayCurse(const SideEffect& curse, CharacterBase& target, MainSystem& sys) {
    if (curse.IsGuarded) return {};
    sys.Play(SoundEffects::EffectBadness);
    return Parallel(EffectSprite::Play(Effect::Curse, target), TellCurse(curse.Equipment, sys));
}
Routine ApplyCurse(const SkillBase&, const SideEffect& curse, CharacterBase& target, MainSystem& sys) {
    if (curse.IsGuarded) return sys.MessageWithWait(RunTexts::GuardCurse, target.Name());
    curse.Equipment->IsCursed = true;
    return {};
}

// Values: those of the status.
std::optional<SideEffect> DecidePoison(CharacterBase& target, RandomBase& random) {
    if (target.IsStatus(StatusType::PersistentPoison)) return {};
    return SideEffect{target.DrawStatusAilmentGuardProbability(StatusType::PersistentPoison, random)};
}
Routine PlayPoison(const SideEffect& poison, CharacterBase& target, MainSystem& sys) {
    if (poison.IsGuarded) return {};
    sys.Play(SoundEffects::EffectStatusPoison);
    return EffectSprite::Play(Effect::PersistentPoison, target);
}
Routine ApplyPoison(const SkillBase& skill, const SideEffect& poison, CharacterBase& target, MainSystem& sys) {
    if (poison.IsGuarded) return sys.MessageWithWait(RunTexts::GuardPoison, target.Name());
    sys.Play(SoundEffects::PlayerMagicalAttack);
    target.ApplyStatus(StatusType::PersistentPoison, skill.Values());
    return sys.MessageWithWait(RunTexts::ApplyStatusFormat, target.Name(),
                               sys.Msg().MessageStatus(StatusType::PersistentPoison));
}

constexpr SkillKind kSideEffectKinds[] = {
    {.Id = SkillType::SideEffectCurseEquipment,
     .DecideSideEffect = DecideCurse,
     .PlaySideEffect = PlayCurse,
     .ApplySideEffect = ApplyCurse},
    {.Id = SkillType::SideEffectPoison,
     .DecideSideEffect = DecidePoison,
     .PlaySideEffect = PlayPoison,
     .ApplySideEffect = ApplyPoison},
};

}  // namespace

const std::span<const SkillKind> kSideEffects = kSideEffectKinds;

}  // namespace pelmora

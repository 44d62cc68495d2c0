// What rides on an enemy's blow: decided when it lands, shown with it, applied after it.
#include "dungeon/actors/player.h"
#include "dungeon/core/extensions.h"
#include "dungeon/core/main_system.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/effect_sprite.h"

namespace pelmora {

namespace {

bool DecideCurse(const SkillBase& skill, CharacterBase& target, RandomBase& random) {
    skill.SideEffect = {};
    auto* player = target.AsPlayer();
    const auto candidates = player ? player->CurseEquipmentCandidates() : std::vector<ItemRef>();
    if (candidates.empty()) return false;
    skill.SideEffect.IsGuarded = player->Guard(AbilityType::NoEffectCurse, random);
    if (!skill.SideEffect.IsGuarded) skill.SideEffect.Equipment = ChooseOne(candidates, random);
    return true;
}
Routine TellCurse(ItemRef equipment, MainSystem& sys) {
    co_await Seconds(1);
    sys.Message("GotCursedMessageFormat", equipment->DisplayNameWithColor());
    sys.Play(SoundEffects::PlayerEquipmentCursed);
}
Routine PlayCurse(const SkillBase& skill, CharacterBase& target, MainSystem& sys) {
    if (skill.SideEffect.IsGuarded) return {};
    sys.Play(SoundEffects::EffectBadness);
    return Parallel(EffectSprite::Play(Effect::Curse, target), TellCurse(skill.SideEffect.Equipment, sys));
}
Routine ApplyCurse(const SkillBase& skill, CharacterBase& target, MainSystem& sys) {
    if (skill.SideEffect.IsGuarded) return sys.MessageWithWait("GuardCurse", target.Name());
    skill.SideEffect.Equipment->IsCursed = true;
    return {};
}

// Values: those of the status.
bool DecidePoison(const SkillBase& skill, CharacterBase& target, RandomBase& random) {
    skill.SideEffect = {};
    if (target.IsStatus(StatusType::PersistentPoison)) return false;
    skill.SideEffect.IsGuarded = target.DrawStatusAilmentGuardProbability(StatusType::PersistentPoison, random);
    return true;
}
Routine PlayPoison(const SkillBase& skill, CharacterBase& target, MainSystem& sys) {
    if (skill.SideEffect.IsGuarded) return {};
    sys.Play(SoundEffects::EffectStatusPoison);
    return EffectSprite::Play(Effect::PersistentPoison, target);
}
Routine ApplyPoison(const SkillBase& skill, CharacterBase& target, MainSystem& sys) {
    if (skill.SideEffect.IsGuarded) return sys.MessageWithWait("GuardPoison", target.Name());
    sys.Play(SoundEffects::PlayerMagicalAttack);
    target.ApplyStatus(StatusType::PersistentPoison, skill.Values());
    return sys.MessageWithWait("ApplyStatusFormat", target.Name(),
                               sys.Msg().MessageStatus(StatusType::PersistentPoison));
}

constexpr SkillKind kAll[] = {
    {.Id = SkillType::SideEffectCurseEquipment,
     .NeedsApplySideEffect = DecideCurse,
     .PlaySideEffect = PlayCurse,
     .ApplySideEffect = ApplyCurse},
    {.Id = SkillType::SideEffectPoison,
     .NeedsApplySideEffect = DecidePoison,
     .PlaySideEffect = PlayPoison,
     .ApplySideEffect = ApplyPoison},
};

}  // namespace

const std::span<const SkillKind> kSideEffects = kAll;

}  // namespace pelmora

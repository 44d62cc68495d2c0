#include "dungeon/skills/status_skills.h"

#include "dungeon/actors/player.h"
#include "dungeon/core/main_system.h"
#include "dungeon/skills/proc.h"

namespace pelmora {

Routine RunStatusSkill(const SkillBase& skill, CharacterBase& target, MainSystem& sys) {
    const auto& row = *skill.Kind().Status;
    auto params = skill.Values();
    if (row.Type == StatusType::Blindness) params = {skill.GetValue(target.IsPlayer() ? 0 : 1)};
    if (skill.GetValue(0) < 1) co_return;
    const auto name = sys.Msg().MessageStatus(row.Type);

    if (target.IsStatus(row.Type) && !target.Statuses().CanOverwrite(row.Type, params)) {
        if (!row.IsSilentWhenRefused) co_await sys.MessageWithWait("Skill.AlreadyInStatus", name);
        co_return;
    }
    if (target.DrawStatusAilmentGuardProbability(row.Type, sys.Random())) {
        if (!row.IsSilentWhenRefused) co_await Proc::EffectPopupResist(target, sys, true);
        co_return;
    }
    const bool isShown = !row.IsSkipApplyEffectInOutOfScreen || sys.InScreen(target);
    if (isShown && skill.Owner.Type != SkillOwnerType::Trap) {
        sys.Play(row.ApplyingEffectSe);
        co_await EffectSprite::Play(row.ApplyingEffect, target);
    }
    if (!target.ApplyStatus(row.Type, std::move(params))) co_return;
    if (isShown) sys.Play(row.AppliedSe);
    if (!name.empty()) co_await sys.MessageWithWait("ApplyStatusFormat", target.Name(), name);
    if (row.Type == StatusType::DoubleSpeed && !target.IsPlayer()) {
        if (sys.Player().IsStatus(StatusType::DoubleSpeed))
            target.SetActCount(1);
        else
            target.GrantActCount(1);
    }
    co_await Seconds(row.Pause);
    if (target.IsPlayer()) co_await sys.PostPlayerStatusAdded(row.Type);
}

Routine StatusOnUser(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    return RunStatusSkill(skill, sender, sys);
}
Routine StatusOnTarget(const SkillBase& skill, CharacterBase&, CharacterBase& target, MainSystem& sys) {
    return RunStatusSkill(skill, target, sys);
}
Routine StatusOnTarget(const SkillBase& skill, Enemy&, CharacterBase& target, MainSystem& sys) {
    return RunStatusSkill(skill, target, sys);
}

namespace {

constexpr StatusSkill kDeepSleep = {StatusType::DeepSleep, SoundEffects::EffectSleep, Effect::DeepSleep,
                                    SoundEffects::EffectStatusDeepSleep};
constexpr StatusSkill kDefenseUp = {.Type = StatusType::DefenseUp,
                                    .AppliedSe = SoundEffects::EffectGoodness2,
                                    .ApplyingEffect = Effect::Rise,
                                    .ApplyingEffectSe = SoundEffects::EffectStatusRise,
                                    .Pause = 0.5f};

bool IsNew(const SkillBase& skill, CharacterBase& target) {
    return !target.IsStatus(skill.Kind().Status->Type);
}

constexpr SkillKind kAll[] = {
    {.Id = SkillType::DeepSleep,
     .Use = StatusOnUser,
     .Hit = StatusOnTarget,
     .Apply = StatusOnTarget,
     .Status = &kDeepSleep},
    {.Id = SkillType::DefenseUp,
     .Use = StatusOnUser,
     .Hit = NotWorking,
     .Apply = NotWorking,
     .Status = &kDefenseUp,
     .IsEffective = IsNew},
};

}  // namespace

const std::span<const SkillKind> kStatusSkills = kAll;

}  // namespace pelmora

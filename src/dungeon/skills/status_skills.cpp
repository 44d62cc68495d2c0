#include "dungeon/actors/player.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/run_texts.h"
#include "dungeon/skills/damage_steps.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/effect_sprite.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

enum StatusSkillFlag {
    // The ways in which the skill can be applied; the others write that it does not work.
    kUse = 1,
    kHit = 2,
    kApply = 4,
    kAnyhow = kUse | kHit | kApply,

    kOnce = 8,         // food skips it for a character that has the status already
    kPause = 16,       // half a second afterwards
    kQuietAfar = 32,   // without effect and sound more than four cells from the player
    kEnemyOnly = 64,   // does not work on the player
    kAdditional = 128  // rides on an enemy's blow, and says nothing when it is refused
};

}  // namespace

struct StatusSkill {
    SkillType Id{};
    StatusType Type{};
    SoundEffects AppliedSe{};
    Effect ApplyingEffect{};  // before it, with its sound
    SoundEffects ApplyingEffectSe{};
    int Flags = 0;
};

namespace {

using enum SoundEffects;

constexpr StatusSkill kRows[] = {
    // clang-format off
    {SkillType::DeepSleep, StatusType::DeepSleep, EffectSleep, Effect::DeepSleep, EffectStatusDeepSleep, kAnyhow},
    {SkillType::Confusion, StatusType::Confusion, EffectBadness, Effect::Confusion, EffectStatusConfusion, kAnyhow},
    {SkillType::Eyewash, StatusType::Eyewash, EffectEyeWash, Effect::None, None, kUse | kOnce},
    {SkillType::OffenseUp, StatusType::OffenseUp, EffectGoodness2, Effect::Rise, EffectStatusRise, kUse | kOnce | kPause},
    {SkillType::DefenseUp, StatusType::DefenseUp, EffectGoodness2, Effect::Rise, EffectStatusRise, kUse | kOnce | kPause},
    {SkillType::DoubleSpeed, StatusType::DoubleSpeed, EffectGoodness2, Effect::Rise, EffectStatusRise, kAnyhow | kOnce},
    {SkillType::Blind, StatusType::Blindness, EffectBadness2, Effect::Blindness, EffectStatusBlindness, kUse | kHit},
    {SkillType::HalfSpeed, StatusType::HalfSpeed, EffectBadness, Effect::Lower, EffectStatusLower, kAnyhow},
    {SkillType::Invincible, StatusType::Invincible, EffectGoodness2, Effect::Invincible, EffectStatusInvincible, kUse | kOnce},
    {SkillType::PersistentPoison, StatusType::PersistentPoison, PlayerMagicalAttack, Effect::PersistentPoison, EffectStatusPoison, kAnyhow},
    {SkillType::Stealth, StatusType::Stealth, EffectGoodness2, Effect::None, None, kUse},
    {SkillType::PromiseCrystalDrop, StatusType::PromiseCrystalDrop, EffectGoodness2, Effect::Rise, EffectStatusRise, kAnyhow | kEnemyOnly},
    {SkillType::Shadowbind, StatusType::Shadowbind, EffectBadness2, Effect::Lower, EffectStatusLower, kAnyhow},
    {SkillType::DirectAttackReflection, StatusType::DirectAttackReflection, EffectGoodness2, Effect::Invincible, EffectStatusInvincible, kUse},
    {SkillType::Awakening, StatusType::Awakening, EffectGoodness2, Effect::Rise, EffectStatusRise, kUse | kQuietAfar},
    {SkillType::TimeBomb, StatusType::TimeBomb, EffectGoodness2, Effect::TimeBomb, EffectStatusDeepSleep, kUse | kHit},
    {SkillType::Adversity, StatusType::Adversity, EffectGoodness2, Effect::Adversity, EffectStatusRise, kAnyhow},
    {SkillType::EnemyCaptureSuccessRateUp, StatusType::EnemyCaptureSuccessRateUp, EffectGoodness2, Effect::Rise, EffectStatusRise, kHit},
    {SkillType::EnemyCaptureSuccessPromise, StatusType::EnemyCaptureSuccessPromise, EffectGoodness2, Effect::Rise, EffectStatusRise, kHit},
    {SkillType::Seal, StatusType::Seal, EffectBadness, Effect::Seal, EffectStatusSeal, kAnyhow},
    {SkillType::AdditionalPersistentPoison, StatusType::PersistentPoison, PlayerMagicalAttack, Effect::PersistentPoison, EffectStatusPoison, kAnyhow | kAdditional},
    // clang-format on
};

// Whether the target has it now.
RoutineOf<bool> PutStatus(const SkillBase& skill, CharacterBase& target, bool isQuiet, MainSystem& sys) {
    const auto& row = *skill.Kind().Status;
    if (skill.GetValue(0) < 1) co_return false;
    auto params = skill.Values();
    if (row.Type == StatusType::Blindness) params = {skill.GetValue(target.IsPlayer() ? 0 : 1)};
    const auto name = sys.Msg().MessageStatus(row.Type);

    if (target.IsStatus(row.Type) && !target.Statuses().CanOverwrite(row.Type, params)) {
        if (!isQuiet)
            co_await (name.empty() ? LogNotWorking(sys) : sys.MessageWithWait(RunTexts::Skill_AlreadyInStatus, name));
        co_return false;
    }
    if (target.DrawStatusAilmentGuardProbability(row.Type, sys.Random())) {
        if (!isQuiet) co_await Proc::EffectPopupResist(target, sys);
        co_return false;
    }
    const bool isShown = !(row.Flags & kQuietAfar) || Utils::InScreen(target, sys);
    if (isShown && skill.Owner.Type != SkillOwnerType::Trap) {
        sys.Play(row.ApplyingEffectSe);
        co_await EffectSprite::Play(row.ApplyingEffect, target);
    }
    if (!target.ApplyStatus(row.Type, std::move(params))) co_return false;
    if (isShown) sys.Play(row.AppliedSe);
    if (!name.empty()) co_await sys.MessageWithWait(RunTexts::ApplyStatusFormat, target.Name(), name);
    if (row.Type == StatusType::DoubleSpeed && !target.IsPlayer()) {
        if (sys.Player().IsStatus(StatusType::DoubleSpeed))
            target.SetActCount(1);
        else
            target.GrantActCount(1);
    }
    co_return true;
}

Routine Run(const SkillBase& skill, CharacterBase& target, StatusSkillFlag way, MainSystem& sys) {
    const auto& row = *skill.Kind().Status;
    if (!(row.Flags & way) || (row.Flags & kEnemyOnly && target.IsPlayer())) co_return co_await LogNotWorking(sys);
    const bool isPut = co_await PutStatus(skill, target, way == kApply && row.Flags & kAdditional, sys);
    if (row.Flags & kPause) co_await Seconds(0.5f);
    if (isPut && target.IsPlayer()) co_await PostPlayerStatusAdded(row.Type, sys);
}

constexpr auto kStatusSkillKinds = [] {
    std::array<SkillKind, std::size(kRows)> all;
    for (std::size_t i = 0; i < all.size(); i++) {
        all[i].Id = kRows[i].Id;
        all[i].Status = &kRows[i];
        all[i].IsAdditional = kRows[i].Flags & kAdditional;
        all[i].Use = [](const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
            return Run(skill, sender, kUse, sys);
        };
        all[i].Hit = [](const SkillBase& skill, CharacterBase&, CharacterBase& target, MainSystem& sys) {
            return Run(skill, target, kHit, sys);
        };
        all[i].Apply = [](const SkillBase& skill, Enemy&, CharacterBase& target, MainSystem& sys) {
            return Run(skill, target, kApply, sys);
        };
        all[i].IsEffective = [](const SkillBase& skill, CharacterBase& target) {
            const auto& row = *skill.Kind().Status;
            return !(row.Flags & kOnce) || !target.IsStatus(row.Type);
        };
    }
    return all;
}();

}  // namespace

const std::span<const SkillKind> kStatusSkills = kStatusSkillKinds;

}  // namespace pelmora

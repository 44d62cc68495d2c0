#pragma once
#include "dungeon/actors/status.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/effect_sprite.h"

namespace pelmora {

// How a status gets onto somebody.
struct StatusSkill {
    StatusType Type{};
    SoundEffects AppliedSe{};
    Effect ApplyingEffect{};  // before it, with its sound
    SoundEffects ApplyingEffectSe{};
    bool IsSkipApplyEffectInOutOfScreen = false;
    bool IsSilentWhenRefused = false;
    float Pause = 0;
};

// Puts the status of the skill's row on a character: its guard may refuse it. The player is told about a new one.
Routine RunStatusSkill(const SkillBase& skill, CharacterBase& target, MainSystem& sys);
// For the rows.
Routine StatusOnUser(const SkillBase& skill, CharacterBase& sender, MainSystem& sys);
Routine StatusOnTarget(const SkillBase& skill, CharacterBase& sender, CharacterBase& target, MainSystem& sys);
Routine StatusOnTarget(const SkillBase& skill, Enemy& sender, CharacterBase& target, MainSystem& sys);

}  // namespace pelmora

// Numbers, words and bars above a character.
#pragma once
#include "dungeon/core/loc.h"
#include "dungeon/fwd.h"
#include "tasks/routine.h"

namespace pelmora::EffectAnim {

Routine PopupDamageValue(CharacterBase& target, int32_t value, bool isCritical);
Routine PopupDamageValue(CharacterBase& target, int32_t value, Vec3 offset, float depth);
Routine PopupCureValue(CharacterBase& target, int32_t value);
Routine PopupMiss(CharacterBase& target, Vec3 offset = {}, float depth = 0);
Routine PopupResist(CharacterBase& target);
Routine BossHpProgress(Enemy& boss);  // until a second after its end: boss_hp_progress.cpp
Routine JumpInCaptureEvent(CharacterBase& target);

}  // namespace pelmora::EffectAnim

// Balls of fire and ice that the player throws.
#pragma once
#include "dungeon/fwd.h"
#include "dungeon/view/effect_sprite.h"
#include "storage/sound_effects.h"
#include "tasks/routine.h"

namespace pelmora {

struct Flight;

struct EffectBall {
    const Flight& Picture;
    SoundEffects ThrowSound, HitSound;
    Effect Impact;
    int HitFrame;  // of the impact
};
extern const EffectBall kFireball, kIceball;

namespace ProcEffectball {
// Throws it where the player looks, and tells whom it meets.
RoutineOf<Enemy*> Shoot(const EffectBall& ball, Player& player, MainSystem& sys);
// The same through everybody, up to the wall. The caller deals with them.
Routine ShootThroughAnimation(const EffectBall& ball, Player& player, MainSystem& sys);
// The impact; the damage begins at its height.
Routine Hit(const EffectBall& ball, CharacterBase& target, Routine damage, MainSystem& sys);
}  // namespace ProcEffectball

}  // namespace pelmora

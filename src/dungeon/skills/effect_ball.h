// Balls of fire and ice. The player throws them; enemies share their flight and their impact.
#pragma once
#include <optional>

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
// From the thrower's hand to the target's middle.
Line GetEndPositions(Vec3 src, Vec3 dst, Dir dir);
// Throws the ball and returns the enemy that it hits.
RoutineOf<Enemy*> Shoot(const EffectBall& ball, Player& player, Dir dir, MainSystem& sys);
// Throws the ball through all enemies, up to the wall. The caller damages them.
Routine ShootThroughAnimation(const EffectBall& ball, Player& player, MainSystem& sys);
// The impact, and at its height the damage: the given one, or one that the skill draws then.
Routine Hit(const EffectBall& ball, const SkillBase& skill, CharacterBase& sender, CharacterBase& target,
            std::optional<int32_t> damage, MainSystem& sys);
}  // namespace ProcEffectball

}  // namespace pelmora

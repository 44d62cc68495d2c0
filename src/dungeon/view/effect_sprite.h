#pragma once
#include <algorithm>

#include "dungeon/fwd.h"
#include "dungeon/view/kinetra_object.h"

namespace pelmora {

// Every effect of the dungeon; kEffects in effect_sprite.cpp names its drawing.
enum class Effect : uint8_t {
    // clang-format off
    None, Smoke, SmokeSleep, SmokeMold, SmokeRust, Heal, HitMagic, HitPotion, Explosion, MaouSlash, MaoubeamCharge,
    MaoubeamBeam, Lightning, Lightning2, ModeChangeToIce, ModeChangeToFire, Exit, Curse, Blindness, Rise, Lower, Confusion,
    Seal, DeepSleep, TimeBomb, Adversity, Invincible, Capture, PersistentPoison, Fire, Ice, Iceball, GravityBall, Remover,
    Replacement, Exchange, MonsterCrystal, ShootingMagic, FireBreath,
    HardSlash, HardSlash2, HardSlash3, HardSlash4, HardSlash5, WideSlash, WideSlash2, WideSlash3
    // clang-format on
};

// An effect whose caller steers it; gone when this is.
class EffectSpriteObject final : public KinetraObject {
public:
    EffectSpriteObject(Effect effect, Vec3 position, MainSystem& sys, float depth = 0);
    using KinetraObject::Play;
    void Play(Dir dir);  // of those that point somewhere
    void SetScale(float factor);
};

namespace EffectSprite {
constexpr Effect GetCrystalHardSlash(int32_t type) {
    return Effect(int(Effect::HardSlash) + std::clamp(type, 1, 5) - 1);
}
constexpr Effect GetCrystalWideSlash(int32_t type) {
    return Effect(int(Effect::WideSlash) + std::clamp(type, 1, 3) - 1);
}
// Where an effect on somebody belongs: the middle of a large body, or where the figure is just now.
Vec3 GetEffectPosition(const CharacterBase& character);
// Plays it to its end.
Routine Play(Effect effect, CharacterBase& on);
Routine Play(Effect effect, Vec3 position, MainSystem& sys, float depth = 0);
Routine Play(Effect effect, Loc loc, MainSystem& sys);
Routine Blast(Loc center, MainSystem& sys);  // the cell and those around it that are no walls
}  // namespace EffectSprite

}  // namespace pelmora

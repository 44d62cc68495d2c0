#include "dungeon/view/effect_sprite.h"

#include "base/enum_members.h"
#include "dungeon/actors/character_base.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/view/bundle_path.h"

namespace pelmora {

namespace {

constexpr std::string_view kEffects[] = {"",
                                         "smoke",
                                         "smoke_sleep",
                                         "smoke_mold",
                                         "smoke_rust",
                                         "heal",
                                         "hit_magic",
                                         "hit_potion",
                                         "explosion",
                                         "maouslash",
                                         "maoubeam_charge",
                                         "maoubeam_beam",
                                         "lightning",
                                         "lightning2",
                                         "modechange_to_ice",
                                         "modechange_to_fire",
                                         "exit",
                                         "curse",
                                         "blindness",
                                         "rise",
                                         "lower",
                                         "confusion",
                                         "seal",
                                         "sleep",
                                         "destruct",
                                         "updown",
                                         "invincible",
                                         "capture",
                                         "poison",
                                         "fire",
                                         "ice",
                                         "iceball",
                                         "gravityball",
                                         "remover",
                                         "replacement",
                                         "exchange",
                                         "monstercrystal",
                                         "shootingmagic",
                                         "firebreath",
                                         "hardslash",
                                         "hardslash2",
                                         "hardslash3",
                                         "hardslash4",
                                         "hardslash5",
                                         "wideslash",
                                         "wideslash2",
                                         "wideslash3"};
static_assert(std::size(kEffects) == CountMembers<Effect>());

}  // namespace

EffectSpriteObject::EffectSpriteObject(Effect effect, Vec3 position, MainSystem& sys, float depth)
    : KinetraObject(BundlePath::GetEffect(kEffects[int(effect)]), *sys.Global.KinetraView,
                    Vec3(Vec2(position), depth)) {}
void EffectSpriteObject::Play(Dir dir) {
    if (auto* root = Root()) root->Face(engine::Direction(dir));
    Play("play");
}
void EffectSpriteObject::SetScale(float factor) {
    if (auto* object = GameObject()) object->SetLocalScale(object->LocalScale() * factor);
}

Vec3 EffectSprite::GetEffectPosition(const CharacterBase& character) {
    constexpr float half = Config::ActualMapChipSize / 2;
    return character.IsQuad() ? character.Position() + Vec3(half, -half) : character.ActualPosition();
}

Routine EffectSprite::Play(Effect effect, Vec3 position, MainSystem& sys, float depth) {
    if (effect == Effect::None) co_return;
    EffectSpriteObject object(effect, position, sys, depth);
    object.Play("play", 1, effect == Effect::PersistentPoison ? 1.6f : 1);  // it bubbles faster than it is drawn
    co_await object.WaitAnimation();
}
Routine EffectSprite::Play(Effect effect, CharacterBase& on) {
    return Play(effect, GetEffectPosition(on), on.Sys);
}
Routine EffectSprite::Play(Effect effect, Loc loc, MainSystem& sys) {
    return Play(effect, loc.ToPosition(), sys);
}
Routine EffectSprite::Blast(Loc center, MainSystem& sys) {
    std::vector<Routine> all;
    for (const Loc loc : center.Neighbors())
        if (!sys.Floor().IsWallCell(loc)) all.push_back(Play(Effect::Explosion, loc, sys));
    all.push_back(Play(Effect::Explosion, center, sys));
    return Parallel(std::move(all));
}

}  // namespace pelmora

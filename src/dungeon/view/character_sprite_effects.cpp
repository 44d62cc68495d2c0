#include "dungeon/view/character_sprite.h"

namespace pelmora {

Routine CharacterSprite::Morph() {
    return {};
}
Routine CharacterSprite::DevilAppear() {
    return {};
}
Routine CharacterSprite::FadeAlpha(float, float, float) {
    return {};
}
Routine CharacterSprite::Fade(float, engine::Color, float, float) {
    return {};
}
Routine CharacterSprite::FadeWhite(float, float, float) {
    return {};
}
Routine CharacterSprite::EffectExit() {
    return {};
}
Routine CharacterSprite::EffectRevive() {
    return {};
}
Routine CharacterSprite::EnemyCrystal(int32_t, Dir, Vec3, bool) {
    return {};
}
void CharacterSprite::ReleaseColorBlendOverwrite() {}

}  // namespace pelmora

#include "dungeon/view/effect_anim.h"

namespace pelmora::EffectAnim {

Routine PopupDamageValue(CharacterBase&, int32_t, bool) {
    return {};
}
Routine PopupDamageValue(CharacterBase&, int32_t, Vec3, float) {
    return {};
}
Routine PopupCureValue(CharacterBase&, int32_t) {
    return {};
}
Routine PopupMiss(CharacterBase&, Vec3, float) {
    return {};
}
Routine PopupResist(CharacterBase&) {
    return {};
}
Routine JumpInCaptureEvent(CharacterBase&) {
    return {};
}

}  // namespace pelmora::EffectAnim

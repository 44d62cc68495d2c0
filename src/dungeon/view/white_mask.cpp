#include "dungeon/view/white_mask.h"

#include "dungeon/core/main_system.h"
#include "dungeon/view/c_action.h"
#include "engine/graphic.h"

namespace pelmora {

WhiteMask::WhiteMask(Vec3 position, MainSystem& sys) : _object(sys.Global.KinetraView->AddChild("White")) {
    _object->SetLocalPosition(Vec3(Vec2(position)));
    auto& white = _object->AddComponent<engine::Darkness>();
    constexpr float w = 2 * Config::ViewWidth, h = 2 * Config::ViewHeight;
    white.Area = {-w / 2, -h / 2, w, h};
    white.Tint = {1, 1, 1, 0};
    white.SortingLayer = "Front Base";
}
WhiteMask::~WhiteMask() {
    if (_object) _object->Destroy();
}
Routine WhiteMask::Fade(float from, float to, float duration) {
    return CAction::EaseFade(*_object, EaseType::OutSine, from, to, duration);
}

}  // namespace pelmora

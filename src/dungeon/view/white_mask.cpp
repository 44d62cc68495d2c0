#include "dungeon/view/white_mask.h"

#include "dungeon/core/run/main_system.h"
#include "dungeon/view/movements.h"
#include "engine/graphic.h"

namespace pelmora {

WhiteMask::WhiteMask(Vec3 position, MainSystem& sys, engine::Color color, const char* sortingLayer)
    : _object(sys.Global.KinetraView->AddChild("Mask")) {
    _object->SetLocalPosition(Vec3(Vec2(position)));
    auto& mask = _object->AddComponent<engine::Darkness>();
    constexpr float w = 2 * Config::ViewWidth, h = 2 * Config::ViewHeight;
    mask.Area = {-w / 2, -h / 2, w, h};
    mask.Tint = color;
    mask.SortingLayer = sortingLayer;
}
WhiteMask::WhiteMask(Vec3 position, MainSystem& sys) : WhiteMask(position, sys, {1, 1, 1, 0}, "Front Base") {
    _screen = sys.Screen;
}
WhiteMask::~WhiteMask() {
    if (_object) _object->Destroy();
    ShowScreen(1);
}
Routine WhiteMask::Fade(float from, float to, float duration, EaseType ease) {
    return CAction::Ease(ease, duration, from, to, [this](float alpha) {
        if (_object) _object->GetComponent<engine::Darkness>()->Tint.a = alpha;
        ShowScreen(1 - alpha);
    });
}
void WhiteMask::ShowScreen(float alpha) const {
    if (_screen) _screen->GetComponent<engine::CanvasGroup>()->Alpha = alpha;
}

}  // namespace pelmora

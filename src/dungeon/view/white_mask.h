#pragma once
#include "dungeon/core/config.h"
#include "dungeon/fwd.h"
#include "dungeon/view/ease_curves.h"
#include "tasks/routine.h"

namespace pelmora {

// A white overlay around a place; removed with this object. What lies over the floor, such as the map and the keys,
// vanishes in it.
class WhiteMask {
public:
    WhiteMask(Vec3 position, MainSystem& sys);
    WhiteMask(const WhiteMask&) = delete;
    ~WhiteMask();
    // Nothing of it shows before.
    Routine Fade(float from, float to, float duration, EaseType ease = EaseType::OutSine);

protected:
    WhiteMask(Vec3 position, MainSystem& sys, engine::Color color, const char* sortingLayer);

private:
    void ShowScreen(float alpha) const;
    engine::Handle<engine::SceneObject> _object, _screen;
};

// A black overlay on the floor, behind the figures or in front of them.
class BlackMask final : public WhiteMask {
public:
    BlackMask(Vec3 position, MainSystem& sys, float alpha = 0, const char* sortingLayer = "Spotlight")
        : WhiteMask(position, sys, {0, 0, 0, alpha}, sortingLayer) {}
};

}  // namespace pelmora

#pragma once
#include "dungeon/core/config.h"
#include "dungeon/fwd.h"
#include "dungeon/view/ease_curves.h"
#include "tasks/routine.h"

namespace pelmora {

// A white overlay around a place; removed with this object.
class WhiteMask {
public:
    WhiteMask(Vec3 position, MainSystem& sys) : WhiteMask(position, sys, {1, 1, 1, 0}, "Front Base") {}
    WhiteMask(const WhiteMask&) = delete;
    ~WhiteMask();
    Routine Fade(float from, float to, float duration,
                 EaseType ease = EaseType::OutSine);  // nothing of it shows before

protected:
    WhiteMask(Vec3 position, MainSystem& sys, engine::Color color, const char* sortingLayer);

private:
    engine::Handle<engine::SceneObject> _object;
};

// A black overlay on the floor, behind the figures or in front of them.
class BlackMask final : public WhiteMask {
public:
    BlackMask(Vec3 position, MainSystem& sys, float alpha = 0, const char* sortingLayer = "Spotlight")
        : WhiteMask(position, sys, {0, 0, 0, alpha}, sortingLayer) {}
};

}  // namespace pelmora

#pragma once
#include "dungeon/core/config.h"
#include "dungeon/fwd.h"
#include "tasks/routine.h"

namespace pelmora {

// White over everything that is seen around a place; gone with this.
class WhiteMask {
public:
    WhiteMask(Vec3 position, MainSystem& sys);  // nothing of it shows yet
    WhiteMask(const WhiteMask&) = delete;
    ~WhiteMask();
    Routine Fade(float from, float to, float duration);

private:
    engine::Handle<engine::SceneObject> _object;
};

}  // namespace pelmora

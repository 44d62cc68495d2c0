#pragma once
#include "dungeon/fwd.h"
#include "dungeon/view/kinetra_object.h"

namespace pelmora {

class TrapSprite final : public KinetraObject {
public:
    TrapSprite(std::string_view imageName, Vec3 position, MainSystem& sys);
    void PlayOn() { Play("on", 0); }
    void PlayOff() { Play("off"); }
};

}  // namespace pelmora

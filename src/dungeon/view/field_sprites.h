// Animated objects of a floor: traps, stairs and treasure boxes.
#pragma once
#include "dungeon/fwd.h"
#include "dungeon/view/kinetra_object.h"

namespace pelmora {

// A new trap is hidden.
class TrapSprite final : public KinetraObject {
public:
    TrapSprite(std::string_view imageName, Vec3 position, MainSystem& sys);
    void PlayOn() { Play("on", 0); }
    void PlayOff() { Play("off"); }
};

// The dungeon's exit, above the stairs of the last floor.
class StairsSprite final : public KinetraObject {
public:
    StairsSprite(Vec3 position, engine::SceneObject& parent);
};

class TreasureBoxSprite final : public KinetraObject {
public:
    TreasureBoxSprite(int32_t imageId, Vec3 position, engine::SceneObject& parent);
    void OneShotOpen() { Play("open"); }
    void OneShotClose() { Play("close"); }
};

}  // namespace pelmora

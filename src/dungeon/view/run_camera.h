#pragma once
#include "dungeon/core/loc.h"
#include "dungeon/fwd.h"

namespace pelmora {

// Follows the player, and leans towards what must be seen from there: the bosses, or a puzzle's monsters and stairs.
// Scenes and quakes move the camera themselves; until they have brought it back, it does not lean.
class RunCamera {
public:
    Vec2 PlaceFor(const Player& player) const;  // while it follows
    void Follow(const Player& player) const;    // at once
    void Straighten() { _lean = {}; }
    void Lean(const Player& player, float part = .1f);  // of what is left of the way: a little further with each tick

private:
    Vec2 _lean;
};

}  // namespace pelmora

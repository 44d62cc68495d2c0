#pragma once
#include <deque>
#include <optional>

#include "base/path_finder.h"
#include "dungeon/core/loc.h"
#include "dungeon/fwd.h"

namespace pelmora {

struct AIDashResult {
    pelmora::Dir Dir;
    bool IsArrival;  // the dash ends with this step
};

// Steers the automatic dash in a room: to something new, an exit or the stairs ahead, around traps and enemies.
class AIDashNavigator {
public:
    explicit AIDashNavigator(const MainSystem& sys) : _sys(sys) {}
    bool IsNavigating() const { return !_path.empty(); }
    void Clear();
    // The next step. The input direction comes with the dash's first one; none: the dash has lost its way.
    std::optional<AIDashResult> Navigate(std::optional<Dir> input = {});

private:
    std::deque<Loc> GetPath(const Room& room, Loc from) const;
    std::deque<Loc> GetStraightPath(Loc from) const;

    const MainSystem& _sys;
    AStarPathFinder _pathFinder{100, true};
    std::deque<Loc> _path;
    Dir _inputDir = Dir::N;
};

}  // namespace pelmora

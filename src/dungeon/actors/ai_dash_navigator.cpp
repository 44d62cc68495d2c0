#include "dungeon/actors/ai_dash_navigator.h"

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/main_system.h"

namespace pelmora {

namespace {
// A target far to the east and a little to the north lies in the east.
Dir GetLongSideDirection(Loc from, Loc to) {
    Loc way = to - from;
    if (std::abs(way.Row) > std::abs(way.Col)) way.Col = 0;
    if (std::abs(way.Row) < std::abs(way.Col)) way.Row = 0;
    return Loc::Zero.Toward(way);
}
int StepsBetween(Dir a, Dir b) {
    const int steps = int(Clockwise(b, -int(a)));
    return std::min(steps, 8 - steps);
}
}  // namespace

void AIDashNavigator::Clear() {
    _path.clear();
    _inputDir = Dir::N;
}

std::optional<AIDashResult> AIDashNavigator::Navigate(std::optional<Dir> input) {
    if (input) _inputDir = *input;
    const Loc from = _sys.Player().Loc();
    if (_path.empty()) {
        if (const auto* room = _sys.Floor().FindRoom(from)) _path = GetPath(*room, from);
        if (_path.empty()) _path = GetStraightPath(from);
    }
    if (_path.empty() || !_path.front().IsNeighbor(from)) {  // nothing ahead, or the player was carried off
        Clear();
        return {};
    }
    const Dir dir = from.Toward(_path.front());
    _path.pop_front();
    if (_path.empty()) Clear();
    return AIDashResult{dir, !IsNavigating()};
}

std::deque<Loc> AIDashNavigator::GetPath(const Room& room, Loc from) const {
    const auto& floor = _sys.Floor();
    std::vector<Loc> targets;
    for (const auto& item : _sys.FieldItems)
        if (item->Visible && !item->IsChecked && room.IsInside(item->Loc)) targets.push_back(item->Loc);
    targets.insert(targets.end(), room.InnerEntrances.begin(), room.InnerEntrances.end());
    if (floor.IsStairsVisible() && floor.IsStairsRoom(room)) targets.push_back(floor.StairsLoc());

    const Loc front = from.Forward(_inputDir);
    const bool isBlocked = !IsDiagonal(_inputDir) && (floor.IsWallCell(front) || floor.IsWaterCell(front));
    std::erase_if(targets, [&](Loc target) {
        const bool isExact = IsDiagonal(_inputDir) || isBlocked;
        const Dir dir = isExact ? from.Toward(target) : GetLongSideDirection(from, target);
        return target == from || StepsBetween(_inputDir, dir) > (isBlocked ? 2 : 1);
    });
    if (targets.empty()) return {};

    std::vector<Loc> obstacles;
    for (const auto& trap : _sys.FieldTraps)
        if (trap->Sprite.Visible() && room.IsInside(trap->Loc)) obstacles.push_back(trap->Loc);
    for (const auto* enemy : _sys.GetEnemies())
        if (enemy->Visible() && room.IsInside(enemy->Loc()))
            ForEachLoc(*enemy, [&](Loc loc) { obstacles.push_back(loc); });

    PathFinderMap map(floor, std::move(obstacles));
    const Loc goal = from.NearestLoc(targets);
    std::deque<Loc> path;
    for (const Position step : _pathFinder.GetReversalPath(from.ToGraphPosition(), goal.ToGraphPosition(), map))
        path.push_front(Loc::FromGraphPosition(step));
    if (!path.empty()) path.pop_front();  // where the player stands
    return path;
}

std::deque<Loc> AIDashNavigator::GetStraightPath(Loc from) const {
    std::deque<Loc> path;
    for (; _sys.Floor().CanAdvance(from, _inputDir, false); path.push_back(from)) from = from.Forward(_inputDir);
    return path;
}

}  // namespace pelmora

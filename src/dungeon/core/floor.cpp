#include "dungeon/core/floor.h"

namespace pelmora {

bool Floor::CanAdvance(Loc from, Loc to, bool canMoveWater) const {
    if (!from.IsNeighbor(to)) return false;
    if (!IsRoomCellOrPassageCell(to) && !(canMoveWater && IsWaterCell(to))) return false;
    return !from.IsDiagonal(to) || (!IsWallCell({from.Row, to.Col}) && !IsWallCell({to.Row, from.Col}));
}
bool Floor::CanAdvanceQuad(Loc from, Dir front, bool canMoveWater) const {
    const auto* room = FindRoom(from);
    return room && std::ranges::all_of(from.Forward(front).Quad(), [&](Loc loc) {
               return room->IsInside(loc) && (IsRoomCell(loc) || (canMoveWater && IsWaterCell(loc)));
           });
}

bool Floor::InSight(Loc src, Dir srcDir, Loc dst, int32_t range) const {
    if (src.IsNeighbor(dst) || IsSameRoom(src, dst)) return true;
    if (IsPassageCell(src)) {
        const Loc way = dst - src, step = Delta(srcDir);
        return src.ChebyshevDistance(dst) <= range && step.Row * way.Row + step.Col * way.Col >= 0;
    }
    return IsRoomCell(src) && InRoom(src) && FindRoom(src)->IsOuterEntrance(dst);
}
bool Floor::IsSameRoomInRange(Loc player, Loc enemy, bool isQuad, int32_t range) const {
    if (!IsSameRoom(player, enemy)) return false;
    if (!isQuad) return player.ChebyshevDistance(enemy) <= range;
    return std::ranges::any_of(enemy.Quad(), [&](Loc loc) { return player.ChebyshevDistance(loc) <= range; });
}

Room* Floor::GetEnemyHouseRoom() {
    const auto found = std::ranges::find_if(Rooms(), [](const Room& room) { return room.IsEnemyHouse; });
    return found == Rooms().end() ? nullptr : &*found;
}
bool Floor::IsEnteredEnemyHouse() {
    return std::ranges::any_of(Rooms(), [](const Room& room) { return room.IsEnemyHouse && room.IsEntered; });
}
std::vector<Loc> Floor::CollectRoomCellLocs() const {
    std::vector<Loc> all;
    for (const Room& room : Rooms())
        for (const Loc loc : room.RoomCellLocs) all.push_back(loc);
    return all;
}

AStarPathFinder::MoveTargetType PathFinderMap::CanMove(Position from, Position to) {
    using enum AStarPathFinder::MoveTargetType;
    const Loc target = Loc::FromGraphPosition(to);
    if (!_floor.CanAdvance(Loc::FromGraphPosition(from), target, false))
        return _floor.IsRoomCellOrPassageCell(target) ? CanNotMoveFromThisPosition : CanNotMove;
    return std::ranges::find(_obstacles, target) == _obstacles.end() ? CanMove : CanNotMove;
}

}  // namespace pelmora

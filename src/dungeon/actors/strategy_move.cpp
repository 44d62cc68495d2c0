#include "dungeon/actors/acts/act_enemy_arrow.h"
#include "dungeon/actors/player.h"
#include "dungeon/actors/strategy.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/main_system.h"
#include "masterdata/status_type.h"

namespace pelmora {

// Towards the player if visible; else to where the player was last seen; else wandering.
bool Strategy::Logic_MoveDefault(Plan p) {
    if (p.enemy.IsStatus(StatusType::Shadowbind)) return Stay(p);
    const auto& floor = _sys->Floor();
    auto& follow = p.enemy.FollowLoc;
    if (IsPlayerSeen(p)) {
        const auto* room = floor.FindRoom(p.loc);
        if (room && room->IsOuterEntrance(_playerNextLoc))
            follow = _playerNextLoc;
        else
            follow.reset();
        return TryApproach(p, _playerNextLoc);
    }
    if (floor.IsPassageCell(p.loc)) {
        follow.reset();
        return Logic_MovePassage(p);
    }
    if (follow) return TryApproach(p, *follow);
    return floor.IsRoomCell(p.loc) && Logic_MoveRoom(p);
}
bool Strategy::Logic_MovePassage(Plan p) {
    if (_sys->Floor().GetNumberOfPassages(p.loc) > 2) {
        std::array ways = {p.enemy.Dir, Left(p.enemy.Dir), Right(p.enemy.Dir)};
        Shuffle(ways, _sys->Random());
        if (TryMoveDirs(p, ways)) return true;
    }
    return TryAdvance(p);
}
bool Strategy::Logic_MoveRoom(Plan p) {
    auto exits = _sys->Floor().FindRoom(p.loc)->OuterEntrances;
    if (exits.size() > 1)  // not back to where it has come from
        std::erase_if(exits, [&](Loc exit) { return exit.ManhattanDistance(p.loc) == 1; });
    if (exits.empty()) return Stay(p);
    const Loc exit = ChooseOne(exits, _sys->Random());
    p.enemy.FollowLoc = exit;
    return TryApproach(p, exit);
}
bool Strategy::Logic_MoveRandom(Plan p) {
    if (p.enemy.IsStatus(StatusType::Shadowbind)) return Stay(p);
    return TryMoveDirs(p, Dirs::RandomDirs(_sys->Random()));
}
bool Strategy::Logic_MoveQuad(Plan p) {
    return _sys->Floor().IsSameRoom(p.loc, _playerNextLoc) && TryMoveDirs(p, Forwards5(p.enemy.Toward(_playerNextLoc)));
}

bool Strategy::Logic_Runaway(Plan p) {
    if (p.enemy.IsStatus(StatusType::Shadowbind)) return Stay(p);
    const auto& floor = _sys->Floor();
    if (!IsPlayerSeen(p)) return Logic_MoveDefault(p);
    if (!floor.IsPassageCell(p.loc)) return Logic_RunawayInRoom(p);
    for (const Loc cell : p.loc.Forwards8(Opposite(p.loc.Toward(_playerNextLoc))))
        if (!floor.CanAdvance(cell, _playerNextLoc, false) && TryMoveTo(p, cell)) return true;
    return false;
}
bool Strategy::Logic_RunawayInRoom(Plan p) {
    const auto& floor = _sys->Floor();
    const auto* room = floor.FindRoom(p.loc);
    std::vector<Loc> exits;
    std::array<Loc, 4> corners{};
    if (room) exits = room->OuterEntrances, corners = room->Corners();
    const auto isNearer = [](Loc to) {
        return [to](Loc a, Loc b) { return a.SquareDistance(to) < b.SquareDistance(to); };
    };

    // Out, but not past the player and not into a corner.
    std::ranges::stable_sort(exits, isNearer(p.loc));
    const int32_t distance = p.loc.SquareDistance(_playerNextLoc);
    for (const Loc exit : exits) {
        auto cells = p.loc.Forwards3(p.loc.Toward(exit));
        std::ranges::stable_sort(cells, isNearer(exit));
        for (const Loc cell : cells) {
            if (floor.IsRoomCell(cell) && cell.IsNeighbor(_playerNextLoc)) continue;
            if (cell.SquareDistance(_playerNextLoc) < distance && cell.ChebyshevDistance(_playerNextLoc) < 3) continue;
            if (std::ranges::find(corners, cell) != corners.end()) continue;
            if (TryMoveTo(p, cell)) return true;
        }
    }
    // Away, at least around a wall's corner.
    for (const Loc cell : p.loc.Forwards8(Opposite(p.loc.Toward(_playerNextLoc)))) {
        const bool isApart = !cell.IsNeighbor(_playerNextLoc) || floor.IsWallCell({cell.Row, _playerNextLoc.Col}) ||
                             floor.IsWallCell({_playerNextLoc.Row, cell.Col});
        if (isApart && TryMoveTo(p, cell)) return true;
    }
    const bool isMoving = exits.empty() ? TryMoveToAny(p, p.loc.Neighbors()) : TryApproach(p, exits.front());
    return isMoving || Stay(p);
}
bool Strategy::Logic_NaiveRunaway(Plan p) {
    if (p.enemy.IsStatus(StatusType::Shadowbind)) return Stay(p);
    if (!IsPlayerSeen(p)) return Logic_MoveDefault(p);
    if (!_sys->Floor().IsPassageCell(p.loc)) return Logic_RunawayInRoom(p);
    if (p.loc.IsNeighborCross(_playerNextLoc))
        return TryMoveToAny(p, p.loc.Forwards8(Opposite(p.loc.Toward(_playerNextLoc))));
    return TryMoveToAny(p, p.loc.Forwards5AndBackward(p.enemy.Dir));
}

bool Strategy::Logic_Confusion(Plan p) {
    const Dir dir = Dirs::RandomDir(_sys->Random());
    const bool isBound = p.enemy.IsStatus(StatusType::Shadowbind);
    if (!isBound && TryMoveDir(p, dir)) return true;
    if (TryDirectAttack(p, dir)) return true;  // whoever it is
    if (isBound) return Stay(p, dir);
    _acts.push_back(std::make_unique<ActEnemyConfusionSwing>(p.enemy, dir));
    return true;
}
bool Strategy::Logic_BlindnessForward(Plan p, Dir front) {
    return TryDirectAttack(p, front) || TryMoveDir(p, front);
}
bool Strategy::Logic_Blindness(Plan p) {
    if (Logic_BlindnessForward(p, Heading(p))) return true;
    if (!p.enemy.IsStatus(StatusType::Shadowbind))
        for (const Dir dir : Dirs::RandomDirs(_sys->Random()))
            if (dir != p.enemy.Dir && Logic_BlindnessForward(p, dir)) return true;
    return Stay(p);
}

bool Strategy::Logic_ShootArrowAttack(Plan p) {
    return !IsStealth() && IsOnStraightLine(p, p.enemy.Master().StrategyValue1) &&
           TryAttack(p, _sys->Player(), _playerNextLoc);
}

}  // namespace pelmora

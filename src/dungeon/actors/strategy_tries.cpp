#include <limits>

#include "dungeon/actors/acts/act_walk.h"
#include "dungeon/actors/player.h"
#include "dungeon/actors/strategy.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/geometry.h"
#include "dungeon/core/run/main_system.h"
#include "masterdata/status_type.h"

namespace pelmora {

bool Strategy::Stay(Plan p, std::optional<Dir> dir) {
    _acts.push_back(std::make_unique<ActEnemyStay>(p.enemy, dir));
    return true;
}

bool Strategy::TryMoveTo(Plan p, Loc to) {
    const auto& floor = _sys->Floor();
    if (p.enemy.IsStatus(StatusType::Shadowbind) || !floor.CanAdvance(p.loc, to, p.enemy.CanMoveWater()) ||
        _cmap.IsOccupied(to))
        return false;
    const auto* room = floor.IsPassageCell(p.loc) ? floor.FindRoom(to) : nullptr;
    if (room && room->IsEnemyHouse && !room->IsEntered)
        return false;  // nobody walks into an enemy house before the player has
    _acts.push_back(std::make_unique<ActEnemyMove>(p.enemy, std::initializer_list<Loc>{to}, _playerNextLoc));
    _cmap.Move(p.loc, to, p.enemy);
    return true;
}
bool Strategy::TryMoveQuadDir(Plan p, Dir front) {
    const Loc to = p.loc.Forward(front);
    if (p.enemy.IsStatus(StatusType::Shadowbind) ||
        !_sys->Floor().CanAdvanceQuad(p.loc, front, p.enemy.CanMoveWater()) || !_cmap.CanOccupyQuad(to, p.enemy))
        return false;
    _acts.push_back(std::make_unique<ActEnemyMove>(p.enemy, std::initializer_list<Loc>{to}, _playerNextLoc));
    _cmap.Move(p.loc, to, p.enemy);
    return true;
}

std::array<Loc, 5> Strategy::Approach(Loc from, Loc to) {
    auto cells = from.Forwards5(from.Toward(to));
    // By insertion: five cells, mostly in order already, and equal ones must keep theirs.
    for (std::size_t i = 1; i < cells.size(); i++)
        for (auto k = i; k > 0 && cells[k].SquareDistance(to) < cells[k - 1].SquareDistance(to); k--)
            std::swap(cells[k], cells[k - 1]);
    return cells;
}
bool Strategy::TryAdvance(Plan p) {
    const Dir front = Heading(p);
    return TryMoveDirs(p, Forwards5(front)) || TryMoveDir(p, Opposite(front));
}

bool Strategy::IsNeighborEnemyTo(Plan p, Loc to) const {
    if (!p.enemy.IsQuad()) return p.loc.IsNeighbor(to);
    return std::ranges::any_of(p.loc.Quad(), [&](Loc own) { return own.IsNeighbor(to); });
}

// A large body strikes whoever touches its front; another large one only if that stands on a cell right before it.
std::optional<Loc> Strategy::FindDirectAttackTarget(Plan p, Dir front) const {
    const auto& floor = _sys->Floor();
    if (!p.enemy.IsQuad()) {
        const Loc target = p.loc.Forward(front);
        return floor.CanDirectAttack(p.loc, front) && _cmap.IsOccupied(target) ? std::optional(target) : std::nullopt;
    }
    const auto before = p.loc.FrontQuad(front);
    std::vector<Loc> cells(before.begin(), before.end());
    if (IsDiagonal(front)) {
        const Loc corner = cells[0].Backward(front);
        cells.push_back(corner.Forward(Clockwise(front, 1)));
        cells.push_back(corner.Forward(Clockwise(front, -1)));
    }
    for (const Loc cell : cells) {
        if (!floor.CanDirectAttack(cell, Opposite(front)) || !_cmap.IsOccupied(cell)) continue;
        const auto* who = _cmap.GetCharacter(cell);
        const auto isThere = [&](Loc loc) { return _cmap.IsOccupied(loc) && _cmap.GetCharacter(loc) == who; };
        if (!who->IsQuad() || std::ranges::any_of(before, isThere)) return cell;
    }
    return {};
}
bool Strategy::TryAttack(Plan p, CharacterBase& target, Loc targetLoc) {
    _acts.push_back(p.enemy.CreateActAttack(target, targetLoc, _sys->Random()));
    return true;
}
bool Strategy::TryDirectAttack(Plan p, Dir front) {
    if (!p.enemy.DirectAttackEnabled()) return false;
    const auto target = FindDirectAttackTarget(p, front);
    return target && TryAttack(p, *_cmap.GetCharacter(*target), *target);
}
bool Strategy::TryDirectBossAttack(Plan p) {
    if (!IsNeighborEnemyTo(p, _playerNextLoc)) return false;
    const Dir front = p.enemy.Toward(_playerNextLoc);
    return _sys->Floor().CanDirectAttack(_playerNextLoc, Opposite(front)) &&
           TryAttack(p, _sys->Player(), _playerNextLoc);
}

Strategy::HitResult Strategy::FindHitTarget(Loc src, Dir dir) const {
    for (int32_t distance = 1;; distance++) {
        src = src.Forward(dir);
        const bool isPlayer = src == _playerNextLoc;
        if (isPlayer || _sys->Floor().IsWallCell(src) || _cmap.IsOccupied(src)) return {isPlayer, distance};
    }
}
bool Strategy::IsOnStraightLine(Plan p, int32_t range) const {
    if (IsNeighborEnemyTo(p, _playerNextLoc)) return true;
    const auto& floor = _sys->Floor();
    const auto* room = floor.FindRoom(p.loc);
    if (!room || room != floor.FindRoomIncludingOuterEntrance(_playerNextLoc)) return false;
    const auto isHit = [&](HitResult hit) { return hit.IsPlayer && hit.Distance <= range; };
    if (!p.enemy.IsQuad()) return isHit(FindHitTarget(p.loc, p.loc.Toward(_playerNextLoc)));
    // Of two shots side by side the shorter one counts; of equals, one that meets the player.
    const auto front = CalcFrontQuad(p.loc, _playerNextLoc);
    HitResult best{false, std::numeric_limits<int32_t>::max()};
    for (const Loc own : front.Cells) {
        const auto hit = FindHitTarget(own, front.Dir);
        if (hit.Distance < best.Distance || (hit.Distance == best.Distance && hit.IsPlayer)) best = hit;
    }
    return isHit(best);
}
bool Strategy::IsStraightLineInRoom(Plan p) const {
    const auto& floor = _sys->Floor();
    if (!p.enemy.IsQuad() || !floor.IsSameRoom(p.loc, _playerNextLoc)) return false;
    auto [cells, dir] = CalcFrontQuad(p.loc, _playerNextLoc);
    if (std::ranges::none_of(cells, [&](Loc own) { return own.IsLine(_playerNextLoc); })) return false;
    for (;;) {
        for (int i = 0; i < cells.count; i++) cells.cells[std::size_t(i)] = cells.cells[std::size_t(i)].Forward(dir);
        if (std::ranges::any_of(cells, [&](Loc own) { return floor.IsWallCell(own); })) return false;
        if (std::ranges::find(cells, _playerNextLoc) != cells.end()) return true;
    }
}

}  // namespace pelmora

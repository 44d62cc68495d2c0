#include "dungeon/actors/act_walk.h"
#include "dungeon/actors/strategy.h"

namespace pelmora {

void Strategy::Stay(Plan p, std::optional<Dir> dir) {
    _acts.push_back(std::make_unique<ActEnemyStay>(p.enemy, dir));
}

bool Strategy::TryMoveTo(Plan p, Loc to) {
    const auto& floor = _sys->Floor();
    if (p.enemy.IsStatus(StatusType::Shadowbind) || _cmap.IsOccupied(to)) return false;
    if (!floor.CanAdvance(p.loc, to, p.enemy.CanMoveWater())) return false;
    const auto* room = floor.IsPassageCell(p.loc) ? floor.FindRoom(to) : nullptr;
    if (room && room->IsEnemyHouse && !room->IsEntered) return false;  // nobody spoils the surprise
    _acts.push_back(std::make_unique<ActEnemyMove>(p.enemy, std::initializer_list<Loc>{to}, _playerNextLoc));
    _cmap.Move(p.loc, to, p.enemy);
    return true;
}
bool Strategy::TryApproach(Plan p, Loc dest) {
    auto cells = p.loc.Forwards5(p.loc.Toward(dest));
    std::ranges::stable_sort(cells, {}, [&](Loc cell) { return cell.SquareDistance(dest); });
    return std::ranges::any_of(cells, [&](Loc cell) { return TryMoveTo(p, cell); });
}
bool Strategy::TryMoveQuadDir(Plan, Dir) {
    return false;
}

bool Strategy::TryDirectAttack(Plan p, Dir front) {
    const Loc target = p.loc.Forward(front);
    if (!p.enemy.DirectAttackEnabled() || !_cmap.IsOccupied(target) || !_sys->Floor().CanDirectAttack(p.loc, front))
        return false;
    _acts.push_back(p.enemy.CreateActAttack(*_cmap.GetCharacter(target), target, _sys->Random()));
    return true;
}

}  // namespace pelmora

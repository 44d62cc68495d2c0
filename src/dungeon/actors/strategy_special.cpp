#include "dungeon/actors/act_walk.h"
#include "dungeon/actors/player.h"
#include "dungeon/actors/strategy.h"
#include "dungeon/core/field_objects.h"

namespace pelmora {

// In a room it smells every bread, in a passage only what lies beside it.
bool Strategy::Logic_BreadPursuer(Plan p) {
    const auto& floor = _sys->Floor();
    const bool isInPassage = floor.IsPassageCell(p.loc);
    FieldItemRef bread;
    for (const auto& item : _sys->FieldItems) {
        const Loc at = item->Loc;
        if (!item->Item->IsType(ItemCategoryType::Food) || at == _playerNextLoc) continue;
        if (isInPassage && at.ChebyshevDistance(p.loc) <= 1) {
            bread = item;
            break;
        }
        if (!isInPassage && floor.IsSameRoomIncludingOuterEntrance(p.loc, at) &&
            (!bread || at.SquareDistance(p.loc) <= Loc(bread->Loc).SquareDistance(p.loc)))
            bread = item;
    }
    if (!bread) return false;
    Loc next = bread->Loc;
    if (next == p.loc) {
        _acts.push_back(std::make_unique<ActEnemyTakeBread>(p.enemy, bread));
        return true;
    }
    if (!isInPassage) {
        PathFinderMap map(floor);
        const auto path = _pathFinder.GetReversalPath(p.loc.ToGraphPosition(), next.ToGraphPosition(), map);
        if (path.size() < 2) return false;
        next = Loc::FromGraphPosition(path[path.size() - 2]);
    }
    return TryMoveToAny(p, p.loc.Forwards5(p.loc.Toward(next)));
}
// Large bosses fight from where they stand and come nearer within their room.
bool Strategy::Logic_Boss(Plan p) {
    if (IsStealth()) return Stay(p);
    return TryDirectBossAttack(p) || Logic_MoveQuad(p) || Stay(p);
}
bool Strategy::Logic_Blocker(Plan p) {
    if (p.enemy.IsBlindness() || p.enemy.IsStatus(StatusType::Confusion)) return Stay(p);
    return (!IsStealth() && Logic_SkillAttack(p)) || Stay(p, p.loc.Toward(_playerNextLoc));
}

}  // namespace pelmora

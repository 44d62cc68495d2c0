#include <deque>
#include <limits>
#include <unordered_set>

#include "dungeon/actors/acts/act_enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/actors/strategy.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/main_system.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"

namespace pelmora {

// In a room it pursues any bread there, in a passage only adjacent bread.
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
    using enum StrategyType;
    if (IsStealth()) return Stay(p);
    const bool isChanger = p.enemy.StrategyType == AttributeChanger;
    if (isChanger && Logic_BossAttributeChanger(p)) return true;
    if (TryDirectBossAttack(p)) return true;
    if (isChanger || p.enemy.StrategyType == DivisionByPhysicalDamageCrown)
        if (const auto dir = Logic_CrownSlime_Search(p)) return TryMoveDirs(p, Forwards5(*dir)) || Stay(p);
    return Logic_MoveQuad(p) || Stay(p);
}

// The first step to where it can strike from nearest; at most ten steps, and never far from the player.
std::optional<Dir> Strategy::Logic_CrownSlime_Search(Plan p) const {
    struct Cell {
        int32_t Step;
        pelmora::Dir Dir;  // of the first step on the way to it
        pelmora::Loc Loc;
    };
    constexpr int32_t kReach = 5, kSteps = 10;
    const auto& floor = _sys->Floor();
    if (p.loc.ChebyshevDistance(_playerNextLoc) > kReach || !floor.IsSameRoom(p.loc, _playerNextLoc)) return {};
    std::optional<Dir> best;
    int32_t bestDistance = std::numeric_limits<int32_t>::max();
    std::unordered_set<Loc> visited;
    for (std::deque<Cell> queue{{0, Dir::N, p.loc}}; !queue.empty(); queue.pop_front()) {
        const Cell cell = queue.front();
        if (!visited.insert(cell.Loc).second) continue;
        const Loc own = _playerNextLoc.NearestLoc(cell.Loc.Quad());
        const int32_t distance = own.SquareDistance(_playerNextLoc);
        if (distance < bestDistance && cell.Step > 0 && floor.CanAdvance(_playerNextLoc, own, false)) {
            best = cell.Dir;
            bestDistance = distance;
        }
        if (cell.Step == kSteps || cell.Loc.ChebyshevDistance(_playerNextLoc) > kReach) continue;
        for (const Dir dir : Forwards8(own.Toward(_playerNextLoc))) {
            const Loc next = cell.Loc.Forward(dir);
            if (floor.CanAdvanceQuad(cell.Loc, dir, p.enemy.CanMoveWater()) && _cmap.CanOccupyQuad(next, p.enemy))
                queue.push_back({cell.Step + 1, cell.Step == 0 ? dir : cell.Dir, next});
        }
    }
    return best;
}

// Transforms when its countdown has ended and the player is near; the ice form also shoots.
bool Strategy::Logic_BossAttributeChanger(Plan p) {
    if (p.enemy.IsStatus(StatusType::Seal)) return false;
    const Loc own = _playerNextLoc.NearestLoc(p.loc.Quad());
    const auto* countdown = p.enemy.Statuses().TryGetStatusOne(StatusType::EnemyAttributeChangeCountdown);
    if (countdown && countdown->RemainingTurns() < 1 && own.ManhattanDistance(_playerNextLoc) < 3) {
        _acts.push_back(std::make_unique<ActEnemyPassiveAttributeChange>(p.enemy, false));
        return true;
    }
    if (!p.enemy.IsIceChanger() || own.ChebyshevDistance(_playerNextLoc) > p.enemy.GetStrategyRestValue(0) ||
        !_sys->IsFire(p.enemy.GetStrategyRestValue(1)))
        return false;
    return UseSkill(
        p, _sys->Player(), _playerNextLoc,
        SkillBase(SkillType::LongRangeIceAttack,
                  {p.enemy.GetStrategyRestValue(2, 1), p.enemy.GetStrategyRestValue(3, 1)}, p.enemy.Skill.Owner));
}

// A blocker never walks. Confused, it attacks anybody in its reach.
bool Strategy::Logic_Blocker(Plan p) {
    if (p.enemy.IsBlindness()) return Stay(p);
    if (!p.enemy.IsStatus(StatusType::Confusion))
        return (!IsStealth() && Logic_SkillAttack(p)) || Stay(p, p.loc.Toward(_playerNextLoc));
    if (!p.enemy.CanInvokeSkill()) return Stay(p);
    std::vector<CharacterBase*> candidates;
    if (ShouldInvokeSkillAttack(p)) candidates.push_back(&_sys->Player());
    for (auto* other : _sys->GetEnemies()) {
        if (other == &p.enemy || other->IsBoss() || other->IsQuad()) continue;
        const Loc player = std::exchange(_playerNextLoc, other->Loc());
        if (ShouldInvokeSkillAttack(p)) candidates.push_back(other);
        _playerNextLoc = player;
    }
    return candidates.empty() ? Stay(p) : UseSkill(p, *ChooseOne(candidates, _sys->Random()));
}

}  // namespace pelmora

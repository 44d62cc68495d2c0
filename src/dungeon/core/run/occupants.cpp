#include "dungeon/core/run/occupants.h"

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/locatable_object_finder.h"
#include "dungeon/core/run/main_system.h"

namespace pelmora {

Enemy* FindEnemy(Loc loc, const MainSystem& sys) {
    const auto found = std::ranges::find_if(sys.GetEnemies(), [&](const Enemy* enemy) { return enemy->IsOccupy(loc); });
    return found == sys.GetEnemies().end() ? nullptr : *found;
}
LocatableObjectFinder<Enemy> CreateEnemyFinder(const MainSystem& sys) {
    return {sys.GetEnemies(), sys.Floor()};
}
int32_t CountEnemies(const std::function<bool(const Enemy&)>& test, const MainSystem& sys) {
    return int32_t(std::ranges::count_if(sys.GetEnemies(), [&](const Enemy* enemy) { return test(*enemy); }));
}

namespace {
template <class Ref>
Ref FindAt(const std::vector<Ref>& things, Loc loc) {
    const auto found = std::ranges::find_if(things, [&](const Ref& thing) { return Loc(thing->Loc) == loc; });
    return found == things.end() ? nullptr : *found;
}
}  // namespace

bool RemoveFieldItem(const FieldItemRef& item, MainSystem& sys) {
    return std::erase(sys.FieldItems, item) > 0;
}
void RemoveFieldTrap(const FieldTrapRef& trap, MainSystem& sys) {
    trap->Sprite.Dispose();
    std::erase(sys.FieldTraps, trap);
}
FieldItemRef FindFieldItem(Loc loc, const MainSystem& sys) {
    return FindAt(sys.FieldItems, loc);
}
FieldTrapRef FindFieldTrap(Loc loc, const MainSystem& sys) {
    return FindAt(sys.FieldTraps, loc);
}
FieldTipsRef FindFieldTips(Loc loc, const MainSystem& sys) {
    return FindAt(sys.FieldTips, loc);
}
FieldItemRef FindFieldItemById(int32_t itemId, const MainSystem& sys) {
    const auto found =
        std::ranges::find_if(sys.FieldItems, [&](const auto& thing) { return thing->Item->Id == itemId; });
    return found == sys.FieldItems.end() ? nullptr : *found;
}

namespace {
FindFrontResult FindFront(Loc loc, Dir front, int32_t range, bool isPlayerFound, const MainSystem& sys) {
    using enum FindFrontResultType;
    for (; range > 0; range--) {
        const Loc next = loc.Forward(front);
        if (sys.Floor().IsWallCell(next)) return {Wall, next, loc};
        CharacterBase* found = FindEnemy(next, sys);
        if (isPlayerFound && sys.Player().Loc() == next) found = &sys.Player();
        if (found) return {Character, next, loc, found};
        loc = next;
    }
    return {Nothing, loc, loc.Backward(front)};
}
EnemyList CollectFrontEnemyThrough(Loc loc, Dir front, bool isStoppedByWall, const MainSystem& sys) {
    const auto enemies = CreateEnemyFinder(sys);
    EnemyList found;
    for (; sys.Floor().InFloor(loc) && !(isStoppedByWall && sys.Floor().IsWallCell(loc)); loc = loc.Forward(front))
        if (auto* enemy = enemies.Find(loc); enemy && (found.empty() || found.back() != enemy)) found.push_back(enemy);
    return found;
}
}  // namespace

FindFrontResult FindFrontEnemy(Loc src, Dir front, int32_t range, const MainSystem& sys) {
    return FindFront(src, front, range, false, sys);
}
FindFrontResult FindFrontCharacter(Loc src, Dir front, int32_t range, const MainSystem& sys) {
    return FindFront(src, front, range, true, sys);
}
Loc FindFrontWall(Loc src, Dir front, const MainSystem& sys) {
    while (!sys.Floor().IsWallCell(src)) src = src.Forward(front);
    return src;
}

EnemyList CollectFrontEnemyThroughToWall(Loc src, Dir front, const MainSystem& sys) {
    return CollectFrontEnemyThrough(src, front, true, sys);
}
EnemyList CollectFrontEnemyThroughToEdge(Loc src, Dir front, const MainSystem& sys) {
    return CollectFrontEnemyThrough(src, front, false, sys);
}

namespace {
template <class Test>
EnemyList Filter(const EnemyList& enemies, Test test) {
    EnemyList found;
    std::ranges::copy_if(enemies, std::back_inserter(found), test);
    return found;
}
}  // namespace

EnemyList CollectNeighborEnemies(Loc loc, const MainSystem& sys) {
    return Filter(sys.GetEnemies(), [&](const Enemy* enemy) { return enemy->IsNeighbor(loc); });
}
EnemyList CollectEnemyInRoom(const Room& room, const MainSystem& sys, bool isIncludingOuterEntrance) {
    return Filter(sys.GetEnemies(), [&](const Enemy* enemy) {
        return isIncludingOuterEntrance ? room.IsInsideIncludingOutside(enemy->Loc()) : room.IsInside(enemy->Loc());
    });
}

// ── whether there is a place

bool CanPlaceCharacter(Loc loc, bool disallowWater, const MainSystem& sys) {
    return !sys.Floor().IsWallCell(loc) && loc != sys.Player().Loc() &&
           !(disallowWater && sys.Floor().IsWaterCell(loc)) && !FindEnemy(loc, sys);
}
std::optional<Loc> ChooseFreeNeighbor(Loc loc, const MainSystem& sys) {
    auto cells = loc.Neighbors();
    Shuffle(cells, sys.Random());
    const auto free = std::ranges::find_if(cells, [&](Loc cell) { return CanPlaceCharacter(cell, true, sys); });
    return free == cells.end() ? std::nullopt : std::optional(*free);
}
bool CanPlaceItem(Loc loc, const MainSystem& sys) {
    return sys.Floor().IsRoomCellOrPassageCell(loc) && loc != sys.Floor().StairsLoc() && !FindFieldItem(loc, sys) &&
           !FindFieldTrap(loc, sys);
}

}  // namespace pelmora

// Who and what is where on the floor, and what a line meets there.
#pragma once
#include <functional>
#include <optional>

#include "dungeon/core/damage_cause.h"
#include "dungeon/core/loc.h"
#include "dungeon/fwd.h"

namespace pelmora {

Enemy* FindEnemy(Loc loc, const MainSystem& sys);
LocatableObjectFinder<Enemy> CreateEnemyFinder(const MainSystem& sys);  // for many cells at once
int32_t CountEnemies(const std::function<bool(const Enemy&)>& test, const MainSystem& sys);
EnemyList CollectNeighborEnemies(Loc loc, const MainSystem& sys);
EnemyList CollectEnemyInRoom(const Room& room, const MainSystem& sys, bool isIncludingOuterEntrance = false);

FieldItemRef FindFieldItem(Loc loc, const MainSystem& sys);
FieldItemRef FindFieldItemById(int32_t itemId, const MainSystem& sys);
FieldTrapRef FindFieldTrap(Loc loc, const MainSystem& sys);
FieldTipsRef FindFieldTips(Loc loc, const MainSystem& sys);
bool RemoveFieldItem(const FieldItemRef& item, MainSystem& sys);  // whether it was there
void RemoveFieldTrap(const FieldTrapRef& trap, MainSystem& sys);

FindFrontResult FindFrontEnemy(Loc src, Dir front, int32_t range, const MainSystem& sys);
FindFrontResult FindFrontCharacter(Loc src, Dir front, int32_t range, const MainSystem& sys);  // the player, too
Loc FindFrontWall(Loc src, Dir front, const MainSystem& sys);
EnemyList CollectFrontEnemyThroughToWall(Loc src, Dir front, const MainSystem& sys);
EnemyList CollectFrontEnemyThroughToEdge(Loc src, Dir front, const MainSystem& sys);

bool CanPlaceCharacter(Loc loc, bool disallowWater, const MainSystem& sys);
bool CanPlaceItem(Loc loc, const MainSystem& sys);
std::optional<Loc> ChooseFreeNeighbor(Loc loc, const MainSystem& sys);  // for somebody who cannot swim

}  // namespace pelmora

// Enemies that appear, divide, become somebody else, or react to a blow.
#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "dungeon/core/loc.h"
#include "dungeon/fwd.h"
#include "tasks/routine.h"

namespace pelmora {

struct EnemyMaster;
struct GuardianEvent;

std::vector<int32_t> PickUpSummonEnemyIds(int32_t count, bool isFromEverywhere, MainSystem& sys);  // else of this floor
std::optional<int32_t> PickUpEnemyTransformationId(const std::function<bool(const EnemyMaster&)>& exclude,
                                                   bool onlyFloorPopup, MainSystem& sys);

int32_t GetPlaceableEnemyRemainCount(const MainSystem& sys);
Enemy* PlaceEnemy(int32_t enemyMasterId, Loc loc, Dir dir, bool isActImmediately, MainSystem& sys);
// Of this floor: its guardian is the next enemy to appear.
const GuardianEvent* FindLastGuardianEvent(const MainSystem& sys);
bool IsSuppressPopupEnemy(const MainSystem& sys);
bool PopupEnemyIfNeeded(MainSystem& sys);  // at intervals, out of the player's sight

Routine DivideEnemy(Enemy& enemy, int32_t cloneMasterId, Loc loc, bool isActImmediately, MainSystem& sys);
Routine AttributeChangerTransformation(Enemy& enemy, bool isActImmediately, MainSystem& sys);

void PassiveEnemyActionIf(MainSystem& sys);  // queues what the last blow has provoked
bool PutCountdownEventIf(MainSystem& sys);   // queues time bombs in their last turn; whether there were any

}  // namespace pelmora

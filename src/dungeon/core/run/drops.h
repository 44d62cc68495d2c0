// Items that are found, and what falls to the floor.
#pragma once
#include "dungeon/core/loc.h"
#include "dungeon/fwd.h"

namespace pelmora {

struct EnemyMaster;

void AcquiredItem(const DungeonItem& item, MainSystem& sys);  // an item that is used underfoot counts as acquired, too
bool AddPlayerItem(ItemRef item, MainSystem& sys);            // noting the acquisition; false when it does not fit

bool DropItemToFloor(FieldItemRef item, Loc loc, MainSystem& sys);  // on the nearest free cell; false: it is lost
bool DropItemToFloor(ItemRef item, Loc loc, MainSystem& sys);
bool DropItemToFloor(int32_t itemMasterId, int32_t value, Loc loc, MainSystem& sys);

// ── what the fallen leave
ItemRef ChooseDropItemOrNull(const EnemyMaster& enemy, MainSystem& sys);
bool DropItemFromProbability(const EnemyMaster& enemy, Loc loc, int32_t bonus, bool isPromised, MainSystem& sys);
bool DropCrystalFromProbability(const EnemyMaster& enemy, Loc loc, bool isPromised, MainSystem& sys);
bool StepEnemyCrystalDropCountdown(MainSystem& sys);  // some deaths of a floor leave a crystal for sure

}  // namespace pelmora

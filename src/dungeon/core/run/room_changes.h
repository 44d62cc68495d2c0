// From one room or passage to the next, on foot or by a warp.
#pragma once
#include "dungeon/core/loc.h"
#include "dungeon/fwd.h"
#include "tasks/routine.h"

namespace pelmora {

void OnPlayerMoving(Loc from, Loc to, MainSystem& sys);  // before a step
bool OnPlayerMoved(Loc from, Loc to, MainSystem& sys);   // after it; whether a room was entered or left
// By a warp, a wand or a blow. To land in the given room does not count as entering it; null: it always counts.
void OnPlayerCarried(const Room* from, MainSystem& sys);
// Steps of the three above.
void OnRoomEntering(Room& room, Loc playerNextLoc, MainSystem& sys);
void OnRoomEntered(Room& room, MainSystem& sys);
void OnPassageMoving(Loc playerNextLoc, MainSystem& sys);

Routine Warp(CharacterBase& target, MainSystem& sys);
Routine WarpStairsRoom(MainSystem& sys);

bool IsPlayerInEnemyHouse(const MainSystem& sys);
bool IsPlayerStandingOnWater(const MainSystem& sys);

}  // namespace pelmora

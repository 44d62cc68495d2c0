// Staged events of a run: camera moves, a boss's entrance, the witch's visits and the opening event.
#pragma once
#include "dungeon/core/loc.h"
#include "dungeon/fwd.h"
#include "tasks/routine.h"

namespace pelmora::DungeonEvent {

Routine MoveCamera(Vec2 place, float time, MainSystem& sys);
Routine MoveCamera(const CharacterBase& target, float time);
Routine FocusCamera(Vec2 place, float time, MainSystem& sys);  // slows down at the end
Routine FocusCamera(const CharacterBase& target, float time);
Vec2 GetCameraPlace(const MainSystem& sys);

Routine EncounterBoss(Enemy& boss, MainSystem& sys);     // the camera tours the floor and ends on the boss
Routine StartZazezEvent(bool isDevil, MainSystem& sys);  // the witch, on the floor where a devil fell

// The opening: a fairy finds the hero at the foot of the stairs. It is set up while a curtain hides the floor.
bool NeedsPlayOpeningEvent(bool isContinueFromInterruptionData, const MainSystem& sys);
void SetupOpeningEvent(MainSystem& sys);
Routine PlayOpeningEvent(MainSystem& sys);
Routine ShowTipsUnderfoot(MainSystem& sys);

// On foot, both ends included. Only the start when there is no way.
std::vector<Loc> CalcShortestPath(Loc src, Loc dst, const Floor& floor);

}  // namespace pelmora::DungeonEvent

// What the player sees of the floor, the minimap and the light that show it, and what comes and goes with a status.
#pragma once
#include "dungeon/core/loc.h"
#include "dungeon/fwd.h"
#include "tasks/routine.h"

namespace pelmora {

enum class StatusType : int32_t;

// ── enemies
void UpdateEnemyVisible(MainSystem& sys);
void UpdateEnemyVisible(const Room* room, Loc playerLoc, MainSystem& sys);  // for a player who is about to be there
bool IsVisibleFromPlayer(Loc target, Loc playerLoc, const MainSystem& sys);
bool InScreen(const CharacterBase& target, const MainSystem& sys);
namespace Utils {
bool InScreen(const CharacterBase& target, const MainSystem& sys);  // within four cells: near enough for effects
}
bool CanSkipEnemyMoveAnimation(Loc from, Loc to, Loc playerLoc, const MainSystem& sys);
void TurnAroundTargetIfNeeded(CharacterBase& target, const CharacterBase& actor, MainSystem& sys);
void RevealFloorEnemyAll(MainSystem& sys);

// ── what lies on the floor
void UpdateFieldItemVisible(MainSystem& sys);
void UpdateFieldTrapVisible(MainSystem& sys);
void RevealFloorItemAll(MainSystem& sys);

// ── the map and the light
void UpdateMinimap(MainSystem& sys);
void ForgetMinimap(MainSystem& sys);
void UpdateSpotlight(Loc loc, MainSystem& sys);
void UpdatePassageSpotlightPosition(Vec3 position, MainSystem& sys);
void LookAround(MainSystem& sys);  // from where the player stands, after arriving there

// ── the player's statuses
void OnPlayerStatusAdded(StatusType type, MainSystem& sys);
void OnPlayerStatusRemoved(StatusType type, MainSystem& sys);
Routine PostPlayerStatusAdded(StatusType type, MainSystem& sys);

}  // namespace pelmora

// Sets up a player's progress for scripts and tests, through the game's own models.
#pragma once
#include <cstdint>

namespace pelmora {
class GameModel;
enum class ItemStorageType : int32_t;
}  // namespace pelmora

namespace pelmora::drive {

// Whatever room there is. The value is an upgrade, a number of charges or an amount.
void GiveItems(GameModel& game, ItemStorageType place, int32_t itemMasterId, int32_t value = 0, int32_t count = 1);
// As if the current character had just cleared it, with all that this unlocks. The run has no replay.
void ClearDungeon(GameModel& game, int32_t dungeonMasterId);
void TameEnemy(GameModel& game, int32_t enemyMasterId);

}  // namespace pelmora::drive

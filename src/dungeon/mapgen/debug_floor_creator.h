#pragma once
#include "dungeon/mapgen/floor_builder.h"

namespace pelmora {

// Floors that stand in the program, numbered from 0 downward: where the story begins and ends, and where errands are
// shown.
namespace DebugFloorCreator {
constexpr int32_t Expedition = -100, Opening = -200, Ending = -300;
FloorBuildResult CreateFloor(int32_t floorNumber, Player* player, const MasterGetter& masters, RandomBase& random,
                             DungeonMapChipType mapChip = {});
}  // namespace DebugFloorCreator

}  // namespace pelmora

// Small stages to try one enemy, item or effect on, numbered from 0 downward. No run gets there by itself.
#pragma once
#include "dungeon/mapgen/floor_builder.h"

namespace pelmora {

FloorBuildResult CreateTestFloor(int32_t floorNumber, Player* player, const MasterGetter& masters,
                                 DungeonItemFactory& items, RandomBase& random);

}  // namespace pelmora

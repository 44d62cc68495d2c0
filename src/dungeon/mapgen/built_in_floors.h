#pragma once
#include "dungeon/mapgen/floor_builder.h"

namespace pelmora {

// Floors defined in code, numbered from 0 downward: the opening, the ending, expeditions, and test floors for
// developers.
namespace DebugFloorCreator {
constexpr int32_t Expedition = -100, Opening = -200, Ending = -300;

// Cells are those of the drawing, in which all but '.', '+' and '~' is wall.
struct Data {
    struct Thing {
        int32_t Id;  // the master id; of an Npc, the image id
        pelmora::Loc Loc;
    };
    std::string Map;
    DungeonMapChipType MapChip{};
    Loc Stairs, Player;
    std::vector<Thing> Items{}, Traps{}, Npcs{}, Sleepers{}, Enemies{};
    StatusType Sleep = StatusType::Sleep;
    bool AreTrapsDiscovered = false;
};
Data CreateTestFloorData(int32_t floorNumber, const MasterRepository& masters);  // test_floors.cpp

// Its items are identified, and the player is healed.
FloorBuildResult CreateFloor(int32_t floorNumber, Player* player, const MasterGetter& masters,
                             DungeonItemFactory& items, RandomBase& random, DungeonMapChipType mapChip = {});
std::unique_ptr<Enemy> CreateNpc(MainSystem& sys, const PlacedEnemy& who);
}  // namespace DebugFloorCreator

}  // namespace pelmora

#pragma once
#include "dungeon/mapgen/floor_builder.h"

namespace pelmora {

// Floors that stand in the program, numbered from 0 downward: where the story begins and ends, where errands are shown,
// and stages on which developers try things out.
namespace DebugFloorCreator {
constexpr int32_t Expedition = -100, Opening = -200, Ending = -300;

// Cells are those of the drawing, in which all but '.', '+' and '~' is wall.
struct Data {
    struct Thing {
        int32_t Id;  // of its master; the picture of somebody who is no enemy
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

// Everything on it is known, and the player feels well.
FloorBuildResult CreateFloor(int32_t floorNumber, Player* player, const MasterGetter& masters,
                             DungeonItemFactory& items, RandomBase& random, DungeonMapChipType mapChip = {});
std::unique_ptr<Enemy> CreateNpc(MainSystem& sys, const PlacedEnemy& who);
constexpr std::string_view SummonerName = "魔女";  // who talks to her sees something
}  // namespace DebugFloorCreator

}  // namespace pelmora

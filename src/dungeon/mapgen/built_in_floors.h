#pragma once
#include "dungeon/mapgen/floor_builder.h"
#include "masterdata/status_type.h"

namespace pelmora {

// Floors defined in code: the opening, the ending, expeditions. Developers bring their own (src/debug/test_floors.cpp).
namespace DebugFloorCreator {
constexpr int32_t Expedition = -100, Opening = -200, Ending = -300;

// Cells are those of the drawing, in which all but '.', '+' and '~' is wall.
struct Data {
    struct Thing {
        int32_t Id;  // the master's
        pelmora::Loc Loc;
    };
    std::string Map;
    DungeonMapChipType MapChip{};
    Loc Stairs, Player;
    std::vector<Thing> Items{}, Traps{}, Sleepers{}, Enemies{};
    StatusType Sleep = StatusType::Sleep;
    bool AreTrapsDiscovered = false;
};

// Its items are identified, and the player is healed.
FloorBuildResult CreateFloor(const Data& data, Player* player, const MasterGetter& masters, DungeonItemFactory& items,
                             RandomBase& random);
FloorBuildResult CreateFloor(int32_t floorNumber, Player* player, const MasterGetter& masters,
                             DungeonItemFactory& items, RandomBase& random, DungeonMapChipType mapChip = {});
}  // namespace DebugFloorCreator

}  // namespace pelmora

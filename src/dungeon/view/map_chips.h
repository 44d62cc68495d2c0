// Which picture a cell gets: by what lies around it, and for variety by chance.
#pragma once
#include "base/random.h"
#include "dungeon/mapgen/map_model.h"
#include "masterdata/floor.h"

namespace pelmora {

// The numbers of the chips that are more than a picture; all chip sets share them.
namespace MapChip {
constexpr int Floor = 0, Rock = 12, CrackedRock = 13, BrokenRock = 14, FrontWall = 25, RightEnd = 72, LeftEnd = 73,
              Torch = 84, FrontWall2 = 108;
constexpr int Stairs = 96, Landing = 97, StairsOfBottomFloor = 98, StairsBeforeBoss = 120;
constexpr int FirstFlame = 132, Flames = 4;  // pictures of a burning torch
constexpr int Backdrop = 136;                // what is seen between the columns of the ruins
constexpr int RaisedFire = BrokenRock;       // there a torch's fire is in the cell above it
}  // namespace MapChip

// Gives each dungeon its look. Which chips take a draw is fixed: one more would change all later ones of a floor.
class VariationMapChipResolver {
public:
    VariationMapChipResolver(DungeonMapChipType type, RandomBase& random) : _type(type), _random(random) {}
    int GetFloorMapChipId();
    int GetFrontWallMapChipId();
    int GetWallMapChipIdSurroundByWalls();

private:
    DungeonMapChipType _type;
    RandomBase& _random;
};

// A cell and the eight around it, row by row from the north-west, as bits: the first is the highest.
using Neighborhood = int;
Neighborhood CollectNeighbors(const MapModel& map, Loc loc, char c);  // 1: that is c

namespace MapChipUtils {
struct MiniMapId {
    int No = 0;
    float Rot = 0;  // degrees
};
int GetWallMapChipNo(Neighborhood walls, VariationMapChipResolver& variation);
int GetWaterMapChipNo(Neighborhood waters);
MiniMapId GetMiniMapFloorChipNo(Neighborhood walls, char cell);
}  // namespace MapChipUtils

}  // namespace pelmora

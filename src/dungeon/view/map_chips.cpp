#include "dungeon/view/map_chips.h"

namespace pelmora {

namespace {

// "110 111 *0*": 1 it is there, 0 it is not, * whatever.
struct Pattern {
    int mask = 0, value = 0;
    consteval Pattern(const char* text) {
        for (; *text; text++) {
            if (*text == ' ') continue;
            mask = mask << 1 | (*text != '*');
            value = value << 1 | (*text == '1');
        }
    }
    bool Matches(Neighborhood cells) const { return (cells & mask) == value; }
};

// The first row that matches counts.
struct ChipRow {
    Pattern neighbors;
    int no;
};
constexpr ChipRow kWalls[] = {
    {"111 111 110", 24}, {"111 111 *0*", 25}, {"111 111 011", 26}, {"11* 110 11*", 36},
    {"*11 011 *11", 38}, {"110 111 111", 48}, {"*0* 111 111", 49}, {"011 111 111", 50},
    {"*00 110 11*", 61}, {"00* 011 *11", 60}, {"11* 110 *00", 73}, {"*11 011 00*", 72},
};
constexpr ChipRow kWaters[] = {
    {"*0* 010 *0*", 3},   {"011 111 110", 6},   {"110 111 010", 7},   {"011 111 010", 8},   {"*0* 010 *1*", 15},
    {"*0* 011 *0*", 16},  {"*0* 110 *0*", 17},  {"110 111 011", 18},  {"010 111 110", 19},  {"010 111 011", 20},
    {"*1* 010 *0*", 27},  {"*1* 010 *1*", 28},  {"*0* 111 *0*", 29},  {"111 111 110", 30},  {"111 111 010", 31},
    {"111 111 011", 32},  {"*0* 011 *10", 39},  {"*0* 111 010", 40},  {"*0* 110 01*", 41},  {"110 111 110", 42},
    {"011 111 011", 44},  {"*10 011 *10", 51},  {"010 111 010", 52},  {"01* 110 01*", 53},  {"110 111 111", 54},
    {"010 111 111", 55},  {"011 111 111", 56},  {"*10 011 *0*", 63},  {"010 111 *0*", 64},  {"01* 110 *0*", 65},
    {"*0* 011 *11", 75},  {"*0* 111 111", 76},  {"*0* 110 11*", 77},  {"*11 011 *11", 87},  {"111 111 111", 88},
    {"11* 110 11*", 89},  {"*11 011 *0*", 99},  {"111 111 *0*", 100}, {"11* 110 *0*", 101}, {"*0* 111 110", 110},
    {"*0* 111 011", 111}, {"*11 011 *10", 112}, {"11* 110 01*", 113}, {"110 111 *0*", 122}, {"011 111 *0*", 123},
    {"*10 011 *11", 124}, {"01* 110 11*", 125},
};
struct MiniMapRow {
    Pattern neighbors;
    MapChipUtils::MiniMapId floor;
    int water;
};
constexpr MiniMapRow kMiniMap[] = {
    {"11* 10* *0*", {3, 90}, 1},  {"*1* 000 *0*", {1, 0}, 2},   {"*11 001 *0*", {3, 0}, 3},
    {"*0* 100 *0*", {1, 90}, 4},  {"*0* 001 *0*", {1, 270}, 5}, {"*0* 10* 11*", {3, 180}, 6},
    {"*0* 000 *1*", {1, 180}, 7}, {"*0* 001 *11", {3, 270}, 8}, {"*1* 000 *1*", {2, 0}, 9},
    {"*0* 101 *0*", {2, 90}, 10}, {"*1* 101 *0*", {0, 0}, 0},   {"*1* 100 *1*", {0, 90}, 0},
    {"*0* 101 *1*", {0, 180}, 0}, {"*1* 001 *1*", {0, 270}, 0},
};

// Steps of a draw: the chip of the first one that it stays below.
struct Chance {
    int below, chip;
};
template <std::size_t n>
int Pick(int draw, const Chance (&chances)[n], int otherwise) {
    for (const auto& [below, chip] : chances)
        if (draw < below) return chip;
    return otherwise;
}

}  // namespace

Neighborhood CollectNeighbors(const MapModel& map, Loc loc, char c) {
    Neighborhood cells = 0;
    for (int row = loc.Row - 1; row <= loc.Row + 1; row++)
        for (int col = loc.Col - 1; col <= loc.Col + 1; col++) cells = cells << 1 | (map.GetCell({row, col}) == c);
    return cells;
}

int VariationMapChipResolver::GetFloorMapChipId() {
    using enum DungeonMapChipType;
    switch (_type) {
        case Normal:
        case Ice:
        case Temple:
        case SatanCastle:
            return _random.Next(10) < 3 ? 1 : 0;
        case Forest:
            return Pick(_random.Next(10), {{7, 0}, {9, 1}}, 2);
        case Volcano:
            return Pick(_random.Next(1, 101), {{66, 0}, {86, 1}}, 2);
        default:
            return MapChip::Floor;
    }
}

int VariationMapChipResolver::GetFrontWallMapChipId() {
    using enum DungeonMapChipType;
    if (_type > Remains) return MapChip::FrontWall;
    const int draw = _random.Next(10);
    if (draw >= (_type == Remains ? 4 : 3)) return MapChip::FrontWall;
    if (_type != Temple) return MapChip::Torch;
    return _random.Next(10) > 5 ? MapChip::FrontWall2 : MapChip::Torch;
}

int VariationMapChipResolver::GetWallMapChipIdSurroundByWalls() {
    using enum DungeonMapChipType;
    if (_type > Remains) return MapChip::Rock;
    const int draw = _random.Next(10);
    if (_type == Normal) return Pick(draw, {{7, MapChip::Rock}, {9, MapChip::CrackedRock}}, MapChip::BrokenRock);
    const int plain = _type == Ice || _type == Temple ? 7 : _type == Volcano ? 9 : 8;
    return draw < plain ? MapChip::Rock : MapChip::CrackedRock;
}

int MapChipUtils::GetWallMapChipNo(Neighborhood walls, VariationMapChipResolver& variation) {
    for (const auto& [neighbors, no] : kWalls)
        if (neighbors.Matches(walls)) return no == MapChip::FrontWall ? variation.GetFrontWallMapChipId() : no;
    return variation.GetWallMapChipIdSurroundByWalls();
}
int MapChipUtils::GetWaterMapChipNo(Neighborhood waters) {
    for (const auto& [neighbors, no] : kWaters)
        if (neighbors.Matches(waters)) return no;
    return 9;
}

MapChipUtils::MiniMapId MapChipUtils::GetMiniMapFloorChipNo(Neighborhood walls, char cell) {
    for (const auto& [neighbors, floor, water] : kMiniMap)
        if (neighbors.Matches(walls)) return cell == '~' ? MiniMapId{water} : floor;
    return {};  // the plain plate
}

}  // namespace pelmora

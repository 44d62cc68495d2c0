#pragma once
#include <vector>

#include "dungeon/core/grid.h"
#include "dungeon/core/lists.h"
#include "dungeon/core/loc.h"

namespace pelmora {

class Room {
public:
    Room(int32_t id, int32_t row, int32_t col, Grid<char> data, std::vector<Loc> innerEntrances,
         std::vector<Loc> outerEntrances);

    const int32_t Id;  // its place in the floor's list
    const int32_t Row, Col, Height, Width;
    int32_t EndRow() const { return Row + Height - 1; }
    int32_t EndCol() const { return Col + Width - 1; }
    const std::vector<Loc> InnerEntrances, OuterEntrances;  // cells beside a passage; passage cells beside the room
    std::vector<Loc> RoomCellLocs;                          // the dry ones, row by row
    bool IsEnemyHouse = false;
    bool IsEntered = false;
    void Enter() { IsEntered = true; }

    bool IsInside(Loc loc) const { return IsWithin(loc, 0); }
    bool IsInsideIncludingOutside(Loc loc) const { return IsWithin(loc, 1); }
    std::vector<Loc> Range(bool withOuterEntrances = false) const;  // all cells, row by row
    std::array<Loc, 4> Corners() const {
        return {Loc{Row, Col}, {Row, EndCol()}, {EndRow(), EndCol()}, {EndRow(), Col}};
    }
    std::array<Loc, 4> OutsideCorners() const;
    bool IsOuterEntrance(Loc loc) const;
    bool IsInnerEntrance(Loc loc) const;
    Loc RandomRoomCellLoc(RandomBase& random) const { return ChooseOne(RoomCellLocs, random); }

private:
    bool IsWithin(Loc loc, int32_t rim) const {
        return loc.Row >= Row - rim && loc.Row <= EndRow() + rim && loc.Col >= Col - rim && loc.Col <= EndCol() + rim;
    }
};

}  // namespace pelmora

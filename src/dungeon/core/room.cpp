#include "dungeon/core/room.h"

namespace pelmora {

Room::Room(int32_t id, int32_t row, int32_t col, Grid<char> data, std::vector<Loc> innerEntrances,
           std::vector<Loc> outerEntrances)
    : Id(id),
      Row(row),
      Col(col),
      Height(data.Rows()),
      Width(data.Cols()),
      InnerEntrances(std::move(innerEntrances)),
      OuterEntrances(std::move(outerEntrances)) {
    for (int r = 0; r < Height; r++)
        for (int c = 0; c < Width; c++)
            if (data(r, c) == '.') RoomCellLocs.push_back({row + r, col + c});
}
std::vector<Loc> Room::Range(bool withOuterEntrances) const {
    std::vector<Loc> all;
    for (int row = Row; row <= EndRow(); row++)
        for (int col = Col; col <= EndCol(); col++) all.push_back({row, col});
    if (withOuterEntrances) all.insert(all.end(), OuterEntrances.begin(), OuterEntrances.end());
    return all;
}
std::array<Loc, 4> Room::OutsideCorners() const {
    const auto corners = Corners();
    return {corners[0].Forward(Dir::NW), corners[1].Forward(Dir::NE), corners[2].Forward(Dir::SE),
            corners[3].Forward(Dir::SW)};
}
bool Room::IsOuterEntrance(Loc loc) const {
    return std::ranges::find(OuterEntrances, loc) != OuterEntrances.end();
}
bool Room::IsInnerEntrance(Loc loc) const {
    return std::ranges::find(InnerEntrances, loc) != InnerEntrances.end();
}

}  // namespace pelmora

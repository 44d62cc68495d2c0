// Neighbours are visited in fixed orders and a statement never draws twice: stored seeds give the same floors for ever.
#include "dungeon/mapgen/map_builder.h"

#include <algorithm>
#include <climits>

namespace pelmora::MapBuilder {

namespace {

char& At(Grid<char>& grid, Loc loc) {
    return grid(loc.Row, loc.Col);
}
char Get(const Grid<char>& grid, Loc loc) {
    return grid.Get(loc.Row, loc.Col, '#');
}

void ValidateMapData(Grid<char>& grid) {
    for (char& c : grid)
        if (c != '.' && c != '+' && c != '~') c = '#';
}

// A room is a connected area of '.', with its bounding rectangle.
std::vector<Room> CollectRooms(const Grid<char>& grid) {
    std::vector<Room> rooms;
    Grid<char> taken(grid.Rows(), grid.Cols());
    for (int row = 0; row < grid.Rows(); row++)
        for (int col = 0; col < grid.Cols(); col++) {
            if (grid(row, col) != '.' || taken(row, col)) continue;
            Loc first{row, col}, last{row, col};
            std::vector<Loc> cells{first}, inner, outer;
            taken(row, col) = true;
            for (std::size_t i = 0; i < cells.size(); i++) {
                const Loc loc = cells[i];
                first = {std::min(first.Row, loc.Row), std::min(first.Col, loc.Col)};
                last = {std::max(last.Row, loc.Row), std::max(last.Col, loc.Col)};
                for (const Loc next : loc.NeighborsCross()) {
                    const char c = Get(grid, next);
                    if (c == '+') {  // a cell between two passages is noted twice; the length of these lists is a rule
                        outer.push_back(next);
                        inner.push_back(loc);
                    } else if (c == '.' && !taken(next.Row, next.Col)) {
                        taken(next.Row, next.Col) = true;
                        cells.push_back(next);
                    }
                }
            }
            const Loc size = last - first + Loc{1, 1};
            rooms.emplace_back(int32_t(rooms.size()), first.Row, first.Col,
                               grid.PartialCopy(first.Row, first.Col, size.Row, size.Col), std::move(inner),
                               std::move(outer));
        }
    return rooms;
}

// Rim cells count more than inner ones, and corners most: there begin most of the ponds.
std::vector<Loc> CollectWaterCandidateLocs(const std::vector<Room>& rooms, const Grid<char>& grid) {
    std::vector<Loc> all;
    for (const Room& room : rooms) {
        const int top = room.Row, left = room.Col, bottom = room.EndRow(), right = room.EndCol();
        for (int times = 0; times < 6; times++)
            all.insert(all.end(), {{top, left}, {top, right}, {bottom, left}, {bottom, right}});
        for (int times = 0; times < 3; times++) {
            for (int row = top + 1; row < bottom; row++) all.insert(all.end(), {{row, left}, {row, right}});
            for (int col = left + 1; col < right; col++) all.insert(all.end(), {{top, col}, {bottom, col}});
        }
        for (int row = top + 1; row < bottom; row++)
            for (int col = left + 1; col < right; col++) all.push_back({row, col});
    }
    std::erase_if(all, [&](Loc loc) { return Get(grid, loc) != '.'; });
    return all;
}

// Whether the room's dry cells are disconnected; diagonal neighbours count as connected.
bool IsSplitRoom(const Room& room, const Grid<char>& grid) {
    const int cols = room.Width + 2;  // with a rim, so that no neighbour needs a look at the borders
    std::vector<bool> isDry(std::size_t(cols * (room.Height + 2)));
    std::vector<int> open;
    int dry = 0;
    for (int row = 0; row < room.Height; row++)
        for (int col = 0; col < room.Width; col++) {
            if (grid(room.Row + row, room.Col + col) != '.') continue;
            const int cell = (row + 1) * cols + col + 1;
            isDry[std::size_t(cell)] = true;
            if (dry++ == 0) open.push_back(cell);
        }
    if (dry == 0) return false;
    isDry[std::size_t(open[0])] = false;
    for (std::size_t i = 0; i < open.size(); i++)
        for (const int step : {-cols - 1, -cols, -cols + 1, -1, 1, cols - 1, cols, cols + 1}) {
            const int next = open[i] + step;
            if (!isDry[std::size_t(next)]) continue;
            isDry[std::size_t(next)] = false;
            open.push_back(next);
        }
    return int(open.size()) < dry;
}

using Waterhole = std::vector<Loc>;

// Chooses the waterhole to grow; large ones are chosen less often.
std::optional<std::size_t> ChoiceWaterhole(const std::vector<Waterhole>& holes, RandomBase& random) {
    for (int tries = 0; tries < 3; tries++) {
        const auto index = std::size_t(random.Next(int32_t(holes.size())));
        if (holes[index].size() <= 2 || random.Next(4) == 3) return index;
    }
    return {};
}

// Clears the way between the room's entrances.
void ReplaceWaterCellByRoomCellOnShortestPath(const Room& room, Grid<char>& grid, RandomBase& random) {
    struct Step {
        Loc loc;
        int dist;
    };
    auto dirs = Dirs::All;
    Grid<int> distances(grid.Rows(), grid.Cols());
    const auto trackBack = [&](Step step) {
        while (step.dist-- > 1) {
            const auto nearer = std::ranges::find_if(dirs, [&](Dir dir) {
                const Loc next = step.loc.Forward(dir);
                return distances.Get(next.Row, next.Col, INT_MAX) == step.dist;
            });
            step.loc = step.loc.Forward(*nearer);
            if (At(grid, step.loc) == '~') At(grid, step.loc) = '.';
        }
    };
    for (std::size_t i = 0; i + 1 < room.InnerEntrances.size(); i++) {
        Shuffle(dirs, random);
        distances.Fill(INT_MAX);
        std::vector<Step> steps{{room.InnerEntrances[i], 1}};
        for (std::size_t next = 0; next < steps.size(); next++) {
            const auto [loc, dist] = steps[next];
            const char c = Get(grid, loc);
            if (c == '#' || c == '+' || dist >= distances(loc.Row, loc.Col)) continue;
            distances(loc.Row, loc.Col) = dist;
            if (room.IsInnerEntrance(loc)) trackBack({loc, dist});
            for (const Dir dir : dirs) steps.push_back({loc.Forward(dir), dist + 1});
        }
    }
}

void MakeWater(Grid<char>& grid, const std::vector<Room>& rooms, int32_t waterRate, std::optional<Loc> stairs,
               RandomBase& random) {
    const int32_t rate = std::clamp(waterRate, 0, 100);
    if (rate == 0) return;  // and no path between entrances is searched, since that would draw
    auto candidates = CollectWaterCandidateLocs(rooms, grid);
    Shuffle(candidates, random);
    const auto cells = std::ranges::count(grid, '.');

    std::vector<Waterhole> holes;
    const auto tryToFlood = [&] {
        std::size_t index = holes.size();
        if (!holes.empty() && random.Next(3) < 2) index = ChoiceWaterhole(holes, random).value_or(index);
        Loc loc;
        if (index == holes.size()) {
            if (candidates.empty()) return false;
            loc = Pop(candidates);
        } else {
            const Loc shore = ChooseOne(holes[index], random);
            std::vector<Loc> dry;
            for (const Loc next : shore.NeighborsCross())
                if (Get(grid, next) == '.') dry.push_back(next);
            if (dry.empty()) return false;
            loc = ChooseOne(dry, random);
        }
        if (Get(grid, loc) != '.' || loc == stairs) return false;
        const auto room = std::ranges::find_if(rooms, [&](const Room& r) { return r.IsInside(loc); });
        if (room->IsInnerEntrance(loc)) return false;
        At(grid, loc) = '~';
        if (IsSplitRoom(*room, grid)) {
            At(grid, loc) = '.';
            return false;
        }
        if (index == holes.size()) holes.emplace_back();
        holes[index].push_back(loc);
        return true;
    };
    const auto passes = rate * cells / 100;
    for (int pass = 0; pass < passes && !candidates.empty(); pass++)
        for (int tries = 0; tries < 3; tries++)
            if (tryToFlood()) break;

    for (const Room& room : rooms) ReplaceWaterCellByRoomCellOnShortestPath(room, grid, random);
}

// On a dry cell that blocks no entrance.
Loc PlaceStairs(const std::vector<Room>& rooms, RandomBase& random) {
    for (int tries = 0; tries < 100; tries++) {
        const Room& room = ChooseOne(rooms, random);
        if (room.RoomCellLocs.empty()) continue;
        const Loc loc = room.RandomRoomCellLoc(random);
        if (!room.IsInnerEntrance(loc)) return loc;
    }
    for (const Room& room : rooms)
        if (!room.RoomCellLocs.empty()) return room.RoomCellLocs[0];
    return {};
}

// Cells that are no longer '.' in the grid are removed from their rooms.
MapData Finish(Grid<char> grid, std::vector<Room> rooms, std::optional<Loc> stairs, RandomBase& random) {
    for (Room& room : rooms) std::erase_if(room.RoomCellLocs, [&](Loc loc) { return At(grid, loc) != '.'; });
    if (!stairs) stairs = PlaceStairs(rooms, random);
    return {std::move(grid), std::move(rooms), *stairs};
}

}  // namespace

MapData Build(Grid<char> grid, std::optional<Loc> stairs, int32_t waterRate, RandomBase& random) {
    ValidateMapData(grid);
    auto rooms = CollectRooms(grid);
    MakeWater(grid, rooms, waterRate, stairs, random);
    return Finish(std::move(grid), std::move(rooms), stairs, random);
}

MapData BuildFixed(Grid<char> grid, std::optional<Loc> stairs, RandomBase& random) {
    ValidateMapData(grid);
    auto dry = grid;
    std::ranges::replace(dry, '~', '.');
    return Finish(std::move(grid), CollectRooms(dry), stairs, random);
}

MapData BuildFixedFromDebugFloor(Grid<char> grid, std::optional<Loc> stairs, RandomBase& random) {
    return Build(std::move(grid), stairs, 0, random);
}

}  // namespace pelmora::MapBuilder

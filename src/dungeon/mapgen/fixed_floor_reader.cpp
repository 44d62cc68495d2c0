#include "dungeon/mapgen/fixed_floor_reader.h"

#include <algorithm>
#include <charconv>
#include <string_view>

namespace pelmora {

namespace {

constexpr int kNoneValue = -1, kTiledPlayerCellValue = 120;
constexpr int kFixedMarginRow = 10, kFixedMarginCol = 4;

std::string_view Trim(std::string_view text) {
    constexpr std::string_view kBlanks = " \t\r\n";
    text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
    return text.substr(0, text.find_last_not_of(kBlanks) + 1);
}

int ParseInt(std::string_view text) {
    text = Trim(text);
    int value = kNoneValue;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && end == text.data() + text.size() ? value : kNoneValue;
}

// A line a row, its numbers parted by commas; the longest row says how wide it is.
Grid<int> Parse(std::string_view text) {
    std::vector<std::vector<int>> rows;
    std::size_t cols = 0;
    for (const std::string& line : SplitLines(Trim(text))) {
        auto& row = rows.emplace_back();
        for (std::size_t begin = 0; begin <= line.size();) {
            const auto end = std::min(line.find(',', begin), line.size());
            row.push_back(ParseInt(std::string_view(line).substr(begin, end - begin)));
            begin = end + 1;
        }
        cols = std::max(cols, row.size());
    }
    Grid<int> grid(int(rows.size()), int(cols), kNoneValue);
    for (int row = 0; row < grid.Rows(); row++)
        for (int col = 0; col < int(rows[std::size_t(row)].size()); col++)
            grid(row, col) = rows[std::size_t(row)][std::size_t(col)];
    return grid;
}

bool IsStairs(int tile) {
    return tile >= 96 && tile <= 98;
}

char ToMapChar(int tile) {
    constexpr int kWalls[] = {kNoneValue, 12, 13, 14, 24, 25, 26, 36, 38,  48, 49,
                              50,         60, 61, 72, 73, 84, 85, 86, 108, 109};
    if ((tile >= 0 && tile <= 2) || IsStairs(tile) || tile == kTiledPlayerCellValue) return '.';
    return std::ranges::find(kWalls, tile) == std::end(kWalls) ? '~' : '#';
}

// Floor that is one cell wide is a passage, and so is the corner where two passages meet.
void ParsePassage(Grid<char>& grid) {
    const auto each = [&](auto isPassage) {
        for (int row = 0; row < grid.Rows(); row++)
            for (int col = 0; col < grid.Cols(); col++)
                if (grid(row, col) == '.' && isPassage(Loc{row, col})) grid(row, col) = '+';
    };
    const auto at = [&](Loc loc) { return grid.Get(loc.Row, loc.Col, '#'); };
    each([&](Loc loc) {
        const auto [up, down, left, right] = loc.NeighborsCross();
        return (at(up) == '#' && at(down) == '#') || (at(left) == '#' && at(right) == '#');
    });
    each([&](Loc loc) { return std::ranges::count(loc.NeighborsCross(), '+', at) >= 2; });
}

// The sheet of item pictures has rows of 15, each starting at another item id.
int ToItemId(int picture) {
    constexpr int kBases[] = {100, 200, 300, 400, 500, 515, 600, 615, 700, 715, 800, 900, 915};
    return picture / 15 < int(std::size(kBases)) ? kBases[picture / 15] + picture % 15 : 0;
}

FixedFloorReader::Layer ParseLayer(const std::optional<std::string>& text, Loc offset, int (*toId)(int picture)) {
    if (!text) return {};
    FixedFloorReader::Layer things(std::in_place);
    const auto grid = Parse(*text);
    for (int row = 0; row < grid.Rows(); row++)
        for (int col = 0; col < grid.Cols(); col++)
            if (grid(row, col) >= 0) things->push_back({toId(grid(row, col)), Loc{row, col} + offset});
    return things;
}

}  // namespace

FixedFloorReader::FixedFloorReader(const FixedFloorMaster& master) {
    const auto tiles = Parse(master.MapData);
    Grid<char> drawing(tiles.Rows(), tiles.Cols());
    auto& [map, player, stairs] = MapData;
    for (int row = 0; row < tiles.Rows(); row++)
        for (int col = 0; col < tiles.Cols(); col++) {
            const int tile = tiles(row, col);
            drawing(row, col) = ToMapChar(tile);
            if (IsStairs(tile)) stairs = {row, col};
            if (tile == kTiledPlayerCellValue) player = {row, col};
        }
    ParsePassage(drawing);
    const auto [trimmed, begin] = TrimMargin(drawing);
    const Loc offset = Loc{kFixedMarginRow, kFixedMarginCol} - begin;
    map = WithMargin(trimmed, kFixedMarginRow, kFixedMarginCol);
    if (player) player = *player + offset;
    if (stairs) stairs = *stairs + offset;

    Enemies = ParseLayer(master.EnemyData, offset, [](int picture) { return picture + 1; });
    Items = ParseLayer(master.ItemData, offset, ToItemId);
    Traps = ParseLayer(master.TrapData, offset, [](int picture) { return picture + 100; });
    Tips = ParseLayer(master.TipsData, offset, [](int picture) { return picture + 4001; });

    // Drops whatever lies on a cell that cannot hold it.
    const auto drop = [](Layer& layer, auto isWrong) {
        if (layer) std::erase_if(*layer, [&](const FixedData& thing) { return isWrong(thing.Loc); });
    };
    const auto at = [&](Loc loc) { return MapData.Map.Get(loc.Row, loc.Col, '#'); };
    const auto isNoGround = [&](Loc loc) { return at(loc) != '.' && at(loc) != '+'; };
    drop(Enemies, [&](Loc loc) { return at(loc) == '#' || loc == MapData.PlayerLoc; });
    drop(Items, isNoGround);
    drop(Traps, [&](Loc loc) {
        return isNoGround(loc) || (Items && std::ranges::find(*Items, loc, &FixedData::Loc) != Items->end());
    });
}

std::pair<Grid<char>, Loc> TrimMargin(const Grid<char>& grid) {
    Loc first{grid.Rows(), grid.Cols()}, last{-1, -1};
    for (int row = 0; row < grid.Rows(); row++)
        for (int col = 0; col < grid.Cols(); col++) {
            if (grid(row, col) == '#') continue;
            first = {std::min(first.Row, row), std::min(first.Col, col)};
            last = {std::max(last.Row, row), std::max(last.Col, col)};
        }
    if (last.Row < 0) return {};  // nothing but wall
    return {grid.PartialCopy(first.Row, first.Col, last.Row - first.Row + 1, last.Col - first.Col + 1), first};
}
Grid<char> WithMargin(const Grid<char>& grid, int marginRow, int marginCol) {
    return grid.PartialCopy(-marginRow, -marginCol, grid.Rows() + 2 * marginRow, grid.Cols() + 2 * marginCol, '#');
}

}  // namespace pelmora

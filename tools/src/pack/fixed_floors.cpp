#include "fixed_floors.h"

namespace {

// The numbers that the game's reader knows: floor, the start, the stairs; every other one is water, none is wall.
int Tile(char c) {
    switch (c) {
        case '.':
            return 0;
        case '@':
            return 120;
        case '>':
            return 96;
        case '~':
            return 3;
        default:
            return -1;
    }
}

// Layers hold the numbers of pictures on a sheet. The items' sheet has rows of 15, and a category may fill two.
std::optional<int> PictureOfItem(int id) {
    static constexpr int kRows[] = {100, 200, 300, 400, 500, 515, 600, 615, 700, 715, 800, 900, 915};
    for (int row = 0; row < int(std::size(kRows)); row++)
        if (id >= kRows[row] && id < kRows[row] + 15) return 15 * row + id - kRows[row];
    return {};
}

using Grid = std::vector<std::vector<int>>;

std::string ToText(const Grid& grid) {
    std::string text;
    for (const auto& row : grid) {
        if (!text.empty()) text += '\n';
        for (size_t i = 0; i < row.size(); i++) text += (i ? "," : "") + std::to_string(row[i]);
    }
    return text;
}

struct Layer {
    const char* key;
    std::string_view cells;  // where its things may lie
    std::optional<int> (*picture)(int id);
};
const Layer kLayers[] = {{"enemy_data", ".~", [](int id) { return std::optional(id - 1); }},
                         {"item_data", ".@", PictureOfItem},
                         {"trap_data", ".@", [](int id) { return std::optional(id - 100); }},
                         {"tips_data", ".@", [](int id) { return std::optional(id - 4001); }}};

}  // namespace

std::map<int, Drawing> LayFloors(Json& rows, Faults& faults) {
    std::map<int, Drawing> drawings;
    for (const Json& row : rows)
        if (row.at("map_data").is_array()) drawings[row.at("id")].map = row["map_data"];
    for (Json& row : rows) {
        const int id = row.at("id");
        const std::string place = "fixed_floor " + std::to_string(id) + ", ";
        Drawing& drawing = drawings[id];
        if (row["map_data"].is_number()) drawing.map = drawings[row["map_data"]].map;

        Grid map;
        std::string seen;
        for (const auto& line : drawing.map) {
            map.emplace_back();
            for (const char c : line) map.back().push_back(Tile(c));
            seen += line;
            if (line.size() != drawing.map[0].size()) faults.Add(place + "map_data", "has lines of different lengths");
        }
        if (std::count(seen.begin(), seen.end(), '@') != 1 || std::count(seen.begin(), seen.end(), '>') != 1)
            faults.Add(place + "map_data", "needs one start @ and one stairs >");
        if (seen.find_first_not_of("#.~@>") != seen.npos) faults.Add(place + "map_data", "has signs that mean nothing");
        row["map_data"] = ToText(map);

        std::set<std::pair<int, int>> taken;  // an item hides the trap below it
        for (const auto& [key, cells, picture] : kLayers) {
            if (!row.contains(key)) continue;  // left to the lottery
            Grid grid(map.size(), std::vector<int>(map.empty() ? 0 : map[0].size(), -1));
            for (const Json& thing : row[key]) {
                const Drawing::Thing t{thing.at(0), thing.at(1), thing.at(2)};
                const auto number = picture(t.id);
                const bool isItem = key == kLayers[1].key, isTrap = key == kLayers[2].key;
                if (cells.find(drawing.At(t.row, t.col)) == cells.npos)
                    faults.Add(place + key, "cannot stand there: " + thing.dump());
                else if (!number || *number < 0)
                    faults.Add(place + key, "cannot be drawn on a floor: " + thing.dump());
                else if (grid[size_t(t.row)][size_t(t.col)] >= 0 ||
                         ((isItem || isTrap) && !taken.emplace(t.row, t.col).second))
                    faults.Add(place + key, "lies on something else: " + thing.dump());
                else
                    grid[size_t(t.row)][size_t(t.col)] = *number;
                if (key == kLayers[0].key) drawing.enemies.push_back(t);
            }
            row[key] = ToText(grid);
        }
    }
    return drawings;
}

#include "floor_plans.h"

#include <deque>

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
int PictureOfItem(int id) {
    static constexpr int kRows[] = {100, 200, 300, 400, 500, 515, 600, 615, 700, 715, 800, 900, 915};
    for (int row = 0; row < int(std::size(kRows)); row++)
        if (id >= kRows[row] && id < kRows[row] + 15) return 15 * row + id - kRows[row];
    return -1;
}

struct Layer {
    const char *key, *table;
    std::string_view cells;  // where its things may lie
    int (*picture)(int id);  // below 0: it has none
};
const Layer kLayers[] = {{"enemy_data", "enemy", ".~", [](int id) { return id - 1; }},
                         {"item_data", "item", ".@", PictureOfItem},
                         {"trap_data", "trap", ".@", [](int id) { return id - 100; }},
                         {"tips_data", "tips", ".@", [](int id) { return id - 4001; }}};

class Sheet {
public:
    Sheet(const FloorPlan& plan) : _width(int(plan.map[0].size())), _cells(plan.map.size() * size_t(_width), -1) {}
    int& operator()(int row, int col) { return _cells[size_t(row * _width + col)]; }
    std::string ToText() const {
        std::string text;
        for (int i = 0; i < int(_cells.size()); i++)
            text += (i == 0 ? "" : i % _width ? "," : "\n") + std::to_string(_cells[size_t(i)]);
        return text;
    }

private:
    int _width;
    std::vector<int> _cells;
};

// The game makes passages of all floor that is one cell wide, and a room of each piece of the rest.
void CheckRooms(const FloorPlan& plan, const std::string& place, Faults& faults) {
    FloorPlan grid = plan;
    const auto each = [&](auto visit) {
        for (int row = 0; row < int(grid.map.size()); row++)
            for (int col = 0; col < int(grid.map[0].size()); col++) visit(row, col, grid.map[size_t(row)][size_t(col)]);
    };
    const auto around = [&](int row, int col, char c) {
        return std::array{grid.At(row - 1, col) == c, grid.At(row + 1, col) == c, grid.At(row, col - 1) == c,
                          grid.At(row, col + 1) == c};
    };
    each([&](int, int, char& c) { c = c == '@' || c == '>' ? '.' : c; });
    each([&](int row, int col, char& c) {
        const auto wall = around(row, col, '#');
        if (c == '.' && ((wall[0] && wall[1]) || (wall[2] && wall[3]))) c = '+';
    });
    each([&](int row, int col, char& c) {
        const auto passage = around(row, col, '+');
        if (c == '.' && std::count(passage.begin(), passage.end(), true) > 1) c = '+';
    });
    struct Room {
        int top, left, bottom, right;
    };
    std::vector<Room> rooms;
    each([&](int row, int col, char& c) {
        const char drawn = plan.At(row, col);
        if (c == '+' && (drawn == '@' || drawn == '>')) faults.Add(place, "start and stairs must not lie in a passage");
        if (c != '.' && c != '~') return;
        Room room{row, col, row, col};
        for (std::deque<std::pair<int, int>> open{{row, col}}; !open.empty(); open.pop_front()) {
            const auto [r, k] = open.front();
            if (grid.At(r, k) != '.' && grid.At(r, k) != '~') continue;
            grid.map[size_t(r)][size_t(k)] = ' ';
            room = {std::min(room.top, r), std::min(room.left, k), std::max(room.bottom, r), std::max(room.right, k)};
            open.insert(open.end(), {{r - 1, k}, {r + 1, k}, {r, k - 1}, {r, k + 1}});
        }
        for (const Room& other : rooms)
            if (room.top <= other.bottom && room.bottom >= other.top && room.left <= other.right &&
                room.right >= other.left)
                faults.Add(place, "the rectangles around two rooms overlap");
        rooms.push_back(room);
    });
}

void CheckMap(const FloorPlan& plan, const std::string& place, Faults& faults) {
    std::string all;
    for (const auto& line : plan.map) all += line;
    if (all.size() != plan.map.size() * plan.map[0].size()) faults.Add(place, "has lines of different lengths");
    if (all.find_first_not_of("#.~@>") != all.npos) faults.Add(place, "has signs that mean nothing");
    if (std::count(all.begin(), all.end(), '@') != 1 || std::count(all.begin(), all.end(), '>') != 1)
        faults.Add(place, "needs one start @ and one stairs >");
    // Ten rows and four columns of wall are put around it; 128 cells are the most that a floor can have.
    if (plan.map.size() > 108 || plan.map[0].size() > 120) faults.Add(place, "is above 108 lines of 120 cells");
    CheckRooms(plan, place, faults);
}

}  // namespace

char FloorPlan::At(int row, int col) const {
    const bool inside = row >= 0 && row < int(map.size()) && col >= 0 && col < int(map[size_t(row)].size());
    return inside ? map[size_t(row)][size_t(col)] : '#';
}

bool FloorPlan::IsFreeAbove(char sign, int cells) const {
    for (int row = 0; row < int(map.size()); row++)
        if (const auto col = map[size_t(row)].find(sign); col != std::string::npos)
            for (int i = 1; i <= std::abs(cells); i++)
                if (At(cells > 0 ? row - i : row + i, int(col)) != '.') return false;
    return true;
}

FloorPlans LayFloors(Json& rows, const ContentReader::Ids& ids, Faults& faults) {
    FloorPlans plans;
    for (const Json& row : rows)
        if (row.value("map_data", Json()).is_array()) plans[NumberOf(row, "id")].map = row["map_data"];
    for (Json& row : rows) {
        const int id = NumberOf(row, "id");
        const std::string place = "fixed_floor " + std::to_string(id) + ", ";
        FloorPlan& plan = plans[id];
        if (row["map_data"].is_number()) plan.map = plans[row["map_data"]].map;
        if (plan.map.empty()) {
            faults.Add(place + "map_data", "is missing");
            continue;
        }
        CheckMap(plan, place + "map_data", faults);
        faults.Throw();

        Sheet map(plan);
        for (int r = 0; r < int(plan.map.size()); r++)
            for (int c = 0; c < int(plan.map[0].size()); c++) map(r, c) = Tile(plan.At(r, c));
        row["map_data"] = map.ToText();

        std::set<std::pair<int, int>> items;  // one hides the trap below it
        for (const auto& [key, table, cells, picture] : kLayers) {
            if (!row.contains(key)) continue;  // left to the lottery
            Sheet sheet(plan);
            for (const Json& thing : row[key]) {
                if (!thing.is_array() || thing.size() != 3) {
                    faults.Add(place + key, "is no [row, column, id]: " + thing.dump());
                    continue;
                }
                const FloorPlan::Thing t{thing[0], thing[1], thing[2]};
                if (!ids.at(table).contains(t.id)) {
                    faults.Add(place + key, "there is no " + std::string(table) + ": " + thing.dump());
                } else if (cells.find(plan.At(t.row, t.col)) == cells.npos) {
                    faults.Add(place + key, "cannot stand there: " + thing.dump());
                } else if (picture(t.id) < 0) {
                    faults.Add(place + key, "cannot be drawn on a floor: " + thing.dump());
                } else if (sheet(t.row, t.col) >= 0 ||
                           (table == std::string_view("trap") && items.contains({t.row, t.col}))) {
                    faults.Add(place + key, "lies under something else: " + thing.dump());
                } else {
                    sheet(t.row, t.col) = picture(t.id);
                    if (table == std::string_view("item")) items.emplace(t.row, t.col);
                    if (table == std::string_view("enemy")) plan.enemies.push_back(t);
                }
            }
            row[key] = sheet.ToText();
        }
    }
    return plans;
}

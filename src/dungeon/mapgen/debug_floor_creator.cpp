#include "dungeon/mapgen/debug_floor_creator.h"

#include "dungeon/actors/player.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/mapgen/map_builder.h"

namespace pelmora {

namespace {

constexpr int kMarginRow = 7, kMarginCol = 5;

// Cells are those of the text; blanks and * are wall.
struct Data {
    int32_t number;
    const char* map;
    Loc stairs, player;
    std::span<const int32_t> enemyIds = {};  // in rows of seven, the first one in front
};

constexpr int32_t kParade[] = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14};

constexpr Data kFloors[] = {
    {DebugFloorCreator::Opening,
     "..................\n..................\n..................\n..................\n..................\n"
     "..................\n..................\n..................\n..................\n..................\n"
     "..................\n..................\n..................\n..................\n..................",
     {0, 0},
     {10, 9}},
    {DebugFloorCreator::Expedition,
     ".~~~.......\n"
     ".~~........\n"
     "........~~~\n"
     "........~..\n"
     ".......~~..\n"
     "...........\n"
     "    ~+\n"
     "     +\n"
     "     +~~~~~~\n"
     "     +~~~~~~\n"
     "     +    ~~\n"
     "     +\n"
     "   .....\n"
     "   ~..~~~~~~\n"
     "   ~~.~.\n"
     "      ~\n"
     "      ~\n"
     "      ~~~~~~",
     {0, 5},
     {13, 5}},
    {DebugFloorCreator::Ending,
     "******************************\n"
     "  ******************************\n"
     "  ..............................\n"
     "  ..............................\n"
     "  ..............................\n"
     "  ..............................\n"
     "  ..............................\n"
     "  ..............................\n"
     "  ..............................\n"
     "  ..............................\n"
     "  ..............................\n"
     "  ..............................\n"
     "  ..............................",
     {0, 0},
     {6, 9},
     kParade},
};

Grid<char> CreateMap(std::string_view text) {
    const auto lines = SplitLines(text);
    const auto width = std::ranges::max(lines, {}, &std::string::size).size();
    Grid<char> map(int(lines.size()) + 2 * kMarginRow, int(width) + 2 * kMarginCol, '#');
    for (int row = 0; row < int(lines.size()); row++)
        for (int col = 0; col < int(lines[std::size_t(row)].size()); col++)
            if (const char c = lines[std::size_t(row)][std::size_t(col)]; c != ' ')
                map(row + kMarginRow, col + kMarginCol) = c;
    return map;
}

}  // namespace

FloorBuildResult DebugFloorCreator::CreateFloor(int32_t floorNumber, Player* player, const MasterGetter& masters,
                                                RandomBase& random, DungeonMapChipType mapChip) {
    constexpr Loc offset{kMarginRow, kMarginCol};
    const auto* data = std::ranges::find(kFloors, floorNumber, &Data::number);
    if (data == std::end(kFloors)) data = kFloors;
    if (player) player->UpdateHp(player->MaxHp());

    FloorBuildResult result;
    result.Floor = std::make_unique<Floor>(
        MapBuilder::BuildFixedFromDebugFloor(CreateMap(data->map), data->stairs + offset, random),
        int32_t(floorNumber == Expedition ? mapChip : DungeonMapChipType::Normal), FloorType::Bottom);
    result.PlayerLoc = data->player + offset;
    for (int i = 0; i < int(data->enemyIds.size()); i++)
        if (const auto* enemy = masters.FindEnemyMaster(data->enemyIds[std::size_t(i)]))
            result.Enemies.push_back({enemy, Loc{5 - i / 7, 6 + i % 7} + offset});
    return result;
}

}  // namespace pelmora

#include <gtest/gtest.h>

#include "dungeon/core/floor.h"
#include "dungeon/mapgen/fixed_floor_reader.h"
#include "dungeon/mapgen/map_builder.h"
#include "dungeon/mapgen/random_map_generator.h"
#include "dungeon/view/map_chips.h"

namespace pelmora {
namespace {

// Each row on a line of its own, after an empty one.
std::string ToText(const Grid<char>& grid) {
    std::string text;
    for (int row = 0; row < grid.Rows(); row++) {
        text += '\n';
        for (int col = 0; col < grid.Cols(); col++) text += grid(row, col);
    }
    return text;
}
Grid<char> FromText(std::string_view text) {
    const auto lines = SplitLines(text.substr(1));
    Grid<char> grid(int(lines.size()), int(lines[0].size()));
    for (int row = 0; row < grid.Rows(); row++)
        for (int col = 0; col < grid.Cols(); col++) grid(row, col) = lines[std::size_t(row)][std::size_t(col)];
    return grid;
}

MapData MakeMap(const RandomMapParams& params, int32_t waterRate, int32_t seed, int marginRow, int marginCol) {
    SeededRandom layout(seed);
    const auto grid = RandomMapGenerator::GenerateRandomMap(params, layout);
    auto water = XorshiftRandom::FromSeed(uint32_t(seed));
    return MapBuilder::Build(WithMargin(TrimMargin(grid).first, marginRow, marginCol), {}, waterRate, water);
}

TEST(RandomMap, IsTheSameForEverFromItsSeed) {
    const auto map = MakeMap({17, 36, 3, 2}, 25, 1, 1, 1);
    EXPECT_EQ(ToText(map.Data), R"(
#################################
###############..~###############
###############...###############
###############...###########~~~#
###############...###########...#
###############...###########~..#
#.~~~~#####++++...###########~..#
#~....#####+###...###########~~.#
#.....++++++###...###++++++++.~.#
#~~...#####+###...++++#######...#
#~....#####++++...###############
#.....++++++###~.~###############
#.....#########~~~###############
#....~###########################
#...~~###########################
#################################)");
    EXPECT_EQ(map.StairsLoc, (Loc{7, 4}));

    // Suspended runs and replays rest on these sums. They were found by a second program, written apart from this one.
    constexpr struct {
        int32_t rows, cols, rooms, digging, water;
        uint32_t sum;  // of 40 maps
    } kSizes[] = {{28, 28, 3, 3, 0, 917025877},
                  {36, 30, 5, 5, 8, 1953144136},
                  {40, 40, 7, 8, 15, 1214323822},
                  {48, 48, 10, 12, 30, 742856616},
                  {16, 44, 4, 4, 100, 2091749166}};
    for (const auto& size : kSizes) {
        uint32_t sum = 0;
        for (int32_t seed = 1; seed <= 40; seed++) {
            const auto many = MakeMap({size.rows, size.cols, size.rooms, size.digging}, size.water, seed, 5, 4);
            for (const char c : many.Data) sum = sum * 31 + uint32_t(c);
            sum = sum * 31 + uint32_t(many.StairsLoc.Row);
            sum = sum * 31 + uint32_t(many.StairsLoc.Col);
        }
        EXPECT_EQ(sum, size.sum) << size.rows << " x " << size.cols;
    }
}

TEST(DrawnMap, WaterJoinsARoomButNobodyStandsOnIt) {
    const auto drawing = FromText(R"(
#######
#.~.###
#.~.++#
#######)");
    auto random = XorshiftRandom::FromSeed(1);
    const auto drawn = MapBuilder::BuildFixed(drawing, Loc{1, 1}, random);
    ASSERT_EQ(drawn.Rooms.size(), 1u);
    EXPECT_EQ(drawn.Rooms[0].RoomCellLocs, (std::vector<Loc>{{1, 1}, {1, 3}, {2, 1}, {2, 3}}));
    EXPECT_EQ(drawn.Rooms[0].OuterEntrances, (std::vector<Loc>{{2, 4}}));
    EXPECT_EQ(MapBuilder::BuildFixedFromDebugFloor(drawing, Loc{1, 1}, random).Rooms.size(), 2u);
}

TEST(DrawnMap, IsReadWithWhatStandsOnItAndNothingThatCannot) {
    FixedFloorMaster master;
    //                 a corridor, its corner, a pond, stairs and the start
    master.MapData = "-1,-1,-1,-1,-1,-1\n-1,0,1,120,-1,-1\r\n-1,0,0,2,0,0\n-1,3,0,96,-1,0\n-1,-1,-1,-1,-1,x";
    master.EnemyData = "-1\n-1,4,-1,7\n\n-1,8,-1,-1\n";  // free; on the start; in the pond, which is allowed
    master.ItemData = "-1\n-1,17,75,-1\n-1,195\n-1,0";   // the last one would sink
    master.TrapData = "-1\n-1,2\n-1,-1,3\n0";            // under an item; free; in a wall
    const FixedFloorReader reader(master);
    EXPECT_EQ(reader.MapData.Map.Rows(), 3 + 2 * 10);
    EXPECT_EQ(ToText(reader.MapData.Map.PartialCopy(10, 3, 3, 7)), R"(
#...###
#...++#
#~..#+#)");
    EXPECT_EQ(reader.MapData.PlayerLoc, (Loc{10, 6}));
    EXPECT_EQ(reader.MapData.StairsLoc, (Loc{12, 6}));
    const auto list = [](const FixedFloorReader::Layer& layer) {
        std::string text = layer ? "" : "none";
        if (layer)
            for (const auto& [id, loc] : *layer) text += std::to_string(id) + loc.ToString() + " ";
        return text;
    };
    EXPECT_EQ(list(reader.Enemies), "5(10, 4) 9(12, 4) ");
    EXPECT_EQ(list(reader.Items), "202(10, 4) 515(10, 5) 0(11, 4) ");
    EXPECT_EQ(list(reader.Traps), "103(11, 5) ");
    EXPECT_EQ(list(reader.Tips), "none");
}

TEST(MappingModel, RemembersWhatWasSeen) {
    // 33 passage cells: a word is full and the next one begins.
    const auto drawing = FromText(R"(
########################################
#..+++++++++++++++++++++++++++++++++++.#
#.#####################################.
########################################)");
    auto random = XorshiftRandom::FromSeed(1);
    const auto build = [&](const std::vector<int32_t>& saved) {
        return std::make_unique<MapModel>(MapBuilder::BuildFixed(drawing, Loc{1, 1}, random), 0, FloorType::Normal,
                                          saved);
    };
    const auto map = build({});
    auto& record = *map->MappingModel;
    std::string said;
    Scope scope;
    scope += record.Visited.Subscribe([&](Loc loc) { said += loc.ToString(); });
    scope += record.RoomVisited.Subscribe([&](int32_t id) { said += "room " + std::to_string(id); });

    record.VisitPassage({1, 3}, true);  // blind
    EXPECT_EQ(said, "");
    record.VisitPassage({1, 3}, false);  // with the room's cell beside it, but not the wall in its corner
    EXPECT_EQ(said, "(1, 2)(1, 3)(1, 4)");
    EXPECT_FALSE(map->IsVisited({1, 2}));
    said.clear();
    record.VisitRoom(map->Rooms()[0], false);
    record.VisitRoom(map->Rooms()[0], false);
    EXPECT_EQ(said, "room 0");
    record.VisitPassage({1, 36}, false);
    EXPECT_EQ(record.ToInterruptionData(), (std::vector<int32_t>{3, 7, 1}));

    EXPECT_TRUE(build(record.ToInterruptionData())->IsVisited({1, 36}));
    EXPECT_FALSE(build({3})->IsVisited({1, 3}));  // of a floor that looked otherwise
    record.VisitAll();
    EXPECT_EQ(record.ToInterruptionData(), (std::vector<int32_t>{-1, -1, -1}));
    record.Clear();
    EXPECT_FALSE(map->IsVisited({1, 1}));
}

TEST(MapChips, FollowWhatLiesAround) {
    const char* const drawing = R"(
#######
#######
##...##
##.~~##
##....#
#######
#######)";
    auto random = XorshiftRandom::FromSeed(1);
    const MapModel map(MapBuilder::BuildFixed(FromText(drawing), Loc{2, 2}, random), 0, FloorType::Normal);
    VariationMapChipResolver plain(DungeonMapChipType(7), random);
    std::vector<int> chips;
    for (int row = 1; row < 6; row++)
        for (int col = 1; col < 7; col++) {
            const Loc loc{row, col};
            chips.push_back(map.IsWallCell(loc) ? MapChipUtils::GetWallMapChipNo(CollectNeighbors(map, loc, '#'), plain)
                            : map.IsWaterCell(loc) ? MapChipUtils::GetWaterMapChipNo(CollectNeighbors(map, loc, '~'))
                                                   : plain.GetFloorMapChipId());
        }
    EXPECT_EQ(chips, (std::vector<int>{24, 25, 25, 25, 26, 12,  //
                                       36, 0,  0,  0,  38, 12,  //
                                       36, 0,  16, 17, 72, 26,  //
                                       36, 0,  0,  0,  0,  38,  //
                                       48, 49, 49, 49, 49, 50}));
}

}  // namespace
}  // namespace pelmora

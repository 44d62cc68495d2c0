#include <gtest/gtest.h>

#include "dungeon/actors/character_map.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/geometry.h"
#include "dungeon/fixture.h"
#include "masterdata/status_type.h"

namespace pelmora {
namespace {

template <class Cells>
std::vector<Loc> List(const Cells& cells) {
    return {cells.begin(), cells.end()};
}

TEST(Loc, ListsKeepTheOrderInWhichEnemiesTryThem) {
    const Loc loc{5, 5};
    EXPECT_EQ(List(loc.Forwards8(Dir::N)),
              (std::vector<Loc>{{4, 5}, {4, 6}, {4, 4}, {5, 6}, {5, 4}, {6, 6}, {6, 4}, {6, 5}}));
    EXPECT_EQ(List(loc.Neighbors()),
              (std::vector<Loc>{{4, 4}, {4, 5}, {4, 6}, {5, 4}, {5, 6}, {6, 4}, {6, 5}, {6, 6}}));
    EXPECT_EQ(List(loc.Quad()), (std::vector<Loc>{{5, 5}, {6, 5}, {5, 6}, {6, 6}}));
}

TEST(Loc, ALargeBodyHasTwoCellsBeforeItOrOne) {
    const struct {
        Dir dir;
        std::vector<Loc> cells;
    } kCases[] = {{Dir::N, {{4, 5}, {4, 6}}}, {Dir::NE, {{4, 7}}}, {Dir::E, {{5, 7}, {6, 7}}}, {Dir::SE, {{7, 7}}},
                  {Dir::S, {{7, 5}, {7, 6}}}, {Dir::SW, {{7, 4}}}, {Dir::W, {{5, 4}, {6, 4}}}, {Dir::NW, {{4, 4}}}};
    for (const auto& [dir, cells] : kCases) EXPECT_EQ(List((Loc{5, 5}).FrontQuad(dir)), cells) << int(dir);
}

TEST(Loc, DirectionGoesByTheSignsAlone) {
    EXPECT_EQ((Loc{5, 5}).Toward({0, 6}), Dir::NE);
    EXPECT_EQ((Loc{5, 5}).Toward({5, 1}), Dir::W);
    EXPECT_EQ((Loc{5, 5}).Toward({5, 5}), Dir::N);
    EXPECT_EQ(Opposite(Dir::N), Dir::S);
    EXPECT_EQ(Loc::From((Loc{200, 7}).ToInterruptionData()), (Loc{200, 7}));
    const Loc same[] = {{0, 1}, {1, 0}};
    EXPECT_EQ(Loc::Zero.NearestLoc(same), same[0]);
    EXPECT_EQ(Loc::Zero.FarthestLoc(same), same[0]);
}

TEST(Loc, ALargeBodyFacesWithTheCellsThatAreNearest) {
    const auto north = CalcFrontQuad({3, 3}, {1, 4});
    EXPECT_EQ(north.Dir, Dir::N);
    EXPECT_EQ(std::vector<Loc>(north.Cells.begin(), north.Cells.end()), (std::vector<Loc>{{3, 4}, {3, 3}}));
    const auto corner = CalcFrontQuad({3, 3}, {6, 6});
    EXPECT_EQ(corner.Dir, Dir::SE);
    EXPECT_EQ(std::vector<Loc>(corner.Cells.begin(), corner.Cells.end()), (std::vector<Loc>{{4, 4}}));
}

// How often a test draws is what keeps replays in step.
TEST(Chance, DrawsOnlyWhereItsRuleSaysSo) {
    struct Counter : RandomBase {
        using RandomBase::NextUInt;
        uint32_t NextUInt() override { return draws++, value; }
        uint32_t value = 0;
        int draws = 0;
    } random;
    const auto count = [&](auto action) {
        random.draws = 0;
        action();
        return random.draws;
    };
    EXPECT_EQ(count([&] { EXPECT_FALSE(Utils::IsFire(0, random)); }), 0);
    EXPECT_EQ(count([&] { EXPECT_TRUE(Utils::IsFire(100, random)); }), 0);
    EXPECT_EQ(count([&] { EXPECT_TRUE(Utils::IsFire(1, random)); }), 1);
    EXPECT_EQ(count([&] { EXPECT_TRUE(Utils::IsFirePermyriad(10000, random)); }), 0);
    EXPECT_EQ(count([&] { EXPECT_TRUE(Utils::IsFirePermyriad(9999, random)); }), 1);
    EXPECT_EQ(count([&] { EXPECT_EQ(Utils::RandomRange(3, 3, random), 3); }), 1);
    EXPECT_EQ(count([&] { EXPECT_FALSE(Utils::ChooseWithCandidates({}, random)); }), 0);
    EXPECT_EQ(count([&] { (void)Utils::ChooseN(std::vector{1, 2, 3}, 2, random); }), 2);

    random.value = 99;  // the hundredth of a hundred
    const int32_t weights[] = {0, 60, 30};
    EXPECT_FALSE(Utils::ChooseWithPercent(weights, random));
    random.value = 0;
    EXPECT_EQ(Utils::ChooseWithPercent(weights, random), 1);  // a weight of 0 is never chosen
}

TEST(Extensions, TheLastOfEqualsWins) {
    const std::vector<std::pair<int, char>> list = {{1, 'a'}, {2, 'b'}, {1, 'c'}, {2, 'd'}};
    const auto key = [](const auto& item) { return item.first; };
    EXPECT_EQ(MinBy(list, key).second, 'c');
    EXPECT_EQ(MaxBy(list, key).second, 'd');
    EXPECT_EQ(DistinctBy(list, key), (std::vector{list[0], list[1]}));
    EXPECT_EQ(SplitLines("a\r\nb\n\nc"), (std::vector<std::string>{"a", "b", "", "c"}));
    EXPECT_EQ(CollectNotNull(std::vector<const char*>{nullptr, "a", nullptr}).size(), 1u);

    int calls = 0;
    const auto numbers = RepeatFunc(3, [&] { return ++calls; });
    EXPECT_EQ(calls, 0);
    EXPECT_EQ(std::vector(numbers.begin(), numbers.end()), (std::vector{1, 2, 3}));
}

TEST(Logger, KeepsTheLatest) {
    Logger logger;
    std::size_t kept = 0;
    const auto count = logger.ObserveWarningAdd().Subscribe([&](std::size_t now, bool) { kept = now; });
    for (int i = 1; i <= 12; i++) logger.LogWarning(std::to_string(i), true);
    EXPECT_EQ(logger.GetWarnings(), "3\n4\n5\n6\n7\n8\n9\n10\n11\n12");
    EXPECT_EQ(kept, 10u);
    EXPECT_EQ(logger.GetErrors(), "");
}

TEST(CharacterMap, ALargeBodyFillsFourCellsAndMovesOverItself) {
    TestMasters masters;
    masters.AddEnemy('Q', "Queen", 50, 5, 5).IsQuad = true;
    TestRun run({"#######", "#@....#", "#..Q..#", "#.....#", "#.....#", "#######"}, masters);
    auto& queen = run.First();
    CharacterMap map;
    map.Reset();
    map.Occupy(queen.Loc(), queen);
    EXPECT_TRUE(map.IsOccupied({3, 4}));
    EXPECT_TRUE(map.CanOccupyQuad({3, 3}, queen));
    EXPECT_FALSE(map.CanOccupyQuad({3, 3}, run.Sys.Player()));
    map.Move({2, 3}, {3, 3}, queen);
    EXPECT_TRUE(map.IsOccupiedQuad({3, 3}, queen));
    EXPECT_FALSE(map.IsOccupiedQuad({3, 4}, queen));
    EXPECT_TRUE(map.IsOccupiedQuadAny({4, 4}));
    EXPECT_FALSE(map.IsOccupiedQuadAny({1, 3}));
    EXPECT_FALSE(map.IsOccupied({2, 3}));
    EXPECT_EQ(map.GetCharacter({4, 4}), &queen);
    map.Reset();
    EXPECT_FALSE(map.IsOccupied({3, 3}));
    EXPECT_THROW(map.IsOccupied({0, 128}), std::out_of_range);
}

TEST(Status, ChangesThoseThatStandAgainstIt) {
    Status status;
    EXPECT_FALSE(status.Apply(StatusType::Sleep, {0}));
    EXPECT_TRUE(status.Apply(StatusType::HalfSpeed, {5}));
    EXPECT_TRUE(status.Apply(StatusType::DoubleSpeed, {5}));
    EXPECT_FALSE(status.Contains(StatusType::HalfSpeed));
    status.Apply(StatusType::Eyewash, {5});
    status.Apply(StatusType::Blindness, {1});
    EXPECT_FALSE(status.Contains(StatusType::Eyewash));
    status.ElapseTurn();  // sight comes back, and with it what was seen
    EXPECT_EQ(status.TryGetStatusOne(StatusType::Eyewash)->RemainingTurns(), Status::MaximumEffectiveTurns);

    Status copy;
    copy.Restore(status.ToInterruptionData());
    EXPECT_EQ(copy.ToInterruptionData(), status.ToInterruptionData());
    EXPECT_ANY_THROW(copy.Restore({0, 9, 8}));
}

TEST(Status, PoisonHurtsAtItsInterval) {
    Status status;
    status.Apply(StatusType::PersistentPoison, {8, 3, 10, 2});
    std::string hurts;
    for (int turn = 0; turn < 9; turn++, status.ElapseTurn())
        hurts += std::to_string(status.CalcPoisonDamage(45).value_or(0));
    EXPECT_EQ(hurts, "004004000");
}

}  // namespace
}  // namespace pelmora

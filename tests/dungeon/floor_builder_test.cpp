// Floors of the game as it ships.
#include <gtest/gtest.h>

#include <set>

#include "debug/dungeon_debug_hooks.h"
#include "debug/test_floors.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/dungeon_event.h"
#include "dungeon/mapgen/built_in_floors.h"
#include "dungeon/whole_run.h"
#include "masterdata/tables.h"
#include "savedata/player_act_type.h"

namespace pelmora {
namespace {

const MasterGetter& Getter() {
    static const MasterGetter getter(Masters());
    return getter;
}

struct Built {
    Built(const DungeonMaster& master, int32_t number, int32_t seed)
        : Run(master, Masters().Characters()[0], seed, XorshiftRandom::FromSeed(uint32_t(seed))) {
        Run.FloorNumber = number;
        Result = FloorBuilder(Run, Getter(), Items).Build();
    }
    std::string Text() const {
        std::string text;
        for (int row = 0; row < Result.Floor->Rows(); row++)
            for (int col = 0; col < Result.Floor->Cols(); col++) text += Result.Floor->GetCell({row, col});
        return text + Result.Floor->StairsLoc().ToString();
    }
    Dungeon Run;
    DungeonItemFactory Items;
    FloorBuildResult Result;
};

// Whether somebody who cannot swim gets there.
bool CanReach(const Floor& floor, Loc from, Loc to) {
    std::set<std::pair<int, int>> seen{{from.Row, from.Col}};
    std::vector<Loc> open{from};
    while (!open.empty()) {
        const Loc loc = Pop(open);
        if (loc == to) return true;
        for (const Loc next : loc.Neighbors())
            if (floor.CanAdvance(loc, next, false) && seen.insert({next.Row, next.Col}).second) open.push_back(next);
    }
    return false;
}

TEST(FloorBuilder, EveryFloorOfTheGameCanBeLeft) {
    int houses = 0;
    for (const auto& dungeon : Masters().Dungeons())
        for (int32_t number = 1; number <= dungeon.FloorCount; number++) {
            const auto& setting = Getter().GetFloorSettingMasterOrDefault(dungeon.FloorId + number - 1);
            for (int32_t seed = 1; seed <= (setting.FixedFloorId ? 1 : 20); seed++) {
                const Built built(dungeon, number, seed * 7919);
                const auto& [floor, player, enemies, items, traps, tips, areTrapsDiscovered] = built.Result;
                SCOPED_TRACE(testing::Message()
                             << "dungeon " << dungeon.Id << ", floor " << number << ", seed " << seed * 7919);
                ASSERT_NE(player, floor->StairsLoc());
                if (dungeon.DungeonType != DungeonType::Puzzle)
                    ASSERT_TRUE(CanReach(*floor, player, floor->StairsLoc()));

                std::set<int32_t> taken;
                for (const auto& enemy : enemies) {
                    ASSERT_NE(enemy.Loc, player);
                    ASSERT_FALSE(floor->IsWallCell(enemy.Loc));
                    ASSERT_TRUE(taken.insert(enemy.Loc.ToInterruptionData()).second);
                }
                taken.clear();
                for (const auto& item : items) ASSERT_TRUE(taken.insert(item->Loc.ToInterruptionData()).second);
                for (const auto& trap : traps) ASSERT_TRUE(taken.insert(trap.Loc.ToInterruptionData()).second);
                if (setting.FixedFloorId) continue;
                ASSERT_FALSE(taken.contains(floor->StairsLoc().ToInterruptionData()));

                auto* house = floor->GetEnemyHouseRoom();
                houses += house != nullptr;
                if (number > 1) continue;
                ASSERT_FALSE(floor->Rooms().size() > 1 && floor->IsSameRoom(player, floor->StairsLoc()));
                ASSERT_FALSE(house && house->IsInside(player));
                ASSERT_LE(
                    std::ranges::count_if(enemies, [&](const auto& e) { return floor->IsSameRoom(e.Loc, player); }), 1);
            }
        }
    EXPECT_GT(houses, 20);
}

TEST(FloorBuilder, ASuspendedRunGetsItsMapAgainWithoutADraw) {
    for (const auto& [id, number] : {std::pair{2, 9}, {3, 15}, {1, 1}}) {
        Built built(*Masters().GetDungeon(id), number, INT32_MAX);  // the floor's seed wraps around
        auto& record = *built.Result.Floor->MappingModel;
        record.VisitRoom(built.Result.Floor->Rooms()[0], false);
        const auto state = built.Run.Random.SaveState();
        const auto text = built.Text();
        auto again = FloorBuilder(built.Run, Getter(), built.Items).Restore(record.ToInterruptionData());
        EXPECT_EQ(again->MappingModel->ToInterruptionData(), record.ToInterruptionData());
        EXPECT_EQ(built.Run.Random.SaveState(), state);
        built.Result.Floor = std::move(again);
        EXPECT_EQ(built.Text(), text);
    }
}

TEST(FloorBuilder, ADrawnFloorHoldsWhatWasDrawn) {
    const Built built(*Masters().GetDungeon(1), 2, 1);
    const auto& result = built.Result;
    EXPECT_EQ(result.PlayerLoc, (Loc{12, 5}));
    EXPECT_EQ(result.Floor->StairsLoc(), (Loc{14, 21}));
    ASSERT_EQ(result.Enemies.size(), 2u);
    EXPECT_EQ(result.Enemies[1].Master->Id, 1);  // row by row
    EXPECT_EQ(result.Enemies[1].Loc, (Loc{11, 13}));
    ASSERT_EQ(result.FieldItems.size(), 2u);
    EXPECT_EQ(result.FieldItems[0]->Item->MasterId(), 400);
    EXPECT_EQ(result.FieldTips.size(), 2u);
}

TEST(FloorBuilder, ADungeonSaysWhatIsKnownInIt) {
    auto master = *Masters().GetDungeon(2);
    const auto known = [&](DungeonUnidentifiableItemType type) {
        master.UnidentifiableItemType = type;
        const Dungeon run(master, Masters().Characters()[0], 1, XorshiftRandom::FromSeed(1));
        std::string kinds;
        for (int kind = 1; kind <= 10; kind++)
            if (IsIdentified(run.GetItemIdentificationFlags(), ItemCategoryType(kind))) kinds += std::to_string(kind);
        return kinds;
    };
    using enum DungeonUnidentifiableItemType;
    EXPECT_EQ(known(None), "12345678910");
    EXPECT_EQ(known(Wand_Potion), "123468910");
    EXPECT_EQ(known(Wand_Potion_Weapon_Shield_Accessory_Magic), "34810");
}

FloorBuildResult BuildOfProgram(int32_t number) {
    auto random = XorshiftRandom::FromSeed(1);
    DungeonItemFactory items;
    if (number > DebugFloorCreator::Expedition) return CreateTestFloor(number, nullptr, Getter(), items, random);
    return DebugFloorCreator::CreateFloor(number, nullptr, Getter(), items, random, DungeonMapChipType::Forest);
}

TEST(FloorBuilder, KnowsTheFloorsOfTheStory) {
    const auto opening = BuildOfProgram(DebugFloorCreator::Opening),
               expedition = BuildOfProgram(DebugFloorCreator::Expedition);
    EXPECT_EQ(opening.Floor->Rows(), 29);
    EXPECT_EQ(opening.Floor->Cols(), 28);
    EXPECT_EQ(opening.PlayerLoc, (Loc{17, 14}));
    EXPECT_EQ(expedition.Floor->MapChipId, int32_t(DungeonMapChipType::Forest));
    EXPECT_TRUE(CanReach(*expedition.Floor, expedition.PlayerLoc, expedition.Floor->StairsLoc()));
    EXPECT_EQ(Built(Masters().Dungeons()[0], DebugFloorCreator::Ending, 1).Result.Enemies.size(), 14u);
}

// Items, traps, who is there, who of them sleeps.
TEST(TestFloors, HoldWhatIsToBeTried) {
    constexpr struct {
        int32_t number;
        std::array<std::size_t, 4> counts;
    } kFloors[] = {{-1, {11, 0, 3, 0}},  {-2, {6, 0, 1, 0}},  {-3, {0, 0, 10, 6}},  {-4, {3, 2, 6, 5}},
                   {-5, {3, 1, 16, 16}}, {-8, {11, 0, 2, 0}}, {-9, {0, 0, 1, 0}},   {-11, {2, 0, 2, 2}},
                   {-12, {0, 0, 2, 0}},  {-13, {0, 0, 1, 0}}, {0, {28, 12, 37, 37}}};
    for (const auto& [number, counts] : kFloors) {
        const auto built = BuildOfProgram(number);
        const auto asleep =
            std::ranges::count_if(built.Enemies, [](const auto& who) { return who.Status.has_value(); });
        EXPECT_EQ(
            (std::array{built.FieldItems.size(), built.FieldTraps.size(), built.Enemies.size(), std::size_t(asleep)}),
            counts)
            << number;
    }
    const auto catalogue = BuildOfProgram(-10);
    for (const auto& item : Masters().Items()) {
        using enum ItemCategoryType;
        const bool isShown = item.Type != Crystal && item.Type != ExpeditionTicket && item.Type != Headgear;
        const auto isIt = [&](const FieldItemRef& each) { return each->Item->MasterId() == item.Id; };
        EXPECT_EQ(std::ranges::any_of(catalogue.FieldItems, isIt), isShown) << item.Name;
    }
    for (const auto& trap : Masters().Traps())
        EXPECT_EQ(std::ranges::count(catalogue.FieldTraps, &trap, &Placed<TrapMaster>::Master), trap.Id < 150 ? 3 : 0);
    for (const auto& item : catalogue.FieldItems) ASSERT_TRUE(catalogue.Floor->IsRoomCell(item->Loc));
    for (const auto& trap : catalogue.FieldTraps) ASSERT_TRUE(catalogue.Floor->IsRoomCell(trap.Loc));
    for (const auto& who : catalogue.Enemies) ASSERT_TRUE(catalogue.Floor->IsRoomCell(who.Loc));
}

void GoToTestFloor(WholeRun& run, int32_t number) {
    DungeonDebugHooks{run.Sys}.Debug_MoveDebugFloor(number);
    run.Idle();
}

TEST(TestFloors, CanBePlayed) {
    for (int32_t number = 0; number >= -13; number--) {
        SCOPED_TRACE(number);
        WholeRun run(Masters(), 2, 1);
        GoToTestFloor(run, number);
        ASSERT_EQ(run.Sys.Dungeon().FloorNumber, number);
        ASSERT_TRUE(run.IsAsked());
        for (int turn = 0; turn < 5 && run.IsAsked(); turn++) run.Do({PlayerActType::Stay, Dir::S});
    }
}

TEST(TestFloors, AWitchCallsADevilAndHeLeaves) {
    WholeRun run(Masters(), 2, 1);
    GoToTestFloor(run, -3);
    const auto& npcs = run.Sys.GetEnemies();
    const auto witch = std::ranges::find_if(npcs, [](const Enemy* who) { return who->Name() == "魔女"; });
    ASSERT_NE(witch, npcs.end());
    run.Sys.Player().UpdateLoc((*witch)->Loc() + Loc{1, 0});
    run.Sys.Player().Dir = Dir::N;
    const auto figures = run.Sys.Global.KinetraView->Children().size();
    const auto camera = DungeonEvent::GetCameraPlace(run.Sys);
    const auto start = run.Engine.Now();
    run.Do({PlayerActType::Attack, Dir::N});
    EXPECT_GT(run.Engine.Now() - start, TimeSpan::FromSeconds(12));
    EXPECT_EQ(run.Sys.Global.KinetraView->Children().size(), figures);
    EXPECT_EQ(DungeonEvent::GetCameraPlace(run.Sys), camera);
}

}  // namespace
}  // namespace pelmora

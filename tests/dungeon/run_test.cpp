#include <gtest/gtest.h>

#include "dungeon/fixture.h"
#include "dungeon/whole_run.h"
#include "masterdata/tables.h"
#include "savedata/player_act_type.h"

namespace pelmora {
namespace {

TEST(WholeRun, WhateverIsDoneTheTurnsGoOnAndTheStairsCanBeReached) {
    const auto& masters = pelmora::Masters();
    Wanderer wanderer(1);
    int floors = 0, turns = 0;
    for (uint32_t seed = 1; floors < 200 || turns < 50000; seed++, floors++) {
        const auto& dungeon = masters.Dungeons()[seed % masters.Dungeons().size()];
        const int32_t floor = 1 + int32_t(seed * 7) % dungeon.FloorCount;
        SCOPED_TRACE("dungeon " + std::to_string(dungeon.Id) + ", floor " + std::to_string(floor) + ", seed " +
                     std::to_string(seed));
        WholeRun run(masters, dungeon.Id, seed, floor);
        const Loc stairs = run.Sys.Floor().StairsLoc();
        ASSERT_TRUE(dungeon.IsPuzzle() || run.WayTo(stairs) || run.Sys.Player().Loc() == stairs);
        for (int i = 0; i < 250 && run.IsAsked(); i++, turns++) {
            if (i % 10 == 0) run.Sys.Player().Revive();  // or it would not get far
            run.Do(wanderer.Choose(run));
        }
    }
}

// The expected end holds for every build. It changes with the rules and with the order in which they draw, and then old
// replays and suspended runs lose their way, too.
TEST(WholeRun, TheSameScriptHasTheSameEndHoweverLongThePlayerThinks) {
    const auto masters = SmallCellar().Build();
    for (const int thinking : {0, 7}) {
        WholeRun run(*masters, 1, 2026);
        int32_t commands = 0, eaten = 0;
        for (; run.IsAsked() && commands < 5000; commands++) {
            for (int i = 0; i < thinking * (commands % 3); i++) run.Tick();
            const auto command = Script(run);
            const auto item = run.Sys.Player().GetItem(command.Arg1);
            eaten += item && item->IsType(ItemCategoryType::Food);
            run.Do(command);
        }
        ASSERT_TRUE(run.Sys.Result());
        const auto& end = *run.Sys.Result();
        EXPECT_EQ(end.ResultType, DungeonResultType::GameOver);
        EXPECT_TRUE(run.Sys.Player().EquippedWeapon);
        EXPECT_EQ(Format("{0} commands, {1} turns, floor {2}, level {3}, {4} eaten, next draw {5}", commands,
                         end.DungeonTurnCount, end.FloorNumber, run.Sys.Player().LevelValue(), eaten,
                         run.Sys.Random().NextUInt()),
                  "228 commands, 229 turns, floor 3, level 2, 2 eaten, next draw 3877886325");
    }
}

TEST(WholeRun, AFallThroughAPitStoresTheLapOfATimeAttack) {
    WholeRun run(Masters(), 10, 5);
    for (int tick = 0; tick < 20 * kTicksPerSecond; tick++) run.Tick();
    const auto pit = std::ranges::find(Masters().Traps(), "pit", &TrapMaster::ImageName);
    run.Sys.FieldTraps.push_back(std::make_shared<FieldTrap>(*pit, run.Sys.Player().Loc(), run.Sys));
    run.Do({PlayerActType::FireTrapByFootCommand});
    ASSERT_EQ(run.Sys.Dungeon().FloorNumber, 2);
    EXPECT_GE(run.Sys.Dungeon().LapRecordsSeconds[0], 20);
}

TEST(WholeRun, DownTheStairsOfTheOldCellar) {
    WholeRun run(Masters(), 2, 5);
    for (int turns = 0; run.IsAsked() && turns < 3000; turns++) {
        run.Sys.Player().Revive();
        const auto way = run.WayTo(run.Sys.Floor().StairsLoc()).value_or(Dir(turns % 8));
        const bool isBlocked = run.Sys.FindEnemy(run.Sys.Player().Loc().Forward(way));
        run.Do({isBlocked ? PlayerActType::Attack : PlayerActType::Move, way});
    }
    ASSERT_TRUE(run.Sys.Result());
    EXPECT_EQ(run.Sys.Result()->ResultType, DungeonResultType::GameClear);
    EXPECT_EQ(run.Sys.Result()->FloorNumber, 10);
}

}  // namespace
}  // namespace pelmora

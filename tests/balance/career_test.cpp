// The figures themselves are read from tools/balance; these runs only show that the tool still plays and counts.
#include <gtest/gtest.h>

#include "balance/report.h"
#include "balance/sensible_player.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/room_changes.h"
#include "dungeon/fixture.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "masterdata/tables.h"

namespace pelmora::balance {
namespace {

TEST(Career, GetsPastTheFirstBossesAndDependsOnItsSeedAlone) {
    const auto masters = LoadTables("en");
    const auto play = [&](uint32_t seed) { return Career(masters, seed).Play(4); };
    const auto runs = play(1);
    EXPECT_EQ(runs.back().DungeonId, 4);
    EXPECT_TRUE(runs.back().IsClear() && runs.back().HasMetBoss);
    EXPECT_EQ(Summarize(play(1), 1, *masters), Summarize(runs, 1, *masters));
    EXPECT_NE(Summarize(play(2), 1, *masters), Summarize(runs, 1, *masters));
}

TEST(Report, CountsFirstTriesAndLeavesBossesOutOfTheWorstFloors) {
    const auto fall = [](int32_t number, int32_t floor, int32_t enemyId) {
        return RunReport{.DungeonId = 8,
                         .Try = number,
                         .Result = DungeonResultType::GameOver,
                         .Floor = floor,
                         .Cause = {CauseType::Enemy, enemyId},
                         .HasMetBoss = floor == 15};
    };
    const auto text = Summarize(
        {{.DungeonId = 8, .Try = 1}, fall(1, 15, 19), fall(2, 15, 19), fall(3, 15, 19), fall(1, 3, 1), fall(2, 4, 1)},
        3, Masters());
    for (const auto* part : {"20-40\n  measured                          33\n", "1 of 3 careers end the story",
                             "floors 3 and 4, bosses aside: 40 %", "Lord Grumbelly 3; Dough Slime 2\n"})
        EXPECT_NE(text.find(part), std::string::npos) << part << " is not in\n" << text;
}

// It would bias every figure if the player knew more than the screen tells.
TEST(SensiblePlayer, ChoosesAlikeWhateverIsHidden) {
    const auto walk = [](bool hasSecrets) {
        TestMasters masters;
        masters.AddItem(2, "Tea", ItemCategoryType::Potion, Skill{SkillType::CureHp, {50}});
        masters.Others.Trap = {{.Id = 1}};
        TestRun run({"###############", hasSecrets ? "#>g+++.@..+++.#" : "#..+++.@..+++>#", "######....#####",
                     "###############"},
                    masters);
        OnRoomEntering(*run.Sys.Floor().FindRoom({1, 7}), {1, 7}, run.Sys);
        if (hasSecrets) {
            run.Lay(2, {1, 13})->ResetDiscovered();
            run.Sys.FieldTraps.push_back(std::make_shared<FieldTrap>(run.Masters->Traps()[0], Loc{1, 6}, run.Sys));
            run.First().ApplyStatus(StatusType::Sleep);
        }
        SensiblePlayer player;
        for (int step = 0; step < 3; step++) run.Do(player.Choose(run.Sys));
        return run.Sys.Player().Loc();
    };
    EXPECT_EQ(walk(false), (Loc{1, 4}));
    EXPECT_EQ(walk(true), (Loc{1, 4}));
}

}  // namespace
}  // namespace pelmora::balance

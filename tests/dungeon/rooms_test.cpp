// Who and what is in a room, and when the player sees it.
#include <gtest/gtest.h>

#include "dungeon/core/floor.h"
#include "dungeon/core/run/enemy_changes.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/fixture.h"
#include "dungeon/view/motion.h"
#include "engine/puppet.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "savedata/player_act_type.h"

namespace pelmora {
namespace {

TEST(Room, AnEnemyHouseWakesAsOneAndOnlyOnce) {
    TestRun run({"#########", "#@.++...#", "#####...#", "#########"});
    auto& room = run.Sys.Floor().Rooms().back();
    room.IsEnemyHouse = true;
    auto& enemy = run.Sys.AddEnemy(EnemyFactory::Create(run.Sys, *run.Masters->GetEnemy('g'), {2, 7}));
    enemy.ApplyStatus(StatusType::LightSleep);
    auto& sleeper = run.Sys.AddEnemy(EnemyFactory::Create(run.Sys, *run.Masters->GetEnemy('s'), {1, 7}));
    sleeper.ForceApplyStatus(StatusType::DeepSleep, 99);
    const auto count = [&] { return std::ranges::count(run.Log(), "EnemyHouse"); };
    run.Play("move E, move E, move E");
    EXPECT_EQ(count(), 0);
    run.Play("move E");
    EXPECT_EQ(count(), 1);
    EXPECT_FALSE(enemy.IsStatusSleepFamily());
    EXPECT_EQ(enemy.Loc(), (Loc{2, 7}));  // it doesn't act in the turn that wakes it
    EXPECT_EQ(sleeper.View().State(), Motion::Sleep);
    run.Play("move W, move E");
    EXPECT_EQ(count(), 1);
}

TEST(Room, SleepersMayWakeWhenThePlayerComesIn) {
    const struct {
        DungeonType type;
        StatusType sleep;
        int32_t percent;
        bool isAwake;
    } kCases[] = {{DungeonType::Normal, StatusType::LightSleep, 100, true},
                  {DungeonType::Normal, StatusType::LightSleep, 0, false},
                  {DungeonType::Normal, StatusType::DeepSleep, 100, false},
                  {DungeonType::Puzzle, StatusType::DeepSleep, 0, true}};
    for (const auto& c : kCases) {
        TestMasters masters;
        masters.Dungeon.DungeonType = c.type;
        masters.Setting.EnemyWakeUpProbabilityOnRoomEntered = c.percent;
        TestRun run({"############", "#@+.......s#", "############"}, masters);
        run.First().ApplyStatus(c.sleep);
        run.Play("move E, move E");
        EXPECT_EQ(!run.First().IsStatusSleepFamily(), c.isAwake) << int(c.type) << int(c.sleep) << c.percent;
    }
}

TEST(Occupants, SomebodyComesNowAndThenOutOfSight) {
    TestMasters masters;
    masters.Setting.EnemyPopupTurns = 3;
    masters.Setting.EnemyPopupCountThreshold = 1;
    masters.Others.FloorEnemy = {{.Id = 1, .SettingId = 1, .EnemyId = 's', .Probability = 1}};
    std::vector<std::string> floor = {"####################", "#@.+...............#"};
    for (int i = 0; i < 10; i++) floor.push_back("#..#...............#");
    floor.push_back(floor[0]);
    TestRun run(floor, masters);
    run.Play("step, step");
    EXPECT_TRUE(run.Sys.GetEnemies().empty());
    for (int i = 0; i < 20 && run.Sys.GetEnemies().empty(); i++) run.Play("step");
    ASSERT_EQ(run.Sys.GetEnemies().size(), 1u);
    EXPECT_FALSE(run.First().Visible());
    EXPECT_GE(run.First().Loc().Row, 7);
    run.Play("step, step, step, step");
    EXPECT_EQ(run.Sys.GetEnemies().size(), 1u);
}

TEST(Occupants, AMimicLiesAmongTheItems) {
    TestMasters masters;
    masters.AddItem(40, "Bun", ItemCategoryType::Food);
    masters.AddEnemy('m', "Breadbox", 10, 1, 1).Skill = Skill{SkillType::Mimic};
    TestRun run({"#####", "#@..#", "#####"}, masters);
    const auto bait = run.Lay(40, {1, 2});
    bait->Item->MimicEnemyId = 'm';
    run.Play("move E");
    EXPECT_EQ(run.Draw()[1], "#@m.#");
    EXPECT_TRUE(run.Sys.FieldItems.empty());
    EXPECT_EQ(run.Log().front(), "ActPlayerEncounterMimic.PlacementSuccessFormat Breadbox");
}

TEST(Occupants, AStairsKeeperThatIsBeatenLeavesTheStairs) {
    TestMasters masters;
    masters.AddEnemy('k', "Keeper", 1, 1, 0).ImageId = 51;
    TestRun run({"######", "#@k>.#", "######"}, masters);
    const auto shown = run.Sys.Floor().StairsVisible.Value();
    run.Sys.Floor().HideStairsCrystal();
    run.Play("attack E");
    EXPECT_EQ(run.Sys.Floor().StairsVisible.Value(), shown);

    TestRun bossRun({"######", "#@k>.#", "######"}, masters);
    bossRun.Sys.Floor().HideStairs();
    bossRun.Play("attack E");
    EXPECT_FALSE(bossRun.Sys.Floor().IsStairsVisible());
}

// As a resumed run does, which looks around from where it stands.
TEST(Sight, APassageCellShowsItsSurroundingsHoweverItIsReached) {
    for (const bool isSwapped : {false, true}) {
        TestMasters masters;
        masters.AddItem(40, "Bun", ItemCategoryType::Food);
        masters.AddItem(70, "Swap Wand", ItemCategoryType::Wand, Skill{SkillType::SwapLoc});
        TestRun run({"########", "#.@+++.#", "########"}, masters);
        const Loc goal{1, isSwapped ? 4 : 3};
        const auto bun = run.Lay(40, goal.Forward(Dir::E));
        bun->ResetDiscovered();
        if (isSwapped) PlaceEnemy('s', goal, Dir::S, false, run.Sys);
        run.Do({isSwapped ? PlayerActType::UseOwnItem : PlayerActType::Move, Dir::E, run.Give(70)->Id});
        ASSERT_EQ(run.Sys.Player().Loc(), goal);
        EXPECT_TRUE(run.Sys.Floor().MappingModel->IsVisitedPassage(bun->Loc));
        EXPECT_TRUE(bun->IsDiscovered);
    }
}

TEST(Sight, ARoomIsSeenWholeAndAPassageOnlyNearby) {
    TestMasters masters;
    masters.AddItem(40, "Bun", ItemCategoryType::Food);
    TestRun run({"###########", "#@..+++...#", "#...###..s#", "###########"}, masters);
    auto& slime = run.First();
    slime.ForceApplyStatus(StatusType::Sleep, 999);
    run.Lay(40, {1, 3});
    UpdateEnemyVisible(run.Sys);
    EXPECT_FALSE(slime.Visible());
    RevealFloorEnemyAll(run.Sys);
    EXPECT_TRUE(slime.Visible());
    run.Sys.Player().ApplyStatus(StatusType::Blindness, {5});
    EXPECT_FALSE(slime.Visible());
    EXPECT_FALSE(run.Sys.FieldItems[0]->Visible);
    run.Sys.Player().RemoveStatus(StatusType::Blindness);
    EXPECT_TRUE(slime.Visible());
    EXPECT_TRUE(run.Sys.FieldItems[0]->Visible);
    run.Sys.Player().RemoveStatus(StatusType::RevealEnemy);
    run.Sys.Player().UpdateLoc({1, 6});
    UpdateEnemyVisible(run.Sys);
    EXPECT_FALSE(slime.Visible());
    ForgetMinimap(run.Sys);
    EXPECT_FALSE(run.Sys.FieldItems[0]->IsDiscovered);  // it lies in the room that was left
    run.Sys.Player().UpdateLoc({1, 7});
    UpdateEnemyVisible(run.Sys);
    EXPECT_TRUE(slime.Visible());
}

TEST(Sight, AFastEnemyIsSeenAsSoonAsItIsInTheRoom) {
    TestRun run({"#################", "#@.........++++s#", "#..........######", "#################"});
    auto& slime = run.First();
    slime.ForceApplyStatus(StatusType::DoubleSpeed, 99);
    slime.FollowLoc = Loc{1, 10};
    UpdateEnemyVisible(run.Sys);
    for (int turns = 0; turns < 3; turns++) {
        run.Play("step");
        EXPECT_EQ(slime.Visible(), IsVisibleFromPlayer(slime.Loc(), run.Sys.Player().Loc(), run.Sys)) << run.Draw()[1];
    }
    EXPECT_TRUE(slime.Visible());
}

TEST(Sight, GhostsAreSeenAsLongAsEyewashLasts) {
    TestMasters masters;
    masters.AddEnemy('h', "Ghost", 9, 1, 1).ImageId = 42;
    TestRun run({"#####", "#@.h#", "#####"}, masters);
    const auto alpha = [&] { return run.First().View().Root()->Tint.a; };
    EXPECT_EQ(alpha(), 0);
    run.Sys.Player().ApplyStatus(StatusType::Eyewash, {9});
    EXPECT_EQ(alpha(), 1);
    run.Sys.Player().RemoveStatus(StatusType::Eyewash);
    EXPECT_EQ(alpha(), 0);
}

}  // namespace
}  // namespace pelmora

// How turns, rooms, floors and runs begin and end.
#include <gtest/gtest.h>

#include "app/dungeonpage/help_manager.h"
#include "dungeon/core/play_timer.h"
#include "dungeon/fixture.h"
#include "dungeon/view/key_pad.h"

namespace pelmora {
namespace {

// Plays on until the player is asked or the run has ended.
void Wait(TestRun& run) {
    for (int left = 3600; run.Sys.State() != GameState::WaitInput && !run.Sys.RunTask().IsCompleted(); left--) {
        ASSERT_GT(left, 0) << "state " << int(run.Sys.State());
        run.Tick();
    }
}

TEST(TurnRules, HungerAndHealingAddUpToWholePoints) {
    SatietyUpdater hunger(10);
    std::string lost;
    for (int turn = 0; turn < 20; turn++) lost += char('0' + hunger.Update(1.5f));
    EXPECT_EQ(lost, "00000010000001000001");
    EXPECT_EQ(SatietyUpdater(10, 9000).Update(0.999f), 0);

    HpNaturalHealingUpdater healing(350, 100, 0);
    EXPECT_EQ(healing.NextTurn(), 3);
    EXPECT_EQ(healing.NextTurn(), 4);
    healing.UpdateMaxHp(50);
    EXPECT_EQ(healing.NextTurn(), 0);
    EXPECT_EQ(healing.HpFraction, 500);
}

TEST(PlayTimer, CountsOnlyWhatIsPlayed) {
    PlayTimer timer(120);
    const auto play = [&](int seconds) {
        for (int i = 0; i < seconds * kTicksPerSecond; i++) timer.Tick();
        return timer.ElapsedSeconds();
    };
    EXPECT_EQ(play(5), 0);  // not begun
    timer.Start();
    EXPECT_EQ(play(5), 125);
    timer.Pause();
    timer.Start();  // only Continue ends a pause
    EXPECT_EQ(play(5), 125);
    timer.Continue();
    EXPECT_EQ(play(5), 130);
}

TEST(Turn, ThePlayerLooksAtTheWeakestNewcomer) {
    TestMasters masters;
    for (const char letter : {'s', 'g'})
        masters.Enemies[letter].StrategyId = StrategyType::NormalButCannotDirectAttack;  // a blow would turn it, too
    TestRun run({"#######", "#s...g#", "#.....#", "#..@..#", "#######"}, masters);
    run.Sys.Player().Dir = Dir::S;
    run.Play("step");
    EXPECT_EQ(run.Sys.Player().Dir, Dir::NW);  // a slime has less to lose than a giant
    run.Sys.Player().Dir = Dir::S;
    run.Play("step");
    EXPECT_EQ(run.Sys.Player().Dir, Dir::S);  // nobody is new
}

TEST(Turn, ErrorsEndTheRunInsteadOfHoldingItForEver) {
    TestRun run({"###", "#@#", "###"});
    run.Sys.StartCoroutine([]() -> Routine {
        co_await NextFrame();
        throw std::runtime_error("no such floor");
    }());
    EXPECT_THROW(run.Tick(), std::runtime_error);
    EXPECT_EQ(run.Sys.State(), GameState::None);
}

TEST(Log, ALineWithAPlaceholderTooManyGoesUnsaid) {
    TestRun run({"###", "#@#", "###"});
    run.Sys.Msg().Localize = FormatAll;
    run.Sys.Message("{0} meets {1}", "Rusk");
    run.Sys.Message("{0} is alone", "Rusk");
    EXPECT_EQ(run.Log(), std::vector<std::string>{"Rusk is alone"});
}

TEST(Room, AnEnemyHouseWakesAsOneAndOnlyOnce) {
    TestRun run({"#########", "#@.++...#", "#####...#", "#########"});
    auto& room = run.Sys.Floor().Rooms().back();
    room.IsEnemyHouse = true;
    auto& enemy = run.Sys.AddEnemy(EnemyFactory::Create(run.Sys, *run.Masters->GetEnemy('g'), {2, 7}));
    enemy.ApplyStatus(StatusType::LightSleep);
    const auto count = [&] { return std::ranges::count(run.Log(), "EnemyHouse"); };
    run.Play("move E, move E, move E");
    EXPECT_EQ(count(), 0);
    run.Play("move E");
    EXPECT_EQ(count(), 1);
    EXPECT_FALSE(enemy.IsStatusSleepFamily());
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

// ── by key

struct Hand {
    explicit Hand(TestRun& run) : _run(run) {
        run.Sys.KeyPad().Now = [this] { return Touches; };
    }
    Loc Hold(Dir dir, int seconds = 5) {  // where that leads
        Touches.Held = dir;
        for (int i = 0; i < seconds * kTicksPerSecond; i++) _run.Tick();
        Touches = {};
        _run.Tick();
        Wait(_run);
        return _run.Sys.Player().Loc();
    }
    KeyPad::Touches Touches;

private:
    TestRun& _run;
};

TEST(Dash, FollowsAPassageAndStopsWhereSomethingIsToBeSeen) {
    const std::vector<std::string> floor = {"############", "#@##########", "#.+++#######", "####+#######",
                                            "####+++++..#", "#########..#", "############"};
    const auto dash = [&](bool isAutomatic) {
        TestRun run(floor);
        run.Play("move S");
        run.Sys.KeyPad().ToggleDashButton();
        run.Sys.KeyPad().IsAIDashMode = isAutomatic;
        Hand hand(run);
        return hand.Hold(Dir::E);
    };
    EXPECT_EQ(dash(false), (Loc{4, 8}));
    EXPECT_EQ(dash(true), (Loc{4, 9}));  // this one looks into the room
}

TEST(Keys, TurningCostsNoTurnAndWalkingGoesOnWhileHeld) {
    TestRun run({"#########", "#@......#", "#########"});
    Hand hand(run);
    hand.Touches.IsTurn = true;
    hand.Touches.Pointed = Dir::E;
    for (int i = 0; i < 10; i++) run.Tick();
    EXPECT_EQ(run.Sys.State(), GameState::ChangeInDirection);
    hand.Touches = {};
    run.Tick();
    EXPECT_EQ(run.Sys.Player().Dir, Dir::E);
    EXPECT_EQ(run.Sys.Dungeon().FloorTurnCount, 1);
    EXPECT_EQ(hand.Hold(Dir::E), (Loc{1, 7}));
    EXPECT_EQ(run.Sys.Dungeon().FloorTurnCount, 7);
}

TEST(Stairs, AskBeforeTheyLeadDown) {
    TestRun run({"######", "#@.>.#", "######"});
    std::vector<std::string> asked;
    bool answer = false;
    run.Sys.ShowMessageBox = [&](std::string text, bool) {
        asked.push_back(std::move(text));
        return FromResult(bool(answer));
    };
    run.Play("move E, move E");
    EXPECT_EQ(run.Sys.State(), GameState::WaitInput);
    EXPECT_EQ(run.Sys.Dungeon().FloorNumber, 1);
    run.Play("step");  // whoever stays there is not asked again
    EXPECT_EQ(asked, std::vector<std::string>{"ConfirmDownStairs"});

    answer = true;
    run.Play("move W, move E");
    Wait(run);
    EXPECT_EQ(run.Sys.Dungeon().FloorNumber, 2);
    EXPECT_EQ(run.Sys.Dungeon().FloorTurnCount, 1);
    EXPECT_EQ(run.Sys.Player().Dir, Dir::S);
}

TEST(Stairs, OfTheLastFloorEndTheRun) {
    TestMasters masters;
    masters.Dungeon.FloorCount = 1;
    TestRun run({"#####", "#@>.#", "#####"}, masters);
    run.Play("move E");
    Wait(run);
    ASSERT_TRUE(run.Sys.Result());
    EXPECT_EQ(run.Sys.Result()->ResultType, DungeonResultType::GameClear);
    EXPECT_EQ(run.Sys.State(), GameState::None);
}

TEST(Death, IsFinalWhenNobodyContinues) {
    TestMasters masters;
    masters.Hero.InitialHp = 1;
    masters.Dungeon.MaxContinueCountInternal = 1;
    TestRun run({"####", "#@g#", "####"}, masters);
    run.Play("step");
    Wait(run);
    EXPECT_EQ(run.Sys.Player().ContinueCount, 1);  // a run alone agrees to everything
    EXPECT_EQ(run.Sys.Player().Hp(), 1);
    run.Play("step");
    Wait(run);
    ASSERT_TRUE(run.Sys.Result());
    EXPECT_EQ(run.Sys.Result()->ResultType, DungeonResultType::GameOver);
    EXPECT_EQ(run.Sys.Player().DeathReason, (DamageCause{CauseType::Enemy, 'g'}));
}

TEST(Help, PlaysWhenItsMomentComesAndTheTurnGoesOn) {
    struct Advice final : HelpManager {
        bool ExistsHelp(int32_t id) const override { return id < 100; }
        Task<> PlayHelpAsync(int32_t id, std::optional<int32_t>) override {
            told.push_back(id);
            return CompletedTask();
        }
        std::vector<int32_t> told;
    } advice;
    TestRun run({"######", "#@...#", "######"});
    run.Sys.Model->HelpManager = &advice;
    run.Sys.Execute({PlayerActType::Move, Dir::E});
    run.Sys.ReserveHelpIf(GameState::TurnEnded, 2);
    run.Sys.ReserveHelpIf(GameState::Act, 1);
    run.Sys.ReserveHelpIf(GameState::Act, 100);  // has been read
    Wait(run);
    EXPECT_EQ(advice.told, (std::vector{1, 2}));
    EXPECT_EQ(run.Sys.Dungeon().FloorTurnCount, 2);
}

}  // namespace
}  // namespace pelmora

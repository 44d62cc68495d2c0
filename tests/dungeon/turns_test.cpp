// How turns, floors and runs begin and end, by command and by key.
#include <gtest/gtest.h>

#include "drama/help_manager.h"
#include "dungeon/actors/ai_dash_navigator.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/play_timer.h"
#include "dungeon/core/run/enemy_changes.h"
#include "dungeon/core/run/help_and_dramas.h"
#include "dungeon/fixture.h"
#include "dungeon/run_texts.h"
#include "dungeon/view/key_pad.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"
#include "savedata/player_act_type.h"

namespace pelmora {
namespace {

TEST(Vitals, HungerAndHealingAddUpToWholePoints) {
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

TEST(Turn, WalkingTowardsASlimeAndStrikingItDown) {
    TestRun run({"#########", "#@....s.#", "#.......#", "#########"});
    const auto& player = run.Sys.Player();
    auto& slime = run.First();

    run.Play("move E");
    EXPECT_EQ(player.Loc(), (Loc{1, 2}));
    EXPECT_EQ(slime.Loc(), (Loc{1, 5}));  // everybody walks at once
    EXPECT_EQ(player.Position(), (Loc{1, 2}).ToPosition());
    run.Play("move E");
    EXPECT_EQ(slime.Loc(), (Loc{1, 4}));
    run.Play("move E");  // somebody is there: only a look that way
    EXPECT_EQ(run.Sys.Dungeon().FloorTurnCount, 3);

    run.Play("attack E, attack E");
    EXPECT_EQ(slime.Hp(), 0);
    EXPECT_TRUE(run.Sys.GetEnemies().empty());
    EXPECT_EQ(player.Exp(), 5);
    EXPECT_EQ(run.Log(), (std::vector<std::string>{
                             "DealDamageToMessageFormat Rusk Slime 5", "TakeDamageFromMessageFormat Slime 4",
                             "DealDamageToMessageFormat Rusk Slime 5", "DefeatMonsterMessageFormat Slime 5"}));
    EXPECT_EQ(player.Hp(), 16);
    EXPECT_EQ(player.Position(), player.Loc().ToPosition());
}

TEST(Turn, WhatWasRecordedPlaysBackToTheSameEnd) {
    const std::vector<std::string> floor = {"########", "#@.s..g#", "#......#", "########"};
    TestMasters masters;
    masters.Setting.PlayerAttackHitProbability = masters.Setting.EnemyAttackHitProbability = 60;
    masters.Setting.DamageMaxCoefficient = 150;
    TestRun first(floor, masters, 7);
    first.Play("attack E, move SE, attack E, attack NE, move W, attack E, attack E, step");

    TestRun second(floor, masters, 7);
    second.PlayBack(first);
    ASSERT_GT(first.Log().size(), 5u);
    EXPECT_EQ(second.Log(), first.Log());
    EXPECT_EQ(second.Sys.Player().Hp(), first.Sys.Player().Hp());
    EXPECT_EQ(second.Sys.Dungeon().Random.SaveState(), first.Sys.Dungeon().Random.SaveState());
}

TEST(Turn, DoubleSpeedGivesTwoActsForOneOfTheOthers) {
    TestRun run({"##########", "#@......g#", "##########"});
    run.Sys.Player().ApplyStatus(StatusType::DoubleSpeed, {10});
    run.Sys.Player().DoubleSpeedStep = 0;
    run.Sys.ChangeGameState(GameState::TurnStart);
    run.Play("move E, move E");
    EXPECT_EQ(run.First().Loc(), (Loc{1, 7}));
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

TEST(Floor, LosesItsPatience) {
    TestMasters masters;
    masters.Setting.ActionLimitInfos.push_back({2, "It yawns.", false});
    masters.Setting.GuardianEvents = {{3, "Somebody comes.", int32_t('g')}, {3, "Somebody follows.", int32_t('s')}};
    TestRun run({"#####", "#@..#", "#####"}, masters);
    EXPECT_EQ(FindLastGuardianEvent(run.Sys), nullptr);
    run.Play("step, step");
    EXPECT_EQ(FindLastGuardianEvent(run.Sys)->GuardianEnemyMasterId, int32_t('g'));
    run.Play("step, step");
    ASSERT_EQ(run.Log().size(), 2u);
    EXPECT_NE(run.Log()[0].find("It yawns."), std::string::npos);
    EXPECT_NE(run.Log()[1].find("Somebody comes."), std::string::npos);
    EXPECT_EQ(FindLastGuardianEvent(run.Sys)->GuardianEnemyMasterId, int32_t('s'));
}

TEST(Log, ALineWithAPlaceholderTooManyGoesUnsaid) {
    TestRun run({"###", "#@#", "###"});
    std::string_view text;
    run.Sys.Msg().Localize = [&](Term, std::initializer_list<FormatArg> args) { return FormatAll(text, args); };
    for (const char* wording : {"{0} meets {1}", "{0} is alone"}) {
        text = wording;
        run.Sys.Message(RunTexts::MissAttackFormat, "Rusk");
    }
    EXPECT_EQ(run.Log(), std::vector<std::string>{"Rusk is alone"});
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
        _run.Idle();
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

TEST(Dash, StopsBesideTheUpperLeftCellOfALargeEnemy) {
    TestMasters masters;
    auto& boss = masters.AddEnemy('b', "Boss", 60, 12, 3);
    boss.IsQuad = true;
    boss.StrategyId = StrategyType::Sleep;
    const auto dash = [&](const std::vector<std::string>& floor) {
        TestRun run(floor, masters);
        run.Sys.GetEnemies()[0]->ForceApplyStatus(StatusType::Sleep, Status::MaximumEffectiveTurns);
        run.Sys.KeyPad().ToggleDashButton();
        return Hand(run).Hold(Dir::E);
    };
    EXPECT_EQ(dash({"###########", "#@........#", "#....b....#", "#.........#", "###########"}), (Loc{1, 4}));
    EXPECT_EQ(dash({"###########", "#....b....#", "#.........#", "#@........#", "###########"}), (Loc{3, 9}));
}

TEST(AutoDash, HeadsForWhatIsNewAheadAndAroundEnemies) {
    TestRun run({"##########", "#........#", "#@.......+", "#........#", "##########"});
    const auto dash = [&](Dir input) {
        AIDashNavigator navigator(run.Sys);
        std::string way;
        std::optional<Dir> first = input;
        for (int left = 20; left > 0; left--) {
            const auto step = navigator.Navigate(std::exchange(first, std::nullopt));
            if (!step) return way + "?";
            run.Sys.Player().UpdateLoc(run.Sys.Player().Loc().Forward(step->Dir));
            way += std::to_string(int(step->Dir));
            if (step->IsArrival) break;
        }
        return way;
    };
    EXPECT_EQ(dash(Dir::E), "2222222");  // to the exit
    run.Sys.Player().UpdateLoc({2, 1});
    EXPECT_EQ(dash(Dir::N), "0");  // nothing there: straight on
    run.Sys.Player().UpdateLoc({2, 1});
    run.Sys.AddEnemy(EnemyFactory::Create(run.Sys, *run.Masters->GetEnemy('s'), {2, 4}));
    const auto around = dash(Dir::E);
    EXPECT_EQ(around.size(), 7u);
    EXPECT_NE(around, "2222222");
    EXPECT_EQ(run.Sys.Player().Loc(), (Loc{2, 8}));
    EXPECT_EQ(dash(Dir::SE), "?");  // against the wall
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
    run.Sys.ShowMessageBox = [&](std::string text, CommonDialogMode) {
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
    EXPECT_EQ(run.Sys.Dungeon().FloorNumber, 2);
    EXPECT_EQ(run.Sys.Dungeon().FloorTurnCount, 1);
    EXPECT_EQ(run.Sys.Player().Dir, Dir::S);
}

TEST(Stairs, OfTheLastFloorEndTheRun) {
    TestMasters masters;
    masters.Dungeon.FloorCount = 1;
    TestRun run({"#####", "#@>.#", "#####"}, masters);
    run.Play("move E");
    ASSERT_TRUE(run.Sys.Result());
    EXPECT_EQ(run.Sys.Result()->ResultType, DungeonResultType::GameClear);
    EXPECT_EQ(run.Sys.State(), GameState::None);
}

TEST(Stairs, OfAPuzzleTakeNothingAlong) {
    TestMasters masters;
    masters.AddItem(2, "Tea", ItemCategoryType::Potion);
    masters.Dungeon.DungeonType = DungeonType::Puzzle;
    TestRun run({"######", "#@>..#", "######"}, masters);
    run.Give(2);
    run.Play("move E");
    EXPECT_EQ(run.Sys.Dungeon().FloorNumber, 2);
    EXPECT_TRUE(run.Sys.Player().Items().empty());
}

TEST(Death, IsFinalWhenNobodyContinues) {
    TestMasters masters;
    masters.Hero.InitialHp = 1;
    masters.Dungeon.MaxContinueCountInternal = 1;
    TestRun run({"####", "#@g#", "####"}, masters);
    run.Play("step");
    EXPECT_EQ(run.Sys.Player().ContinueCount, 1);  // a run alone agrees to everything
    EXPECT_EQ(run.Sys.Player().Hp(), 1);
    run.Play("step");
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
    ReserveHelpIf(GameState::TurnEnded, 2, run.Sys);
    ReserveHelpIf(GameState::Act, 1, run.Sys);
    ReserveHelpIf(GameState::Act, 100, run.Sys);  // has been read
    run.Idle();
    EXPECT_EQ(advice.told, (std::vector{1, 2}));
    EXPECT_EQ(run.Sys.Dungeon().FloorTurnCount, 2);

    Hand hand(run);
    hand.Touches.IsStep = true;
    ReserveHelpIf(GameState::TurnEnded, 3, run.Sys);
    for (int i = 0; i < 5 * kTicksPerSecond; i++) run.Tick();
    EXPECT_EQ(run.Sys.Dungeon().FloorTurnCount, 3);  // it ends stepping, and with it the sound of steps
}

TEST(Turns, SteppingStopsOnceWhenHungerBeginsToHurt) {
    TestRun run({"######", "#@...#", "######"});
    auto& player = run.Sys.Player();
    player.IncreaseSatiety(100);
    player.DecreaseSatiety(player.Satiety() - 1);
    const int32_t hp = player.Hp();
    Hand hand(run);
    const auto hold = [&] {
        hand.Touches.IsStep = true;
        for (int i = 0; i < 5 * kTicksPerSecond; i++) run.Tick();
        hand.Touches.IsStep = false;
        for (int i = 0; i < kTicksPerSecond; i++) run.Tick();
    };
    hold();
    EXPECT_EQ(player.Satiety(), 0);
    EXPECT_EQ(player.Hp(), hp);
    hold();
    EXPECT_LT(player.Hp(), hp - 1);
}

}  // namespace
}  // namespace pelmora

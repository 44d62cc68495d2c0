// What is staged: the entrances and ends of bosses, the witch, the first steps, errands, a chat.
#include <gtest/gtest.h>

#include "drama/drama_manager.h"
#include "dungeon/actors/acts/act_scene.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/drops.h"
#include "dungeon/core/run/dungeon_event.h"
#include "dungeon/core/run/help_and_dramas.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/core/run/playback.h"
#include "dungeon/core/run/run_records.h"
#include "dungeon/core/run/unattended_dialogs.h"
#include "dungeon/fixture.h"
#include "dungeon/whole_run.h"
#include "masterdata/expedition.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"
#include "masterdata/tables.h"
#include "savedata/player_act_type.h"

namespace pelmora {
namespace {

struct Scenes final : DramaManager {
    std::vector<int32_t> Played;
    Task<> Play(DramaCategory, int32_t id, std::optional<int32_t>, CancellationToken) override {
        Played.push_back(id);
        return CompletedTask();
    }
};

// ── every boss of the game, on its own floor

struct BossCase {
    int32_t Dungeon, Floor;
    std::vector<int32_t> Scenes;  // but for the last one, which is that of the boss who falls last
};
void PrintTo(const BossCase& c, std::ostream* out) {
    *out << "dungeon " << c.Dungeon << ", floor " << c.Floor;
}

void ReadyForAnything(MainSystem& sys) {
    auto& player = sys.Player();
    player.ObtainExp(10'000'000, sys.Random());
    player.IncreaseMaxHp(999);
    player.Revive();
    for (const int32_t id : {109, 207}) {
        const auto item = sys.ItemFactory.CreateWithValue(*Masters().GetItem(id), 99);
        AddPlayerItem(item, sys);
        player.Equip(item);
    }
}

class BossFloor : public testing::TestWithParam<BossCase> {};

TEST_P(BossFloor, LetsOnlyWhoeverBeatsItsBossGoOn) {
    auto [dungeon, floor, expected] = GetParam();
    Scenes scenes;
    WholeRun run(Masters(), dungeon, 5, floor, nullptr, &scenes);
    auto& sys = run.Sys;
    EXPECT_TRUE(sys.IsUiVisible);
    ReadyForAnything(sys);
    SaveSnapshot(sys, 1000);

    const auto isWon = [&] { return std::ranges::none_of(sys.GetEnemies(), &Enemy::IsBoss); };
    const auto goTo = [&](Loc goal) {
        const auto way = run.WayTo(goal).value_or(Dir::N);
        const bool isBlocked = FindEnemy(sys.Player().Loc().Forward(way), sys);
        run.Do({isBlocked ? PlayerActType::Attack : PlayerActType::Move, way});
    };
    const auto cameraOffset = [&] { return DungeonEvent::GetCameraPlace(sys) - Vec2(sys.Player().Position()); };
    const Vec2 usualOffset = cameraOffset();
    std::optional<int32_t> lastScene;
    for (int turns = 0; !isWon(); turns++) {
        EXPECT_LT((cameraOffset() - usualOffset).Length(), 1) << "turn " << turns;
        ASSERT_TRUE(run.IsAsked() && turns < 1000);
        EXPECT_FALSE(sys.Floor().IsStairsVisible());
        const auto& boss = **std::ranges::find_if(sys.GetEnemies(), &Enemy::IsBoss);
        lastScene = boss.Master().BossDeathDramaId;
        goTo(boss.Loc());
    }
    if (!expected.empty()) expected.push_back(lastScene.value());
    EXPECT_EQ(scenes.Played, expected);
    EXPECT_TRUE(sys.Floor().IsStairsVisible());
    const bool isLast = sys.Dungeon().IsBottomFloor();
    const auto replay =
        sys.ReplayManager.CreateReplayData(isLast ? DungeonResultType::GameClear : DungeonResultType::GameOver);
    const WholeRun watched(Masters(), *replay);
    EXPECT_EQ(watched.Sys.Dungeon().Random.SaveState(), sys.Dungeon().Random.SaveState());
    if (isLast) EXPECT_TRUE(watched.Sys.Playback->HasEndedAs(DungeonResultType::GameClear));

    while (run.IsAsked() && sys.Dungeon().FloorNumber == floor) goTo(sys.Floor().StairsLoc());
    if (!isLast) return;
    ASSERT_TRUE(sys.Result());
    EXPECT_EQ(sys.Result()->ResultType, DungeonResultType::GameClear);
}
INSTANTIATE_TEST_SUITE_P(Bosses, BossFloor,
                         testing::Values(BossCase{3, 15, {27}}, BossCase{4, 20, {78}}, BossCase{5, 20, {82}},
                                         BossCase{6, 25, {61}}, BossCase{7, 30, {80}}, BossCase{8, 15, {19}},
                                         BossCase{8, 30, {21, 121, 20}}, BossCase{9, 50, {78}}, BossCase{12, 1},
                                         BossCase{12, 7}),
                         [](const auto& info) {
                             return "D" + std::to_string(info.param.Dungeon) + "F" + std::to_string(info.param.Floor);
                         });

// Between the player's numbers and the keys.
TEST(Puzzles, ShowEverythingFromTheStart) {
    for (int32_t floor = 1; floor <= 10; floor++) {
        WholeRun run(Masters(), 11, 1, floor);
        const Vec2 camera = DungeonEvent::GetCameraPlace(run.Sys);
        std::vector<Loc> seen{run.Sys.Floor().StairsLoc()};
        for (const auto* enemy : run.Sys.GetEnemies()) seen.push_back(enemy->Loc());
        for (const auto& item : run.Sys.FieldItems) seen.push_back(item->Loc);
        for (const Loc loc : seen) {
            const Vec2 place = Vec2(loc.ToPosition()) - camera;
            EXPECT_TRUE(std::abs(place.x) < Config::ViewWidth / 2 && place.y > -170 && place.y < 456)
                << "floor " << floor << ": " << loc.ToString() << " at " << place.y;
        }
    }
}

TEST(Witch, ComesByTheShortestWay) {
    const auto floor = ReadFloor({"########", "#......#", "#.##.#.#", "#.#..#.#", "#......#", "########"});
    EXPECT_EQ(DungeonEvent::CalcShortestPath({1, 1}, {3, 4}, *floor),
              (std::vector<Loc>{{1, 1}, {1, 2}, {1, 3}, {1, 4}, {2, 4}, {3, 4}}));
    EXPECT_EQ(DungeonEvent::CalcShortestPath({1, 1}, {1, 1}, *floor), (std::vector<Loc>{{1, 1}}));
    EXPECT_EQ(DungeonEvent::CalcShortestPath({4, 1}, {0, 0}, *floor).front(),
              (Loc{4, 1}));  // a wall: no way ends there
}

TEST(Witch, ComesBeforeThePlayerIsAskedToGoDown) {
    TestMasters masters;
    auto& devil = masters.AddEnemy('d', "Devil", 30, 1, 1);
    devil.IsBoss = true;
    devil.ImageId = 18;
    TestRun run({"#######", "#d....#", "#...>@#", "#.....#", "#.....#", "#.....#", "#######"}, masters);
    run.Sys.Floor().HideStairs();
    run.First().StrategyType = StrategyType::Sleep;
    run.First().ForceApplyStatus(StatusType::Sleep, Status::MaximumEffectiveTurns);
    run.First().ApplyStatus(StatusType::PersistentPoison, {50, 1, 0, 99});
    run.Play("step, move W");  // the devil dies of the poison while the player stands on the hidden stairs
    EXPECT_TRUE(run.Sys.GetEnemies().empty() && run.Sys.Floor().IsStairsVisible());
    EXPECT_EQ(run.Sys.Dungeon().FloorNumber, 1);
    EXPECT_EQ(run.Sys.Player().Loc(), (Loc{5, 4}));  // where the witch has met it
}

// ── the first steps of a new game

TEST(Opening, AFairyWakesTheHero) {
    Scenes scenes;
    WholeRun run(Masters(), 1, 1, 1, nullptr, &scenes);
    EXPECT_EQ(scenes.Played, (std::vector<int32_t>{20, 21}));
    EXPECT_EQ(run.Sys.Player().Dir, Dir::N);
    EXPECT_TRUE(run.Sys.IsUiVisible);
}

TEST(Ending, PlaysItsDramaAndWaitsForTheCredits) {
    struct Credits final : UnattendedDialogs {
        Task<> CreditTitle(CancellationToken) override { return Roll.Task(); }
        TaskSource<> Roll;
    };
    Scenes scenes;
    WholeRun run(Masters(), 1, 1, 1, nullptr, &scenes);
    const auto credits = std::make_shared<Credits>();
    run.Sys.Dialogs = credits;
    constexpr auto sequence = [](MainSystem& sys, CancellationToken token) -> Routine {
        co_await PlayEndingDrama(7, sys);
        co_await PlayCredit(token, sys);
    };
    const auto ending = EndingAsync([&](CancellationToken token) { return sequence(run.Sys, token); }, {});
    for (int i = 0; i < 5; i++) engine::Engine::Current().Tick();
    EXPECT_EQ(scenes.Played.back(), 7);
    EXPECT_FALSE(ending.IsCompleted());
    credits->Roll.TrySetResult();
    engine::Engine::Current().Tick();
    EXPECT_EQ(ending.Status(), TaskStatus::Completed);
}

// ── scenes without turns, and a chat

TEST(Scene, HasAFloorOfItsOwnAndEndsByItself) {
    Scenes scenes;
    const auto model = std::make_shared<DungeonPageModel>();
    model->DramaManager = &scenes;
    const auto play = [&](auto start) {
        engine::Engine engine;
        MainSystem sys(Masters(), nullptr, engine.World());
        const Task<> end = start(sys);
        for (int ticks = 0; !end.IsCompleted() && ticks < 3600; ticks++) {
            engine.Tick();
            sys.Tick();
            EXPECT_FALSE(sys.Player().Visible());
        }
        EXPECT_TRUE(end.IsCompleted());
        EXPECT_FALSE(sys.Result());
        return sys.Player().Loc();
    };
    const ExpeditionResult finds{{{}, {}}, &Masters().Expeditions().at(0)};
    EXPECT_EQ(play([&](MainSystem& sys) { return sys.StartExpeditionAsync(model, finds); }), (Loc{20, 10}));
    EXPECT_TRUE(scenes.Played.empty());
    play([&](MainSystem& sys) { return sys.StartOpeningAsync(model); });
    EXPECT_EQ(scenes.Played, std::vector<int32_t>{10});
}

const std::vector<std::string> kHall = {"######", "#....#", "#.@..#", "#....#", "######"};

TEST(Scene, IsTheWholeRun) {
    const auto play = [](TestRun& run, std::unique_ptr<Act> scene) {
        run.Sys.AddAct(std::move(scene));
        run.Sys.ChangeGameState(GameState::Act);
        int seconds = 0;
        for (int ticks = 1; !run.Sys.RunTask().IsCompleted() && ticks < 3600; ticks++, seconds = ticks / 60) run.Tick();
        EXPECT_TRUE(run.Acts().empty());
        return seconds;
    };
    TestRun errand(kHall), opening(kHall);
    const Loc place = errand.Sys.Player().Loc();
    const std::vector<ExpeditionReward> finds(7);  // more than there is room for
    EXPECT_EQ(play(errand, std::make_unique<ActPlayerExpedition>(errand.Sys.Player(), finds)), 9);
    EXPECT_FALSE(errand.Sys.Player().Visible());
    EXPECT_EQ(errand.Sys.Player().Loc(), place);
    EXPECT_EQ(play(opening, std::make_unique<ActPlayerOpening>(opening.Sys.Player())), 0);
}

TEST(Npc, HasAChatInsteadOfAFight) {
    TestRun run(kHall);
    auto& pinch = run.Sys.AddEnemy(std::make_unique<Npc>(run.Sys, 1, "Pinch", Loc{2, 3}, *run.Masters->GetEnemy('g')));
    pinch.ApplyStatus(StatusType::HalfSpeed, {10});
    run.Play("attack E");
    EXPECT_EQ(run.Log(), std::vector<std::string>{"ActPlayerTalkToFormat Pinch"});
    EXPECT_EQ(pinch.Dir, Dir::W);
    EXPECT_EQ(pinch.Hp(), 60);
    EXPECT_EQ(pinch.ActCount, 1);  // whatever its statuses
    EXPECT_EQ(pinch.Exp(), 0);
    EXPECT_EQ(run.Sys.ReplayManager.GetLastPlayerActType(), PlayerActType::None);
}

}  // namespace
}  // namespace pelmora

// What happens to the player without a fight.
#include <gtest/gtest.h>

#include "dungeon/actors/act_scene.h"
#include "dungeon/fixture.h"

namespace pelmora {
namespace {

const std::vector<std::string> kHall = {"######", "#....#", "#.@..#", "#....#", "######"};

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

TEST(TimeBomb, LeavesOfThePlayerWhatItSays) {
    for (const auto& [value, hp] : {std::pair(0, 1), std::pair(1, 10)}) {
        TestRun run(kHall);
        auto& player = run.Sys.Player();
        player.ApplyStatus(StatusType::TimeBomb, {3, value, 1});
        run.Sys.AddAct(std::make_unique<ActPlayerSimple>(player, SimpleAct::SelfDestruction));
        run.Sys.ChangeGameState(GameState::Act);
        run.Idle();
        EXPECT_FALSE(player.IsStatus(StatusType::TimeBomb));
        EXPECT_EQ(player.Hp(), hp);
    }
}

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

}  // namespace
}  // namespace pelmora

#include <gtest/gtest.h>

#include "dungeon/fixture.h"

namespace pelmora {
namespace {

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

TEST(Skill, PutsItsStatusOnOnlyOnce) {
    TestRun run({"#####", "#@..#", "#####"});
    auto& player = run.Sys.Player();
    run.Use(player, SkillType::DeepSleep, {3});
    EXPECT_TRUE(player.IsStatus(StatusType::DeepSleep));
    run.Use(player, SkillType::DeepSleep, {9});
    EXPECT_EQ(player.Statuses().TryGetStatusOne(StatusType::DeepSleep)->RemainingTurns(), 3);
    EXPECT_EQ(run.Log(),
              (std::vector<std::string>{"ApplyStatusFormat Rusk DeepSleep", "Skill.AlreadyInStatus DeepSleep"}));
}

TEST(Skill, HealsUpToTheMaximum) {
    TestRun run({"#####", "#@..#", "#####"});
    run.Sys.Player().UpdateHp(3);
    run.Use(run.Sys.Player(), SkillType::SimpleCureHp, {10});
    EXPECT_EQ(run.Sys.Player().Hp(), 13);
    run.Use(run.Sys.Player(), SkillType::CrystalHeal, {10});
    EXPECT_EQ(run.Sys.Player().Hp(), 20);
    EXPECT_EQ(run.Log(), (std::vector<std::string>{"SkillHpUpFormat Rusk 10", "SkillHpFullFormat Rusk"}));
}

}  // namespace
}  // namespace pelmora

// What enemies choose to do, on small floors.
#include <gtest/gtest.h>

#include "dungeon/actors/acts/act.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/fixture.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"

namespace pelmora {
namespace {

using Rows = std::vector<std::string>;

// One enemy of each way to behave, known by its letter.
TestMasters Cellar() {
    TestMasters masters;
    const auto add = [&](char letter, StrategyType strategy, int32_t value = 0) {
        auto& row = masters.AddEnemy(letter, std::string(1, letter), 20, 3, 0);
        row.StrategyId = strategy;
        row.StrategyValue1 = value;
    };
    add('n', StrategyType::Normal);
    add('a', StrategyType::ArrowAttack, 3);
    masters.Enemies['a'].AttackMotionId = EnemyAttackMotionType::DarkElf;
    add('r', StrategyType::Runaway);
    add('f', StrategyType::NaiveRunaway);
    add('d', StrategyType::RunawayDoubleSpeed);
    add('m', StrategyType::MoveRandom);
    add('p', StrategyType::NormalButCannotDirectAttack);  // comes near and does nothing
    return masters;
}

struct Scene {
    const char* what;
    Rows before;
    std::string script;
    Rows after;
};
void PrintTo(const Scene& scene, std::ostream* out) {
    *out << scene.what;
}
class Walking : public testing::TestWithParam<Scene> {};
TEST_P(Walking, EndsAsDrawn) {
    const auto& scene = GetParam();
    TestRun run(scene.before, Cellar());
    run.Play(scene.script);
    EXPECT_EQ(run.Draw(), scene.after);
}
INSTANTIATE_TEST_SUITE_P(Enemies, Walking,
                         testing::Values(Scene{"comes the shortest way, and around a corner",
                                               {"#######", "#....n#", "#.##..#", "#@....#", "#######"},
                                               "step, step",
                                               {"#######", "#.....#", "#.##..#", "#@..n.#", "#######"}},
                                         Scene{"the southern one of two takes the cell that both want",
                                               {"######", "#..p.#", "#@...#", "#..p.#", "######"},
                                               "step",
                                               {"######", "#.p..#", "#@p..#", "#....#", "######"}},
                                         Scene{"who stands behind somebody goes when the other has gone",
                                               {"#########", "#@...pp.#", "#########"},
                                               "step, step",
                                               {"#########", "#@.pp...#", "#########"}},
                                         Scene{"follows out of the room by the exit that it saw taken",
                                               {"#########", "#....####", "#n..@++++", "#....####", "#########"},
                                               "move E, move E, move E, move E",
                                               {"#########", "#....####", "#....n++@", "#....####", "#########"}},
                                         Scene{"two steps in a turn are one walk",
                                               {"###########", "#@...d....#", "###########"},
                                               "step",
                                               {"###########", "#@.....d..#", "###########"}},
                                         Scene{"flees to the exit that does not lead past the player",
                                               {"#########", "#.......#", "+..@.f..+", "#.......#", "#########"},
                                               "step, step",
                                               {"#########", "#.......#", "+..@...f+", "#.......#", "#########"}},
                                         Scene{"neither strikes nor walks past the corner of a wall",
                                               {"#####", "#.@.#", "#.#n#", "#...#", "#####"},
                                               "step",
                                               {"#####", "#.@n#", "#.#.#", "#...#", "#####"}}),
                         [](const auto& info) { return "Scene" + std::to_string(info.index); });

TEST(Enemy, WandersFromExitToExitUntilItSeesThePlayer) {
    TestRun run({"############", "#@.#.......#", "####+.....++", "####.......#", "############"}, Cellar());
    auto& enemy = run.Sys.AddEnemy(EnemyFactory::Create(run.Sys, *run.Masters->GetEnemy('n'), {2, 5}));
    run.Sys.ChangeGameState(GameState::TurnStart);
    run.Play("step");
    EXPECT_EQ(enemy.FollowLoc, (Loc{2, 10}));  // not the exit beside which it stands
    run.Play("step, step, step, step");
    EXPECT_EQ(enemy.Loc(), (Loc{2, 10}));
}

TEST(Enemy, ShootsInLineWithinItsRangeOnly) {
    auto masters = Cellar();
    TestRun near({"########", "#@..a..#", "########"}, masters);
    near.Play("step");
    EXPECT_LT(near.Sys.Player().Hp(), 20);
    EXPECT_EQ(near.Draw()[1], "#@..a..#");

    TestRun far({"########", "#@...a.#", "########"}, masters);
    far.Play("step");
    EXPECT_EQ(far.Sys.Player().Hp(), 20);
    EXPECT_EQ(far.Draw()[1], "#@..a..#");

    TestRun hidden({"########", "#@.p.a.#", "########"}, masters);  // somebody stands in the way
    hidden.Play("step");
    EXPECT_EQ(hidden.Sys.Player().Hp(), 20);

    masters.Enemies['a'].AttackMotionId = EnemyAttackMotionType::Goblin_Knight;  // no bow, but a long arm
    TestRun arm({"########", "#@..a..#", "########"}, masters);
    arm.Play("step");
    EXPECT_LT(arm.Sys.Player().Hp(), 20);
}

TEST(Enemy, ConfusedItStrikesWhoeverIsThere) {
    TestRun run({"#######", "##np###", "#####@#", "#######"}, Cellar());
    FindEnemy({1, 2}, run.Sys)->ApplyStatus(StatusType::Confusion, {99});
    auto& other = *FindEnemy({1, 3}, run.Sys);
    int struck = 0;
    for (int turn = 0; turn < 60; turn++) {
        run.Play("step");
        struck += !other.IsFullHp();
        other.HealHp(9);
    }
    EXPECT_GT(struck, 2);  // one direction of eight
    EXPECT_LT(struck, 16);
}

TEST(Enemy, SleepsUntilItIsStruck) {
    TestRun run({"#######", "#@n...#", "#######"}, Cellar());
    auto& enemy = run.First();
    enemy.ApplyStatus(StatusType::Sleep);
    run.Play("step, step");
    EXPECT_EQ(run.Sys.Player().Hp(), 20);
    EXPECT_EQ(enemy.Dir, Dir::S);
    run.Play("attack E, step");
    EXPECT_FALSE(enemy.IsStatusSleepFamily());
    EXPECT_LT(run.Sys.Player().Hp(), 20);
}

TEST(Enemy, UsesItsSkillInsteadOfABlow) {
    auto masters = Cellar();
    auto& fairy = masters.Enemies['n'];
    fairy.Skill = Skill{SkillType::Confusion, {4}};
    fairy.SkillConditionType = SkillConditionType::Neighbor;
    fairy.SkillInvokeProbability = 100;
    fairy.SkillInvokeMessage = "{0} giggles";
    TestRun run({"#####", "#@n.#", "#####"}, masters);
    run.Play("step");
    EXPECT_EQ(run.Log()[0], "n giggles");
    EXPECT_EQ(run.Sys.Player().Hp(), 20);
    run.First().ApplyStatus(StatusType::Seal, {9});
    run.Play("step");
    EXPECT_LT(run.Sys.Player().Hp(), 20);
}

// ── skills and bosses

EnemyMaster& AddCaster(TestMasters& masters, char letter, SkillType skill, std::vector<int32_t> values) {
    auto& row = masters.AddEnemy(letter, std::string(1, letter), 50, 3, 0);
    row.Skill = Skill{skill, std::move(values)};
    row.SkillConditionType = SkillConditionType::Any;
    row.SkillInvokeProbability = 100;
    row.SkillInvokeMessage = "{0} casts";
    return row;
}

EnemyMaster& AddBoss(TestMasters& masters, char letter, StrategyType strategy) {
    auto& row = masters.AddEnemy(letter, std::string(1, letter), 50, 3, 0);
    row.StrategyId = strategy;
    row.AttackMotionId = EnemyAttackMotionType::Boss;
    row.IsBoss = row.IsQuad = true;
    return row;
}

TEST(EnemyChoice, AHealerTendsTheWeakestNearItAndPassesASealOn) {
    TestMasters masters;
    AddCaster(masters, 'h', SkillType::HealEnemy, {3, 5, 5});
    TestRun run({"#########", "#@..h.s.#", "#....g..#", "#########"}, masters);
    auto& slime = *FindEnemy({1, 6}, run.Sys);
    auto& giant = *FindEnemy({2, 5}, run.Sys);
    run.Play("step");
    EXPECT_TRUE(run.Log().empty());  // everybody is well
    slime.SwapHp(2);
    giant.SwapHp(30);
    run.Play("step");
    EXPECT_EQ(slime.Hp(), 7);
    EXPECT_EQ(giant.Hp(), 30);
    run.Sys.Player().UpdateHp(3);
    run.Sys.Player().ApplyStatus(StatusType::Seal, {9});
    run.Play("step");
    EXPECT_GT(run.Sys.Player().Hp(), 3);
}

TEST(EnemyChoice, AConfusedBlockerTakesAnybodyForThePlayer) {
    TestMasters masters;
    AddCaster(masters, 'b', SkillType::Shadowbind, {2}).StrategyId = StrategyType::Blocker;
    TestRun run({"#########", "#@..b..s#", "#########"}, masters);
    auto& blocker = *FindEnemy({1, 4}, run.Sys);
    auto& slime = *FindEnemy({1, 7}, run.Sys);
    slime.ApplyStatus(StatusType::Sleep);
    run.Play("step, step, step");
    EXPECT_FALSE(slime.IsStatus(StatusType::Shadowbind));
    blocker.ApplyStatus(StatusType::Confusion, {99});
    bool isSlime = false, isPlayer = false;
    for (int turn = 0; turn < 12; turn++) {
        run.Sys.Player().RemoveStatusAll();
        run.Play("step");
        isSlime |= slime.IsStatus(StatusType::Shadowbind);
        isPlayer |= run.Sys.Player().IsStatus(StatusType::Shadowbind);
    }
    EXPECT_TRUE(isSlime && isPlayer);
    EXPECT_EQ(blocker.Loc(), (Loc{1, 4}));
}

TEST(EnemyChoice, AHoundDispelsWhatMakesThePlayerTooQuick) {
    TestMasters masters;
    auto& hound = AddCaster(masters, 'h', SkillType::Confusion, {4});
    hound.StrategyId = StrategyType::BreadPursuer;
    hound.SkillConditionType = SkillConditionType::BreadPursuerAndTargetStatusIsDoubleSpeed;
    TestRun run({"#####", "#@h.#", "#####"}, masters);
    run.Play("step");
    EXPECT_EQ(run.Log(), std::vector<std::string>{"TakeDamageFromMessageFormat h 3"});
    run.Sys.Player().ApplyStatus(StatusType::DoubleSpeed, {9});
    run.Play("step, step");
    EXPECT_EQ(run.Log()[1], "h casts");
    EXPECT_FALSE(run.Sys.Player().IsStatus(StatusType::Confusion));
}

TEST(EnemyChoice, TheDevilTakesBlessingsThatHaveLasted) {
    TestMasters masters;
    auto& devil = AddBoss(masters, 'D', StrategyType::DevilOrDevilDragon);
    devil.ImageId = 18;
    devil.StrategyValue1 = 4;
    devil.StrategyRestValues = {0, 100};
    devil.Skill = Skill{SkillType::Confusion, {4}};
    TestRun run({"#########", "#@..D...#", "#.......#", "#########"}, masters);
    auto& player = run.Sys.Player();
    run.First().ApplyStatus(StatusType::Shadowbind);
    player.ApplyStatus(StatusType::OffenseUp, {99});
    player.ApplyStatus(StatusType::Adversity, {99, 100, 100});
    run.Play("step, step");
    EXPECT_TRUE(player.IsStatus(StatusType::OffenseUp));
    run.Play("step");
    EXPECT_FALSE(player.IsStatus(StatusType::OffenseUp));
    EXPECT_TRUE(player.IsStatus(StatusType::Adversity));
    EXPECT_EQ(run.Log(), (std::vector<std::string>{"BuffDeactivation.Invoke D", "BuffDeactivation Rusk"}));
}

// The way around leads away from the player at first.
TEST(EnemyChoice, OnlyCrownedSlimesLookForAWayAround) {
    for (const auto strategy : {StrategyType::DivisionByPhysicalDamage, StrategyType::DivisionByPhysicalDamageCrown}) {
        TestMasters masters;
        AddBoss(masters, 'K', strategy);
        TestRun run({"##########", "#........#", "#........#", "#..s.....#", "#..s.....#", "#@.sK....#", "#..s.....#",
                     "##########"},
                    masters);
        for (auto* enemy : run.Sys.GetEnemies())
            if (!enemy->IsBoss()) enemy->ApplyStatus(StatusType::Sleep);
        for (int turn = 0; turn < 12; turn++) run.Play("step");
        EXPECT_EQ(run.Sys.Player().Hp() < 20, strategy == StrategyType::DivisionByPhysicalDamageCrown);
    }
}

TEST(EnemyChoice, AFickleBossChangesWhenItsTimeIsUpAlsoAQuickOneOnlyOnce) {
    TestMasters masters;
    for (const auto& [letter, other] : {std::pair('F', 'I'), std::pair('I', 'F')}) {
        auto& flask = AddBoss(masters, letter, StrategyType::AttributeChanger);
        flask.StrategyValue1 = other;
        flask.StrategyValue2 = 3;
    }
    TestRun run({"######", "#@F..#", "#....#", "######"}, masters);
    run.First().ApplyStatus(StatusType::DoubleSpeed, {99});
    run.Play("step, step");
    EXPECT_EQ(run.First().Name(), "F");
    run.Play("step");
    ASSERT_EQ(run.Sys.GetEnemies().size(), 1u);
    EXPECT_EQ(run.First().Name(), "I");
}

// Both acts of a quick enemy are planned before the first is played.
TEST(EnemyAct, IsDroppedWhenItsEnemyHasBecomeAnother) {
    for (const bool isBySkill : {false, true}) {
        TestMasters masters;
        auto& flask = AddBoss(masters, 'F', StrategyType::AttributeChanger);
        flask.StrategyValue1 = 'I', flask.StrategyValue2 = 99;
        flask.Skill = Skill{SkillType::AttributeChange};
        flask.SkillConditionType = SkillConditionType::Any;
        flask.SkillInvokeProbability = isBySkill ? 100 : 50;  // else it also plans blows
        AddBoss(masters, 'I', StrategyType::Npc);
        for (uint32_t seed = 1; seed <= 20; seed++) {
            TestRun run({"######", "#@F..#", "#....#", "######"}, masters, seed);
            auto& hot = run.First();
            hot.ApplyStatus(StatusType::DoubleSpeed, {99});
            const auto watch = run.Sys.Player().HpData.Subscribe([&](HpData) { EXPECT_TRUE(hot.IsOnFloor()); });
            run.Play("step");
            EXPECT_EQ(run.Sys.GetEnemies().size(), 1u);
        }
    }
}

TEST(EnemyAct, StrikesNobodyWhoHasBecomeAnother) {
    TestRun run({"######", "#@.sg#", "######"});
    auto& slime = run.First();
    auto& confused = *FindEnemy({1, 4}, run.Sys);
    const auto blow = confused.CreateActAttack(slime, slime.Loc(), run.Sys.Random());
    EXPECT_FALSE(blow->IsInvalid());
    run.Sys.RemoveEnemy(slime, DeathCauseType::System);
    EXPECT_TRUE(blow->IsInvalid());
}

// A wall keeps its corner off the other, but not its side.
TEST(EnemyChoice, ALargeOneStrikesAnotherAroundAPillar) {
    TestMasters masters;
    AddBoss(masters, 'K', StrategyType::BossKnight);
    AddBoss(masters, 'L', StrategyType::BossKnight);
    TestRun run({"#######", "#K...@#", "#..L..#", "#.#...#", "#######"}, masters);
    auto& knight = *FindEnemy({1, 1}, run.Sys);
    auto& other = *FindEnemy({2, 3}, run.Sys);
    other.ApplyStatus(StatusType::DeepSleep);
    knight.ApplyStatus(StatusType::Shadowbind);
    knight.ApplyStatus(StatusType::Confusion);
    for (int turn = 0; turn < 60; turn++) {
        run.Play("step");
        EXPECT_NE(knight.Dir, Dir::SE);  // it would stand so if it had found nobody there
        other.HealHp(50);
    }
}

TEST(EnemyAct, HealsNobodyWhoHasFallenMeanwhile) {
    TestMasters masters;
    AddCaster(masters, 'h', SkillType::HealEnemy, {3, 5, 5});
    TestRun run({"#######", "#@.s..#", "#....h#", "#######"}, masters);
    auto& slime = run.First();
    slime.SwapHp(1);
    slime.ApplyStatus(StatusType::Shadowbind);
    run.Sys.Player().ApplyStatus(StatusType::DirectAttackReflection, {9, 100});
    run.Play("move E");
    EXPECT_EQ(run.Sys.GetEnemies().size(), 1u);
    EXPECT_EQ(slime.Hp(), 0);
}

TEST(EnemyAct, AQuickThiefStealsOnceAndStrikesNobodyFromAfar) {
    for (const bool hasWayOut : {false, true})
        for (uint32_t seed = 1; seed <= 20; seed++) {
            TestMasters masters;
            masters.AddItem(2, "Tea", ItemCategoryType::Potion);
            AddCaster(masters, 't', SkillType::StealItem, {}).SkillInvokeProbability = 50;
            TestRun run({"#########", hasWayOut ? "#@t##...#" : "#@t######", "#########"}, masters, seed);
            auto& thief = run.First();
            auto& player = run.Sys.Player();
            thief.ApplyStatus(StatusType::DoubleSpeed, {99});
            run.Give(2), run.Give(2);
            const auto watch = player.HpData.Subscribe([&](HpData) { EXPECT_TRUE(thief.IsNeighbor(player.Loc())); });
            run.Play("step");
            EXPECT_EQ(player.Items().size(), thief.StolenItem ? 1u : 2u);
        }
}

TEST(EnemyChoice, ABossStrikesFromItsBlockAndComesNearer) {
    TestMasters masters;
    AddBoss(masters, 'b', StrategyType::BossKnight);
    TestRun run({"#########", "#@....b.#", "#.......#", "#.......#", "#########"}, masters);
    run.Play("step, step, step");
    EXPECT_EQ(run.First().Loc(), (Loc{1, 3}));
    EXPECT_EQ(run.Sys.Player().Hp(), 20);
    run.Play("step, step");
    EXPECT_LT(run.Sys.Player().Hp(), 20);
}

}  // namespace
}  // namespace pelmora

#include <gtest/gtest.h>

#include "dungeon/actors/ai_dash_navigator.h"
#include "dungeon/core/geometry.h"
#include "dungeon/fixture.h"
#include "dungeon/skills/damage_calculator.h"
#include "dungeon/skills/proc.h"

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
INSTANTIATE_TEST_SUITE_P(
    Enemies, Walking,
    testing::Values(
        Scene{"comes the shortest way, and around a corner",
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
}

TEST(Enemy, ConfusedItStrikesWhoeverIsThere) {
    TestRun run({"#######", "##np###", "#####@#", "#######"}, Cellar());
    run.Sys.FindEnemy({1, 2})->ApplyStatus(StatusType::Confusion, {99});
    auto& other = *run.Sys.FindEnemy({1, 3});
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

TEST(Enemy, ComesBackFromASuspendedRunAsItWas) {
    TestRun run({"#######", "#@.n..#", "#######"}, Cellar());
    auto& enemy = run.First();
    enemy.ExpBonus = 3;
    enemy.FollowLoc = Loc{1, 5};
    enemy.ApplyStatus(StatusType::HalfSpeed, {7});
    const auto data = enemy.ToInterruptionData();
    const auto again = EnemyFactory::Create(run.Sys, data, nullptr, enemy.Master());
    again->RestoreStatus(data.StatusData, {});
    EXPECT_EQ(again->ToInterruptionData().StatusData, data.StatusData);
    EXPECT_EQ(again->Loc(), enemy.Loc());
    EXPECT_EQ(again->FollowLoc, enemy.FollowLoc);
    EXPECT_EQ(again->Exp(), 8);
}

TEST(Blow, ReflectedItHurtsTheAttacker) {
    TestRun run({"#####", "#@s.#", "#####"});
    run.Sys.Player().ApplyStatus(StatusType::DirectAttackReflection, {9, 50});
    run.Play("step, step, step, step");  // 4 damage each time, half of it comes back
    EXPECT_TRUE(run.Sys.GetEnemies().empty());
    EXPECT_EQ(run.Sys.Player().Exp(), 5);
}

TEST(Blow, CriticalsCutThroughArmour) {
    TestMasters masters;
    masters.Enemies['s'].Def = 20;
    masters.Enemies['s'].Hp = 100;
    TestRun plain({"#####", "#@s.#", "#####"}, masters);
    plain.Play("attack E");
    masters.Setting.PlayerCriticalHitProbability = 100;
    TestRun critical({"#####", "#@s.#", "#####"}, masters);
    critical.Play("attack E");
    // offense 5.7: 0.938^20 of it, and 1.5 times 0.938^4 of it
    EXPECT_EQ(plain.Log()[0], "DealDamageToMessageFormat Rusk Slime 1");
    EXPECT_EQ(critical.Log()[0], "DealCriticalDamageToMessageFormat Rusk Slime 6");
}

TEST(Blow, AMissShowsAndHurtsNobody) {
    TestMasters masters;
    masters.Setting.PlayerAttackHitProbability = masters.Setting.EnemyAttackHitProbability = 0;
    TestRun run({"#####", "#@s.#", "#####"}, masters);
    run.Play("attack E");
    EXPECT_EQ(run.Log(), (Rows{"MissAttackFormat Rusk", "MissAttackFormat Slime"}));
    EXPECT_EQ(run.First().Loc().ToPosition(), run.First().Position());
}

TEST(Blow, MetalBodiesLoseOnePointUnlessItIsCritical) {
    TestMasters masters;
    masters.Enemies['s'].ImageId = 11;
    TestRun run({"#####", "#@s.#", "#####"}, masters);
    run.Play("attack E");
    EXPECT_EQ(run.First().Hp(), 7);
}

TEST(Levels, SeveralAtOnceAreToldOnce) {
    TestMasters masters;
    masters.Enemies['s'].Exp = 70;  // level 4 begins at 120, level 3 at 60
    masters.Enemies['s'].Hp = 1;
    TestRun run({"#####", "#@s.#", "#####"}, masters);
    auto& player = run.Sys.Player();
    run.Play("attack E");
    EXPECT_EQ(player.LevelValue(), 3);
    EXPECT_FLOAT_EQ(player.ExpGauge, 10.f / 60);
    EXPECT_EQ(player.AttackBaseValue, 7);
    EXPECT_GE(player.MaxHp(), 24);
    EXPECT_LE(player.MaxHp(), 34);
    EXPECT_EQ(run.Log().back(), "LevelUpMessageFormat Rusk 3");

    EXPECT_EQ(player.ForceLevelDown(run.Sys.Random()), 11);  // a point below the level's beginning
    EXPECT_EQ(player.LevelValue(), 2);
    player.ForceLevelUp(run.Sys.Random());
    EXPECT_EQ(player.Exp(), 60);
}

TEST(Player, HealsInFractionsAndStarvesSlowly) {
    TestMasters masters;
    masters.Hero.InitialHp = 120;
    masters.Setting.PlayerHpNaturalHealing = 150;
    TestRun run({"#####", "#@..#", "#####"}, masters);
    auto& player = run.Sys.Player();
    player.UpdateHp(50);
    std::vector<int32_t> healed;
    for (int turn = 0; turn < 6; turn++) {
        const int32_t hp = player.Hp();
        run.Play("step");
        healed.push_back(player.Hp() - hp);
    }
    EXPECT_EQ(healed, (std::vector{0, 1, 1, 1, 1, 0}));

    player.DecreaseSatiety(99);
    run.Play("step, step, step");
    EXPECT_EQ(player.Satiety(), 1);
    const int32_t hp = player.Hp();
    run.Play("step");  // the tenth turn takes the last of it, and hurts nobody yet
    EXPECT_EQ(player.Satiety(), 0);
    EXPECT_GE(player.Hp(), hp);
    const int32_t hungry = player.Hp();
    player.ApplyStatus(StatusType::Invincible, {9});
    run.Play("step, step");
    EXPECT_EQ(player.Hp(), hungry - 2);
    EXPECT_EQ(player.DeathReason.Type, CauseType::PlayerDirectAttack);  // none yet
}

TEST(Player, IsHurtByPoisonButNeverKilled) {
    TestRun run({"#####", "#@..#", "#####"});
    auto& player = run.Sys.Player();
    player.UpdateHp(3);
    player.ApplyStatus(StatusType::PersistentPoison, {20, 2, 0, 10});
    run.Play("step, step, step");
    EXPECT_EQ(player.Hp(), 1);
    EXPECT_EQ(run.Log()[0], "PersistentPoisonMessageFormatForPlayer Rusk 2");
}

TEST(Floor, LosesItsPatience) {
    TestMasters masters;
    masters.Setting.ActionLimitInfos.push_back({2, "It yawns.", false});
    masters.Setting.GuardianEvents = {{3, "Somebody comes.", int32_t('g')}};
    TestRun run({"#####", "#@..#", "#####"}, masters);
    EXPECT_EQ(run.Sys.FindLastGuardianEvent(), nullptr);
    run.Play("step, step, step, step");
    ASSERT_EQ(run.Log().size(), 2u);
    EXPECT_NE(run.Log()[0].find("It yawns."), std::string::npos);
    EXPECT_NE(run.Log()[1].find("Somebody comes."), std::string::npos);
    EXPECT_EQ(run.Sys.FindLastGuardianEvent()->GuardianEnemyMasterId, int32_t('g'));
}

TEST(Blast, HurtsByItsKind) {
    TestRun run({"#####", "#@..#", "#####"});
    auto& player = run.Sys.Player();
    player.UpdateHp(7);
    using Proc::BlastDamage;
    using Proc::BlastDamageType;
    const auto damage = [&](BlastDamage blast) { return blast.GetDamage(player, run.Sys.Random()); };
    EXPECT_EQ(damage({BlastDamageType::Hp1}), 6);
    EXPECT_EQ(damage({BlastDamageType::HpHalf}), 3);
    EXPECT_EQ(damage({BlastDamageType::Range, 4, 4}), 4);
    EXPECT_EQ(damage({BlastDamageType::Death}), 7);
    player.ApplyStatus(StatusType::Adversity, {9, 150, 150});
    EXPECT_EQ(damage({BlastDamageType::HpHalf}), 6);
    player.UpdateHp(1);
    EXPECT_EQ(damage({BlastDamageType::Hp1}), 1);
}

TEST(Quad, FacesWithTheCellsThatAreNearest) {
    const auto north = CalcFrontQuad({3, 3}, {1, 4});
    EXPECT_EQ(north.Dir, Dir::N);
    EXPECT_EQ(std::vector<Loc>(north.Cells.begin(), north.Cells.end()), (std::vector<Loc>{{3, 4}, {3, 3}}));
    const auto corner = CalcFrontQuad({3, 3}, {6, 6});
    EXPECT_EQ(corner.Dir, Dir::SE);
    EXPECT_EQ(std::vector<Loc>(corner.Cells.begin(), corner.Cells.end()), (std::vector<Loc>{{4, 4}}));
}

TEST(Quad, ABossStrikesFromItsBlockAndComesNearer) {
    auto masters = Cellar();
    auto& boss = masters.AddEnemy('b', "Boss", 50, 3, 0);
    boss.StrategyId = StrategyType::BossKnight;
    boss.AttackMotionId = EnemyAttackMotionType::Boss;
    boss.IsBoss = boss.IsQuad = true;
    TestRun run({"#########", "#@....b.#", "#.......#", "#.......#", "#########"}, masters);
    run.Play("step, step, step");
    EXPECT_EQ(run.First().Loc(), (Loc{1, 3}));
    EXPECT_EQ(run.Sys.Player().Hp(), 20);
    run.Play("step, step");
    EXPECT_LT(run.Sys.Player().Hp(), 20);
}

TEST(AutoDash, HeadsForWhatIsNewAheadAndAroundEnemies) {
    TestRun run({"##########", "#........#", "#@.......+", "#........#", "##########"}, Cellar());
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
    run.Sys.AddEnemy(EnemyFactory::Create(run.Sys, *run.Masters->GetEnemy('n'), {2, 4}));
    const auto around = dash(Dir::E);
    EXPECT_EQ(around.size(), 7u);
    EXPECT_NE(around, "2222222");
    EXPECT_EQ(run.Sys.Player().Loc(), (Loc{2, 8}));
    EXPECT_EQ(dash(Dir::SE), "?");  // against the wall
}

}  // namespace
}  // namespace pelmora

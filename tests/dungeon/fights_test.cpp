// Blows and blasts, and what becomes of those who are struck.
#include <gtest/gtest.h>

#include "dungeon/actors/acts/act.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/fixture.h"
#include "dungeon/skills/damage_steps.h"
#include "masterdata/gallery.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"
#include "savedata/player_act_type.h"

namespace pelmora {
namespace {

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
    EXPECT_EQ(run.Log(), (std::vector<std::string>{"MissAttackFormat Rusk", "MissAttackFormat Slime"}));
    EXPECT_EQ(run.First().Loc().ToPosition(), run.First().Position());
}

TEST(Blow, MetalBodiesLoseOnePointUnlessItIsCritical) {
    TestMasters masters;
    masters.Enemies['s'].ImageId = 11;
    TestRun run({"#####", "#@s.#", "#####"}, masters);
    run.Play("attack E");
    EXPECT_EQ(run.First().Hp(), 7);
}

TEST(Blow, TwoInOneMotionEachCount) {
    TestMasters masters;
    masters.Enemies['s'].AttackMotionId = EnemyAttackMotionType::Samurai;
    TestRun run({"#####", "#@s.#", "#####"}, masters);
    run.Play("step");
    const std::string one = "TakeDamageFromMessageFormat Slime 4";
    EXPECT_EQ(run.Log(), (std::vector<std::string>{one, one}));
    EXPECT_EQ(run.Sys.Player().Hp(), 12);
    run.First().ApplyStatus(StatusType::Seal, {1});
    run.Play("step");
    EXPECT_EQ(run.Sys.Player().Hp(), 8);
    run.Sys.Player().ApplyStatus(StatusType::DirectAttackReflection, {9, 50});
    run.Play("step");
    EXPECT_EQ(run.Sys.Player().Hp(), 0);  // the second blow is struck all the same
}

TEST(Blow, IsHeardAsASwingAndAThud) {
    TestMasters masters;
    masters.Hero.ImageId = 1;
    masters.Enemies['s'].AttackMotionId = EnemyAttackMotionType::Samurai;
    masters.Enemies['s'].ImageId = 63;
    masters.Enemies['s'].Hp = 100;
    TestRun run({"#####", "#@s.#", "#####"}, masters.Build(), 1, 0, {.assetFolder = BINARY_DIR "/assets"});
    AudioPlayer player(AssetManager().Sounds());
    run.Sys.Audio = &player;
    std::vector<std::pair<std::string, int64_t>> heard;
    const auto listener = run.Engine.SoundBegan.Subscribe(
        [&](const auto& sound) { heard.emplace_back(sound->clip->name, run.Engine.Frame()); });
    run.Play("attack E");
    const char* const expected[] = {"sword-gesture1", "damage01",       "sword-gesture1",
                                    "damage02",       "sword-gesture1", "damage02"};
    ASSERT_EQ(heard.size(), std::size(expected));
    for (size_t i = 0; i < heard.size(); i++) {
        EXPECT_TRUE(heard[i].first.find(expected[i]) != std::string::npos) << heard[i].first << " " << heard[i].second;
        // Only the swing of an enemy's first blow comes ahead of its thud.
        if (i % 2 == 1) EXPECT_NEAR(double(heard[i].second - heard[i - 1].second), i == 3 ? 6 : 0, 1) << i;
    }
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

// The hero's offense is 5.7; the giant has 60 HP, 12 attack and 3 defense, and sleeps lightly where it says so.
TEST(Rules, ComeToExactNumbers) {
    using Run = TestRun&;
    const auto lostHp = [](const CharacterBase& who) { return who.MaxHp() - who.Hp(); };
    const auto strike = [&](Run run) { return run.Play("attack E"), lostHp(run.First()); };
    const auto suffer = [&](Run run) { return run.Play("step"), lostHp(run.Sys.Player()); };
    const auto give = [](CharacterBase& who, StatusType status, int32_t value = 0) {
        who.ApplyStatus(status, {9, value});
    };
    const auto asleep = [&](Run run) {
        give(run.First(), StatusType::LightSleep);
        return run.Play("step"), int32_t(run.First().IsStatusSleepFamily());
    };
    const auto dropped = [](Run run) {
        run.First().SwapHp(1);
        return run.Play("attack E"), int32_t(run.Sys.FieldItems.size());
    };
    const auto trapsLeft = [](Run run) {
        run.Sys.FieldTraps.push_back(std::make_shared<FieldTrap>(run.Masters->Traps()[0], Loc{2, 1}, run.Sys));
        return run.Play("move S"), int32_t(run.Sys.FieldTraps.size());
    };
    const auto asIs = [](TestMasters&) {};
    const auto critical = [](TestMasters& masters) { masters.Setting.PlayerCriticalHitProbability = 100; };
    const auto metal = [](TestMasters& masters) { masters.Enemies['g'].ImageId = 11; };
    const struct {
        const char* What;
        int32_t Number;
        std::function<void(TestMasters&)> Change;
        std::function<int32_t(Run)> Measure;
    } cases[] = {
        {"a blow", 4, asIs, strike},
        {"a critical blow", 7, critical, strike},
        {"a blow on metal", 1, metal, strike},
        {"a critical blow on metal", 7, [&](TestMasters& masters) { metal(masters), critical(masters); }, strike},
        {"an enemy's blow", 12, asIs, suffer},
        {"with OffenseUp", 15, asIs, [&](Run run) { return give(run.First(), StatusType::OffenseUp), suffer(run); }},
        {"against DefenseUp", 8, asIs,
         [&](Run run) { return give(run.Sys.Player(), StatusType::DefenseUp), suffer(run); }},
        {"sleepers beside the player", 0, asIs, asleep},
        {"sleepers beside a player with Stealth", 1, asIs,
         [&](Run run) { return give(run.Sys.Player(), StatusType::Stealth), asleep(run); }},
        {"drops", 0, asIs, dropped},
        {"drops with the bonus", 1, asIs,
         [&](Run run) { return give(run.First(), StatusType::ItemDropProbabilityBonus, 100), dropped(run); }},
        {"sturdy traps after use", 1, asIs, trapsLeft},
        {"frail traps after use", 0, [](TestMasters& masters) { masters.Others.Trap[0].FailureProbability = 100; },
         trapsLeft},
        {"the attack base after two levels won and one lost", 6, asIs,
         [](Run run) {
             run.Sys.Player().ObtainExp(60, run.Sys.Random());
             run.Sys.Player().ForceLevelDown(run.Sys.Random());
             return run.Sys.Player().AttackBaseValue;
         }},
    };
    for (const auto& c : cases) {
        TestMasters masters;
        masters.Setting.EnemyWakeUpProbabilityOnAdjacency = 100;
        masters.AddItem(2, "Tea", ItemCategoryType::Potion);
        masters.Enemies['g'].DropItemTableType = EnemyDropItemTableType::EnemyDropItemMaster;
        masters.Others.EnemyDropItem = {{.EnemyId = 'g', .ItemId = 2, .Probability = 1}};
        masters.Others.Trap = {{.Id = 1, .Skill = Skill{SkillType::DecreaseSatiety, {1}}, .FireProbability = 100}};
        c.Change(masters);
        TestRun run({"#####", "#@g.#", "#...#", "#####"}, masters);
        EXPECT_EQ(c.Measure(run), c.Number) << c.What;
    }
}

// ── what happens to the player by itself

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

TEST(Player, HealsFasterAsSoonAsThereIsMoreToHeal) {
    TestRun run({"####", "#@.#", "####"});
    auto& player = run.Sys.Player();
    player.HealHpAndMaxHpUp(0, 380);
    const int32_t hp = player.Hp();
    run.Play("step");
    EXPECT_EQ(player.Hp(), hp + 2);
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

// ── bombs, and others that a blow provokes

TestMasters WithBombs() {
    TestMasters masters;
    auto& bomber = masters.AddEnemy('b', "Popper", 20, 0, 0);
    bomber.StrategyId = StrategyType::Blast;
    bomber.StrategyValue1 = 99, bomber.StrategyValue2 = 98;
    bomber.StrategyRestValues = {1};
    auto& jam = masters.AddEnemy('j', "Jam", 30, 0, 0);
    jam.StrategyId = StrategyType::Division;
    jam.StrategyValue1 = 100;
    return masters;
}

TEST(Blast, OneExplosionSetsOffTheNext) {
    TestRun run({"##########", "#@b.s....#", "#..bb..s.#", "#........#", "##########"}, WithBombs());
    auto& sealed = *FindEnemy({2, 4}, run.Sys);
    sealed.ApplyStatus(StatusType::Seal, {99});
    for (auto* enemy : run.Sys.GetEnemies()) enemy->ForceApplyStatus(StatusType::DeepSleep, 99);
    run.Sys.Player().ApplyStatus(StatusType::Invincible, {99});
    run.Play("attack E");
    EXPECT_EQ(run.Draw()[1] + run.Draw()[2],
              "#@.......#"
              "#......s.#");  // the sealed one died, but took nobody along
}

TEST(Blast, ATimeBombGoesOffAtTheEndOfItsLastTurnAndLeavesOfThePlayerWhatItSays) {
    for (const auto& [value, hp] : {std::pair(0, 1), std::pair(1, 10)}) {
        TestRun run({"#######", "#@....#", "#...ss#", "#######"});
        auto& player = run.Sys.Player();
        for (auto* enemy : run.Sys.GetEnemies()) enemy->ForceApplyStatus(StatusType::DeepSleep, 99);
        run.First().ApplyStatus(StatusType::TimeBomb, {3, 0, 0});
        player.ApplyStatus(StatusType::TimeBomb, {3, value, 0});
        run.Play("step, step");
        EXPECT_EQ(run.Sys.GetEnemies().size(), 2u);
        EXPECT_EQ(player.Hp(), 20);
        run.Play("step");
        EXPECT_TRUE(run.Sys.GetEnemies().empty());
        EXPECT_EQ(player.Hp(), hp);
        EXPECT_FALSE(player.IsStatus(StatusType::TimeBomb));
    }
}

TEST(Blast, OfItsOwnTimeBombDoesNotCatchALargeBoss) {
    TestMasters masters;
    masters.Enemies['g'].IsBoss = masters.Enemies['g'].IsQuad = true;
    TestRun run({"########", "#@..g..#", "#......#", "########"}, masters);
    auto& boss = run.First();
    boss.ForceApplyStatus(StatusType::DeepSleep, 99);
    boss.ApplyStatus(StatusType::TimeBomb, {1, 0, 0});
    run.Play("step");
    EXPECT_FALSE(boss.IsStatus(StatusType::TimeBomb));
    EXPECT_EQ(boss.Hp(), 60);
}

TEST(Blast, OpensTheStairsOnlyWithTheLastBoss) {
    for (const auto& [row, bossesLeft] : {std::pair("#@g...g#", 1), std::pair("#g@g...#", 0)}) {
        TestMasters masters;
        masters.Enemies['g'].IsBoss = true;
        TestRun run({"########", row, "#....>.#", "########"}, masters);
        run.Sys.Floor().HideStairs();
        for (auto* boss : run.Sys.GetEnemies()) boss->ForceApplyStatus(StatusType::DeepSleep, 99);
        const TrapMaster mine{.Skill = Skill{SkillType::Blast, {1}}};
        run.Sys.FieldTraps.push_back(std::make_shared<FieldTrap>(mine, run.Sys.Player().Loc(), run.Sys));
        run.Do({PlayerActType::FireTrapByFootCommand});
        EXPECT_EQ(std::ssize(run.Sys.GetEnemies()), bossesLeft) << row;
        EXPECT_EQ(run.Sys.Floor().IsStairsVisible(), bossesLeft == 0) << row;
    }
}

TEST(Blast, ThatFellsThePlayerWithTheBossStillOpensTheStairs) {
    struct BothFall final : Act {
        using Act::Act;
        Routine Run(MainSystem& sys) override {  // in one tick
            sys.Player().UpdateHp(0);
            auto& boss = *sys.GetEnemies().front();
            boss.DamageHp(boss.Hp(), {}, {}, sys.Random());
            boss.OnDied(DeathCauseType::DestructionInvolved, false);
            co_return;
        }
    };
    TestMasters masters;
    masters.Enemies['g'].IsBoss = true;
    masters.AddItem(1, "Second Wind", ItemCategoryType::Potion, Skill{SkillType::Revive});
    TestRun run({"########", "#@g....#", "#....>.#", "########"}, masters);
    run.Sys.Floor().HideStairs();
    run.Give(1);
    run.Sys.AddAct(std::make_unique<BothFall>(run.Sys.Player()), ActPriority::Highest);
    run.Sys.ChangeGameState(GameState::Act);
    run.Idle();
    EXPECT_GT(run.Sys.Player().Hp(), 0);
    EXPECT_TRUE(run.Sys.GetEnemies().empty());
    EXPECT_TRUE(run.Sys.Floor().IsStairsVisible());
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

TEST(Division, FindsRoomOrDoesNotHappen) {
    TestRun run({"#######", "#@j...#", "#.....#", "#######"}, WithBombs());
    run.First().ForceApplyStatus(StatusType::Confusion, 99);
    run.Play("attack E");
    ASSERT_EQ(run.Sys.GetEnemies().size(), 2u);
    EXPECT_EQ(run.Sys.GetEnemies()[1]->Name(), "Jam");

    TestRun narrow({"####", "#@j#", "####"}, WithBombs());
    narrow.Play("attack E");
    EXPECT_EQ(narrow.Sys.GetEnemies().size(), 1u);
}

// ── friends

TEST(Capture, WhoIsBeatenMayComeHomeOnce) {
    TestMasters masters;
    masters.Dungeon.CanCaptureEnemy = true;
    masters.Enemies['s'].Hp = 1;
    masters.Enemies['s'].CaptureSuccessRate = 10000;
    const auto entry = std::make_shared<GalleryMasterEnemy>();
    entry->EnemyMasterIds = {'s'};
    masters.Others.Gallery = {entry};
    TestRun run({"#######", "#s@s..#", "#.....#", "#######"}, masters);
    std::vector<std::string> boxes;
    run.Sys.ShowMessageBox = [&](std::string text, CommonDialogMode) {
        boxes.push_back(text);
        return FromResult(true);
    };
    run.Play("attack E, attack W");
    EXPECT_TRUE(run.Sys.GetEnemies().empty());
    EXPECT_EQ(boxes, std::vector<std::string>{"EnemyCaptureOnAcceptance Slime"});  // the second one is not asked
}

}  // namespace
}  // namespace pelmora

#include <gtest/gtest.h>

#include "dungeon/core/dungeon.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/fixture.h"
#include "dungeon/whole_run.h"
#include "masterdata/ability_type.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"
#include "masterdata/tables.h"
#include "savedata/player_act_type.h"

namespace pelmora {
namespace {

TEST(WholeRun, WhateverIsDoneTheTurnsGoOnAndTheStairsCanBeReached) {
    const auto& masters = pelmora::Masters();
    Wanderer wanderer(1);
    int floors = 0, turns = 0;
    for (uint32_t seed = 1; floors < 200 || turns < 50000; seed++, floors++) {
        const auto& dungeon = masters.Dungeons()[seed % masters.Dungeons().size()];
        const int32_t floor = 1 + int32_t(seed * 7) % dungeon.FloorCount;
        SCOPED_TRACE("dungeon " + std::to_string(dungeon.Id) + ", floor " + std::to_string(floor) + ", seed " +
                     std::to_string(seed));
        WholeRun run(masters, dungeon.Id, seed, floor);
        const Loc stairs = run.Sys.Floor().StairsLoc();
        ASSERT_TRUE(dungeon.IsPuzzle() || run.WayTo(stairs) || run.Sys.Player().Loc() == stairs);
        for (int i = 0; i < 250 && run.IsAsked(); i++, turns++) {
            if (i % 10 == 0) run.Sys.Player().Revive();  // or it would not get far
            run.Do(wanderer.Choose(run));
        }
    }
}

// The expected end holds for every build. It changes with the rules and with the order in which they draw, and then old
// replays and suspended runs lose their way, too.
TEST(WholeRun, TheSameScriptHasTheSameEndHoweverLongThePlayerThinks) {
    const auto masters = SmallCellar().Build();
    for (const int thinking : {0, 7}) {
        WholeRun run(*masters, 1, 2026);
        int32_t commands = 0, eaten = 0;
        for (; run.IsAsked() && commands < 5000; commands++) {
            for (int i = 0; i < thinking * (commands % 3); i++) run.Tick();
            const auto command = Script(run);
            const auto item = run.Sys.Player().GetItem(command.Arg1);
            eaten += item && item->IsType(ItemCategoryType::Food);
            run.Do(command);
        }
        ASSERT_TRUE(run.Sys.Result());
        const auto& end = *run.Sys.Result();
        EXPECT_EQ(end.ResultType, DungeonResultType::GameOver);
        EXPECT_TRUE(run.Sys.Player().EquippedWeapon);
        EXPECT_EQ(Format("{0} commands, {1} turns, floor {2}, level {3}, {4} eaten, next draw {5}", commands,
                         end.DungeonTurnCount, end.FloorNumber, run.Sys.Player().LevelValue(), eaten,
                         run.Sys.Random().NextUInt()),
                  "228 commands, 229 turns, floor 3, level 2, 2 eaten, next draw 3877886325");
    }
}

TEST(WholeRun, ItsSeedAlsoDecidesWhatAHigherFirstLevelBrings) {
    TestRun run({"###", "#@#", "###"});
    run.Sys.Model->Seed = 5;
    const auto maxHp = [&] {
        return PlayerFactory::Create(run.Sys, run.Masters->Characters()[0], {}, 18, false)->MaxHp();
    };
    const int32_t first = maxHp();
    run.Tick();
    EXPECT_EQ(maxHp(), first);
}

// Where the enemies have come to stand, and the next draw. Either alone may be the same by chance.
uint32_t EndOf(const MainSystem& sys) {
    uint32_t end = sys.Random().NextUInt();
    for (const auto* enemy : sys.GetEnemies()) end = end * 31 + uint32_t(enemy->Loc().Row * 100 + enemy->Loc().Col);
    return end;
}

// Each of these short runs meets something that the cellar above doesn't have. After a change of the draws that is
// meant, record them anew: the test prints the ends that it finds.
TEST(WholeRun, OneDrawTooManyIsNoticedWhereverItIsMade) {
    using enum ItemCategoryType;
    TestMasters masters;
    masters.AddItem(1, "Pin", Weapon).Abilities = {{AbilityType::NoEffectDowngradeEquippedWeapon, 50}};
    masters.AddItem(2, "Lid", Shield).Abilities = {{AbilityType::NoEffectDowngradeEquippedShield, 50}};
    masters.AddItem(3, "Tea", Potion);
    masters.AddItem(4, "Toothpick", Arrow);
    masters.Dungeon.CanCaptureEnemy = true;
    masters.Enemies['s'].Hp = 1;
    masters.Enemies['s'].CaptureSuccessRate = 5000;
    masters.Setting.EnemyPopupCountThreshold = 1;
    masters.Setting.EnemyPopupTurns = 2;
    masters.Others.FloorEnemy = {{.Id = 1, .SettingId = 1, .EnemyId = 's', .Probability = 1}};
    const auto addWithSkill = [&](char letter, SkillType skill) {
        auto& row = masters.AddEnemy(letter, "Pest", 50, 1, 0);
        row.Skill = Skill{skill, {1}};
        row.SkillConditionType = SkillConditionType::CanDirectAttack;
        row.SkillInvokeProbability = 100;
    };
    addWithSkill('t', SkillType::StealItem);
    addWithSkill('r', SkillType::DowngradeEquippedWeaponOrShield);
    auto& jam = masters.AddEnemy('j', "Jam", 50, 1, 0);
    jam.StrategyId = StrategyType::DivisionByPhysicalDamage;
    jam.StrategyValue1 = 99;
    jam.StrategyRestValues = {'j', 1, 's', 1};
    masters.Setting.TrapArrowHitProbability = 50;
    masters.Others.Trap = {{.Id = 1, .Skill = Skill{SkillType::TrapArrow, {1, 9, 4, 0}}, .FireProbability = 100}};

    const std::vector<std::string> rooms = {"##################", "#@....+++........#", "#.....###........#",
                                            "#.....###........#", "#########........#", "#########........#",
                                            "#########........#", "#########........#", "##################"};
    const auto with = [&](char enemy) {
        auto floor = rooms;
        floor[1][2] = enemy;
        return floor;
    };
    const struct {
        const char* What;
        std::vector<std::string> Floor;
        void (*Play)(TestRun&);
        uint32_t End;
    } cases[] = {
        // Every cell of the room will do. Where draws are repeated until one fits, they swallow one too many.
        {"an enemy appears",
         {"############", "#+##########", "############", "############", "############", "############",
          "############", "######@....#", "######.....#", "############"},
         [](TestRun& run) {
             run.Sys.Player().UpdateLoc({1, 1});
             run.Play("step, step");
         },
         3784402328},
        {"a warp", with('g'), [](TestRun& run) { run.Use(run.Sys.Player(), SkillType::Warp, {}); }, 3881440085},
        {"a capture", with('s'), [](TestRun& run) { run.Play("attack E"); }, 4004533041},
        {"an enemy house", with('g'),
         [](TestRun& run) {
             run.First().UpdateLoc({7, 16});
             run.First().ApplyStatus(StatusType::LightSleep);
             run.Sys.Floor().Rooms().back().IsEnemyHouse = true;
             run.Sys.Player().UpdateLoc({1, 8});
             run.Play("move E");
         },
         3102060097},
        {"a thief", with('t'),
         [](TestRun& run) {
             for (int i = 0; i < 3; i++) run.Give(3);
             run.Play("step");
         },
         3784402131},
        {"damaged gear", with('r'),
         [](TestRun& run) {
             for (const int32_t id : {1, 2}) run.Sys.Player().Equip(run.Give(id));
             run.Play("step");
         },
         3881440085},
        {"a division", with('j'), [](TestRun& run) { run.Play("attack E"); }, 2761829141},
        {"a trap's arrow", with('g'),
         [](TestRun& run) {
             run.Sys.FieldTraps.push_back(std::make_shared<FieldTrap>(run.Masters->Traps()[0], Loc{1, 1}, run.Sys));
             run.Do({PlayerActType::FireTrapByFootCommand});
         },
         3881440085},
    };
    for (const auto& c : cases) {
        TestRun run(c.Floor, masters, 2026);
        c.Play(run);
        EXPECT_EQ(EndOf(run.Sys), c.End) << c.What;
    }

    auto cellar = SmallCellar();
    for (auto& floor : cellar.Others.FloorSetting) floor.MHProbability = 100, floor.MHPlaceEnemyMaxCount = 5;
    const auto tables = cellar.Build();
    EXPECT_EQ(EndOf(WholeRun(*tables, 1, 2026).Sys), 1997958017u) << "a floor with an enemy house";
}

TEST(WholeRun, AFallThroughAPitStoresTheLapOfATimeAttack) {
    WholeRun run(Masters(), 10, 5);
    for (int tick = 0; tick < 20 * kTicksPerSecond; tick++) run.Tick();
    const auto pit = std::ranges::find(Masters().Traps(), "pit", &TrapMaster::ImageName);
    run.Sys.FieldTraps.push_back(std::make_shared<FieldTrap>(*pit, run.Sys.Player().Loc(), run.Sys));
    run.Do({PlayerActType::FireTrapByFootCommand});
    ASSERT_EQ(run.Sys.Dungeon().FloorNumber, 2);
    EXPECT_GE(run.Sys.Dungeon().LapRecordsSeconds[0], 20);
}

TEST(WholeRun, DownTheStairsOfTheOldCellar) {
    WholeRun run(Masters(), 2, 5);
    for (int turns = 0; run.IsAsked() && turns < 3000; turns++) {
        run.Sys.Player().Revive();
        const auto way = run.WayTo(run.Sys.Floor().StairsLoc()).value_or(Dir(turns % 8));
        const bool isBlocked = FindEnemy(run.Sys.Player().Loc().Forward(way), run.Sys);
        run.Do({isBlocked ? PlayerActType::Attack : PlayerActType::Move, way});
    }
    ASSERT_TRUE(run.Sys.Result());
    EXPECT_EQ(run.Sys.Result()->ResultType, DungeonResultType::GameClear);
    EXPECT_EQ(run.Sys.Result()->FloorNumber, 10);
}

}  // namespace
}  // namespace pelmora

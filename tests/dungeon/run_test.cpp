#include <gtest/gtest.h>

#include "dungeon/fixture.h"
#include "dungeon/whole_run.h"
#include "masterdata/tables.h"

namespace pelmora {
namespace {

// Somebody without a plan, who tries whatever is possible.
class Wanderer {
public:
    explicit Wanderer(uint32_t seed) : _random(seed) {}
    PlayerActRecord Choose(const WholeRun& run) {
        const auto& player = run.Sys.Player();
        if (player.Loc() == _goal || Chance(0.02f)) _goal = AnyCell(run);
        if (Chance(0.75f)) {
            const Dir way = run.WayTo(_goal).value_or(AnyDir());
            const bool isBlocked = run.Sys.FindEnemy(player.Loc().Forward(way));
            return {isBlocked ? PlayerActType::Attack : PlayerActType::Move, way};
        }
        using enum PlayerActType;
        constexpr PlayerActType kAll[] = {Move,
                                          Stepping,
                                          Attack,
                                          UseOwnItem,
                                          UseOwnItem,
                                          UseOwnItem,
                                          PutOwnItem,
                                          ThrowOwnItem2,
                                          ThrowOwnItem2,
                                          UseFootItem,
                                          TakeFootItem,
                                          ShootArrow,
                                          ApplyOwnItemByOwnItem,
                                          ThrowFootItem2,
                                          SwapFootItem,
                                          FireTrapByFootCommand};
        const auto type = kAll[_random.Range(0, int32_t(std::size(kAll)))];
        const int32_t first = AnyItem(player), second = AnyItem(player);
        return {type, AnyDir(), first, type == ShootArrow ? int32_t(ShootArrowCauseType::Equipped) : second};
    }

private:
    bool Chance(float p) { return _random.Value() < p; }
    Dir AnyDir() { return Dir(_random.Range(0, 8)); }
    int32_t AnyItem(const Player& player) {
        const auto& items = Chance(0.8f) ? player.Items() : player.Crystals();
        return items.empty() ? 0 : items[std::size_t(_random.Range(0, int32_t(items.size())))]->Id;
    }
    Loc AnyCell(const WholeRun& run) {
        if (Chance(0.1f)) return run.Sys.Floor().StairsLoc();
        const auto cells = run.Sys.Floor().CollectRoomCellLocs();
        return cells[std::size_t(_random.Range(0, int32_t(cells.size())))];
    }
    VisualRandom _random;
    Loc _goal;
};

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
        ASSERT_TRUE(run.WayTo(stairs) || run.Sys.Player().Loc() == stairs);
        for (int i = 0; i < 250 && run.IsAsked(); i++, turns++) {
            if (i % 10 == 0) run.Sys.Player().Revive();  // or it would not get far
            run.Do(wanderer.Choose(run));
        }
    }
}

// Three floors with slimes, a sword and bread; on the last one waits a giant.
TestMasters SmallCellar() {
    TestMasters masters;
    masters.Setting.DamageMaxCoefficient = 130;
    masters.Setting.PlayerAttackHitProbability = masters.Setting.EnemyAttackHitProbability = 80;
    masters.Setting.PlayerSatietyDecTurns = 2;
    masters.Hero.InitialHp = 50;
    masters.Enemies['s'].Atk = 3;
    ItemMaster sword, bread;
    sword.Id = 1, sword.Type = ItemCategoryType::Weapon, sword.Strength = 3;
    bread.Id = 2, bread.Type = ItemCategoryType::Food, bread.Skill = Skill{SkillType::Bread, {50}};
    masters.Items = {sword, bread};
    auto& tables = masters.Others;
    tables.Floor.clear();
    for (int32_t id = 1; id <= 3; id++) {
        FloorMaster floor;
        floor.Id = floor.SettingId = id;
        tables.Floor.push_back(floor);
        FloorSettingMaster setting;
        setting.Id = id;
        setting.FloorRowSize = setting.FloorColSize = 28;
        setting.FloorRoomMinCount = 3, setting.FloorRoomMaxCount = 4, setting.DiggingRate = 3, setting.WaterRate = 5;
        setting.PlaceEnemyMinCount = setting.PlaceItemMinCount = 4;
        setting.PlaceEnemyMaxCount = setting.PlaceItemMaxCount = 7;
        tables.FloorSetting.push_back(setting);
        FloorEnemyMaster enemy;
        enemy.SettingId = id, enemy.EnemyId = id < 3 ? 's' : 'g', enemy.Probability = 1;
        tables.FloorEnemy.push_back(enemy);
        for (const int32_t itemId : {1, 2}) {
            FloorItemMaster item;
            item.SettingId = id, item.ItemId = itemId, item.Probability = itemId;
            tables.FloorItem.push_back(item);
        }
    }
    return masters;
}

// Wears and eats what it finds, strikes whoever is near and goes down; on the last floor it waits for its end.
PlayerActRecord Script(const WholeRun& run) {
    const auto& player = run.Sys.Player();
    for (const auto& item : player.Items()) {
        const bool isUseful = item->IsType(ItemCategoryType::Weapon) ? !player.EquippedWeapon : player.Satiety() < 60;
        if (isUseful) return {PlayerActType::UseOwnItem, player.Dir, item->Id};
    }
    for (const Dir dir : Dirs::All)
        if (run.Sys.FindEnemy(player.Loc().Forward(dir)) && player.IsReachAttack(dir))
            return {PlayerActType::Attack, dir};
    if (run.Sys.Dungeon().IsBottomFloor()) return {PlayerActType::Stepping, player.Dir};
    for (const auto& item : run.Sys.FieldItems)
        if (const auto way = run.WayTo(item->Loc)) return {PlayerActType::Move, *way};
    return {PlayerActType::Move, run.WayTo(run.Sys.Floor().StairsLoc()).value_or(Dir::N)};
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

TEST(WholeRun, DownTheStairsOfTheOldCellar) {
    WholeRun run(Masters(), 2, 5);
    for (int turns = 0; run.IsAsked() && turns < 3000; turns++) {
        run.Sys.Player().Revive();
        const auto way = run.WayTo(run.Sys.Floor().StairsLoc()).value_or(Dir(turns % 8));
        const bool isBlocked = run.Sys.FindEnemy(run.Sys.Player().Loc().Forward(way));
        run.Do({isBlocked ? PlayerActType::Attack : PlayerActType::Move, way});
    }
    ASSERT_TRUE(run.Sys.Result());
    EXPECT_EQ(run.Sys.Result()->ResultType, DungeonResultType::GameClear);
    EXPECT_EQ(run.Sys.Result()->FloorNumber, 10);
}

}  // namespace
}  // namespace pelmora

#include <gtest/gtest.h>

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
        constexpr PlayerActType kAll[] = {
            Move,           Stepping,       Attack,       UseOwnItem,   UseOwnItem, UseOwnItem,           PutOwnItem,
            ThrowOwnItem2,  ThrowOwnItem2,  UseFootItem,  TakeFootItem, ShootArrow, ApplyOwnItemByOwnItem,
            ThrowFootItem2, SwapFootItem,   FireTrapByFootCommand};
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

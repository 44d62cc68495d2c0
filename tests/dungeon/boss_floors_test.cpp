// The floors of bosses and of the tutorial as they ship.
#include <gtest/gtest.h>

#include <functional>
#include <unordered_set>

#include "dungeon/actors/acts/act_enemy.h"
#include "dungeon/actors/strategy.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/dungeon_event.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/view/map_chips.h"
#include "dungeon/whole_run.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"
#include "masterdata/tables.h"
#include "savedata/player_act_type.h"

namespace pelmora {
namespace {

template <class CanStep>
std::unordered_set<Loc> CollectReachableLocs(Loc start, CanStep canStep) {
    std::unordered_set<Loc> reached{start};
    for (std::vector<Loc> open{start}; !open.empty();) {
        const Loc from = Pop(open);
        for (const Dir dir : Dirs::All)
            if (canStep(from, dir) && reached.insert(from.Forward(dir)).second) open.push_back(from.Forward(dir));
    }
    return reached;
}

void ForEachBossFloor(const std::function<void(WholeRun&)>& check) {
    int count = 0;
    for (const auto& dungeon : Masters().Dungeons())
        for (int32_t number = 1; number <= dungeon.FloorCount; number++) {
            const auto* setting =
                Masters().GetFloorSetting(Masters().GetFloor(dungeon.FloorId + number - 1)->SettingId);
            if (setting->Bgm != DungeonBgmType::Boss) continue;
            SCOPED_TRACE("fixed floor " + std::to_string(setting->FixedFloorId.value()));
            WholeRun run(Masters(), dungeon.Id, 1, number);
            check(run);
            count++;
        }
    EXPECT_GE(count, 15);
}

TEST(TutorialFloors, NoWayToTheStairsMissesALesson) {
    int lessons = 0;
    for (int32_t number = 1; number <= 2; number++) {
        WholeRun run(Masters(), 1, 1, number);
        const auto& floor = run.Sys.Floor();
        for (const auto& tips : run.Sys.FieldTips) {
            const auto reached = CollectReachableLocs(run.Sys.Player().Loc(), [&](Loc from, Dir dir) {
                return from.Forward(dir) != tips->Loc && floor.CanAdvance(from, dir, false);
            });
            EXPECT_FALSE(reached.contains(floor.StairsLoc())) << tips->Master->Title;
            lessons++;
        }
    }
    EXPECT_GE(lessons, 5);
}

TEST(BossFloors, ThePlayerAndEveryBossCanReachEveryCell) {
    ForEachBossFloor([](WholeRun& run) {
        const auto& floor = run.Sys.Floor();
        ASSERT_EQ(floor.Rooms().size(), 1u);
        EXPECT_TRUE(floor.Rooms()[0].OuterEntrances.empty()) << "no boss follows into a passage";
        const auto cells = floor.CollectRoomCellLocs();
        const auto canWalk = [&](Loc from, Dir dir) { return floor.CanAdvance(from, dir, false); };
        EXPECT_EQ(CollectReachableLocs(run.Sys.Player().Loc(), canWalk).size(), cells.size());

        const auto canWalkQuad = [&](Loc from, Dir dir) { return floor.CanAdvanceQuad(from, dir, false); };
        for (const auto* boss : run.Sys.GetEnemies()) {
            const auto places = CollectReachableLocs(boss->Loc(), canWalkQuad);
            for (const Loc cell : cells) {
                const auto strikes = [&](Loc place) {
                    return floor.CanAdvance(cell, cell.NearestLoc(place.Quad()), true);
                };
                EXPECT_TRUE(std::ranges::any_of(places, strikes)) << cell.ToString();
            }
        }
    });
}

// A boss far north whose upper left cell is in another column makes the player face east or west.
TEST(BossFloors, ThePlayerStartsFacingTheBosses) {
    ForEachBossFloor([](WholeRun& run) {
        for (const auto* boss : run.Sys.GetEnemies()) {
            const Loc way = boss->Loc() - run.Sys.Player().Loc();  // half a cell less than to its middle
            const bool isBeside = std::abs(2 * way.Col + 1) > std::abs(2 * way.Row + 1);
            EXPECT_EQ(run.Sys.Player().Dir, !isBeside ? Dir::N : way.Col > 0 ? Dir::E : Dir::W) << boss->ToString();
        }
    });
}

// The player's numbers hide either all of a boss or nothing, and nothing of one that strikes from any distance.
TEST(BossFloors, NoBossBeginsWithoutItsHead) {
    ForEachBossFloor([](WholeRun& run) {
        constexpr float kNumbers = 490, kCell = Config::ActualMapChipSize;
        constexpr float kHalf = 1.5f * kCell;  // of a boss, around its upper cells
        for (const auto* boss : run.Sys.GetEnemies()) {
            const Vec2 corner = Vec2(boss->Position()) - DungeonEvent::GetCameraPlace(run.Sys);
            const bool isHidden = corner.y - kHalf > kNumbers;
            const bool isFar = boss->Master().SkillConditionType == SkillConditionType::ForSatanDragon;
            const bool isSeen =
                corner.y + kHalf < kNumbers && std::abs(corner.x + kCell / 2) + kCell < Config::ViewWidth / 2;
            EXPECT_TRUE(isSeen || (isHidden && !isFar)) << boss->ToString();
        }
    });
}

// Whether the boss comes within reach of a player who waits. It only walks, and other bosses sleep.
bool Comes(WholeRun& run, Enemy& boss, int turns) {
    auto& player = run.Sys.Player();
    const auto canStrike = [&] {
        return run.Sys.Floor().CanAdvance(player.Loc(), player.Loc().NearestLoc(boss.Loc().Quad()), true);
    };
    run.Sys.Dungeon().FloorTurnCount = 1;  // neither a long stay nor hunger may end the run
    player.IncreaseSatiety(100);
    for (; turns > 0 && !canStrike(); turns--) {
        player.ForceApplyStatus(StatusType::Invincible, 9);
        boss.RemoveStatus(StatusType::DeepSleep);
        for (auto* any : run.Sys.GetEnemies())
            any->ForceApplyStatus(any == &boss ? StatusType::Seal : StatusType::DeepSleep, 9);
        if (!run.IsAsked()) return false;
        run.Do({PlayerActType::Stepping, Dir::N});
    }
    return canStrike();
}

// Bosses walk straight at the player, so a wide obstacle can hold them for ever.
TEST(BossFloors, EveryBossComesToAPlayerWhoWaitsAnywhere) {
    ForEachBossFloor([](WholeRun& run) {
        const auto& floor = run.Sys.Floor();
        auto& player = run.Sys.Player();
        const auto bosses = run.Sys.GetEnemies();
        for (auto* boss : bosses) {
            const Loc start = boss->Loc();
            for (const Loc cell : floor.CollectRoomCellLocs()) {
                const auto isInTheWay = [&](const Enemy* any) {
                    return any == boss ? any->IsOccupy(cell) : any->ChebyshevDistance(cell) <= 3;
                };
                if (std::ranges::any_of(bosses, isInTheWay)) continue;
                player.UpdateLoc(cell);
                EXPECT_TRUE(Comes(run, *boss, 30)) << boss->ToString() << " to " << cell.ToString();
                boss->UpdateLoc(start);
            }
        }
    });
}

bool MayUseSkill(WholeRun& run, Enemy& boss) {
    boss.RemoveStatus(StatusType::Seal);
    Strategy strategy;
    for (int turn = 0; turn < 40; turn++) {
        EnemyList enemies{&boss};
        boss.OnTurnStart();
        for (const auto& act : strategy.Decide(enemies, run.Sys.Player().Loc(), run.Sys))
            if (dynamic_cast<ActEnemySkillAttack*>(act.get())) return true;
    }
    return false;
}

// Who rumbles or breathes straight ahead is answered from behind a pillar: there one strikes him, and he only strikes.
TEST(BossFloors, APillarSheltersFromWhatComesStraightAhead) {
    int count = 0;
    ForEachBossFloor([&](WholeRun& run) {
        auto& boss = *run.Sys.GetEnemies()[0];
        if (boss.Master().SkillConditionType != SkillConditionType::ForSatanDragon) return;
        const Loc start = boss.Loc();
        int shelters = 0;
        for (const Loc cell : run.Sys.Floor().CollectRoomCellLocs()) {
            if (boss.ChebyshevDistance(cell) <= 1) continue;
            run.Sys.Player().UpdateLoc(cell);
            shelters += Comes(run, boss, 30) && !MayUseSkill(run, boss);
            boss.UpdateLoc(start);
        }
        EXPECT_GE(shelters, 2);
        count++;
    });
    EXPECT_GE(count, 4);
}

// The cells around each thing that one can walk round, in a circle.
std::vector<std::vector<Loc>> CollectCircles(const Floor& floor) {
    const auto isFree = [&](Loc loc) { return floor.IsRoomCell(loc); };
    const auto& room = floor.Rooms()[0];
    std::vector<std::vector<Loc>> circles;
    std::unordered_set<Loc> seen;
    for (int row = room.Row; row <= room.EndRow(); row++)
        for (int col = room.Col; col <= room.EndCol(); col++) {
            const Loc start{row, col};
            if (isFree(start) || seen.contains(start)) continue;
            const auto thing = CollectReachableLocs(
                start, [&](Loc from, Dir dir) { return room.IsInside(from) && !isFree(from.Forward(dir)); });
            seen.insert(thing.begin(), thing.end());
            if (!std::ranges::all_of(thing, [&](Loc loc) { return room.IsInside(loc); })) continue;
            std::unordered_set<Loc> around;
            engine::Vec2 middle;
            for (const Loc loc : thing) {
                middle = middle + engine::Vec2{float(loc.Col), float(loc.Row)} * (1 / float(thing.size()));
                for (const Loc next : loc.Neighbors())
                    if (isFree(next)) around.insert(next);
            }
            auto& circle = circles.emplace_back(around.begin(), around.end());
            std::ranges::sort(
                circle, {}, [&](Loc loc) { return std::atan2(float(loc.Row) - middle.y, float(loc.Col) - middle.x); });
        }
    return circles;
}

// Else one could shoot a boss dead from behind a pool.
TEST(BossFloors, NoBossStaysBehindWhatThePlayerWalksRound) {
    ForEachBossFloor([](WholeRun& run) {
        auto& player = run.Sys.Player();
        for (auto* boss : run.Sys.GetEnemies()) {
            const Loc start = boss->Loc();
            for (auto circle : CollectCircles(run.Sys.Floor()))
                for (int way = 0; way < 2; way++, std::ranges::reverse(circle)) {
                    boss->UpdateLoc(start);
                    for (std::size_t step = 0; step < 3 * circle.size(); step++) {
                        const Loc cell = circle[step % circle.size()];
                        if (FindEnemy(cell, run.Sys)) break;  // the boss has cut the way off
                        player.UpdateLoc(cell);
                        Comes(run, *boss, 1);
                        if (step % 5 == 4)
                            EXPECT_TRUE(Comes(run, *boss, 20)) << boss->ToString() << " to " << cell.ToString();
                    }
                }
            boss->UpdateLoc(start);
        }
    });
}

// The chip sets have no pictures for walls that are one cell thick.
TEST(BossFloors, EveryWallBesideTheFloorHasItsEdge) {
    ForEachBossFloor([](WholeRun& run) {
        const auto& floor = run.Sys.Floor();
        auto random = XorshiftRandom::FromSeed(1);
        VariationMapChipResolver variation(DungeonMapChipType::Ice, random);
        for (const Loc cell : floor.CollectRoomCellLocs())
            for (const Loc wall : cell.Neighbors()) {
                if (!floor.IsWallCell(wall)) continue;
                EXPECT_GT(MapChipUtils::GetWallMapChipNo(CollectNeighbors(floor, wall, '#'), variation),
                          MapChip::BrokenRock)
                    << wall.ToString();
            }
    });
}

}  // namespace
}  // namespace pelmora

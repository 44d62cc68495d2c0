// The bosses' floors as they ship.
#include <gtest/gtest.h>

#include <unordered_set>

#include "dungeon/view/map_chips.h"
#include "dungeon/whole_run.h"
#include "masterdata/status_type.h"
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

void ForEachBossFloor(void (*check)(WholeRun&)) {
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

// A boss whose upper left cell is in another column makes the player face east or west.
TEST(BossFloors, ThePlayerStartsFacingTheBosses) {
    ForEachBossFloor([](WholeRun& run) { EXPECT_EQ(run.Sys.Player().Dir, Dir::N); });
}

// Bosses walk straight at the player, so a wide obstacle can hold them for ever.
TEST(BossFloors, EveryBossComesToAPlayerWhoWaitsAnywhere) {
    ForEachBossFloor([](WholeRun& run) {
        const auto& floor = run.Sys.Floor();
        auto& player = run.Sys.Player();
        const auto bosses = run.Sys.GetEnemies();
        for (auto* boss : bosses) {
            const Loc start = boss->Loc();
            const auto canStrike = [&] {
                return floor.CanAdvance(player.Loc(), player.Loc().NearestLoc(boss->Loc().Quad()), true);
            };
            for (const Loc cell : floor.CollectRoomCellLocs()) {
                const auto isInTheWay = [&](const Enemy* any) {
                    return any == boss ? any->IsOccupy(cell) : any->ChebyshevDistance(cell) <= 3;
                };
                if (std::ranges::any_of(bosses, isInTheWay)) continue;
                player.UpdateLoc(cell);
                run.Sys.Dungeon().FloorTurnCount = 1;  // neither a long stay nor hunger may end the run
                player.IncreaseSatiety(100);
                for (int turns = 0; turns < 30 && !canStrike(); turns++) {
                    player.ForceApplyStatus(StatusType::Invincible, 9);
                    // This boss only walks, and another one sleeps.
                    boss->RemoveStatus(StatusType::DeepSleep);
                    for (auto* any : bosses)
                        any->ForceApplyStatus(any == boss ? StatusType::Seal : StatusType::DeepSleep, 9);
                    ASSERT_TRUE(run.IsAsked());
                    run.Do({PlayerActType::Stepping, Dir::N});
                }
                EXPECT_TRUE(canStrike()) << boss->ToString() << " to " << cell.ToString();
                boss->UpdateLoc(start);
            }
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

// Suspended runs and replays: what is stored is enough to go on, or to see it again.
#include <gtest/gtest.h>

#include "dungeon/whole_run.h"
#include "masterdata/tables.h"

namespace pelmora {
namespace {

PackedInterruptionData Suspend(const MainSystem& sys) {
    const PackedInterruptionData data{sys.ToInterruptionData(), sys.ReplayManager.CreateDungeonReplayInterruptionData()};
    const auto bytes = SerializeToBytes(MessagePackSerializerFactory(), data);
    return *DeserializeFromBytes<PackedInterruptionData>(MessagePackSerializerFactory(), bytes);
}
std::string Describe(const MainSystem& sys) {
    auto data = sys.ToInterruptionData();
    data.ElapsedTime = 0;  // curtains take their time
    return ToJson(data);
}

TEST(SuspendedRun, GoesOnAsIfNobodyHadEverLeft) {
    const auto& masters = Masters();
    int32_t turns = 0;
    for (uint32_t seed = 1; seed <= 60; seed++) {
        const auto& dungeon = masters.Dungeons()[seed % masters.Dungeons().size()];
        const int32_t floor = 1 + int32_t(seed * 7) % dungeon.FloorCount;
        SCOPED_TRACE("dungeon " + std::to_string(dungeon.Id) + ", floor " + std::to_string(floor) + ", seed " +
                     std::to_string(seed));
        Wanderer wanderer(seed);
        WholeRun run(masters, dungeon.Id, seed, floor);
        for (int i = 0; i < 60 && run.IsAsked(); i++) run.Do(wanderer.Choose(run));
        if (!run.IsAsked()) continue;
        WholeRun again(masters, Suspend(run.Sys));
        ASSERT_EQ(Describe(again.Sys), Describe(run.Sys));
        for (int i = 0; i < 60 && run.IsAsked(); i++, turns++) {
            const auto command = wanderer.Choose(run);
            run.Do(command);
            again.Do(command);
            ASSERT_EQ(Describe(again.Sys), Describe(run.Sys)) << "after " << i << " more commands";
        }
        if (!run.IsAsked()) continue;
        const WholeRun seen(masters, *again.Sys.ReplayManager.CreateReplayData(DungeonResultType::GameOver));
        EXPECT_EQ(Describe(seen.Sys), Describe(run.Sys));
    }
    EXPECT_GT(turns, 1000);
}

// The record of each floor begins when it is entered and ends with the last command on it.
TEST(Replay, ShowsEveryFloorOfARunAsItWas) {
    auto masters = SmallCellar();
    masters.Setting.FloorReplayTurns = 1000;
    const auto tables = masters.Build();
    WholeRun run(*tables, 1, 2026);
    int32_t floors = 0;
    while (run.IsAsked()) {
        const int32_t floor = run.Sys.Dungeon().FloorNumber;
        std::string end;
        std::optional<DungeonReplayData> record;
        while (run.IsAsked() && run.Sys.Dungeon().FloorNumber == floor) {
            end = Describe(run.Sys);
            record = run.Sys.ReplayManager.CreateReplayData(DungeonResultType::GameOver);
            run.Do(Script(run));
        }
        const WholeRun seen(*tables, *record);
        EXPECT_EQ(Describe(seen.Sys), end);
        EXPECT_FALSE(seen.Sys.Result());
        floors++;
    }
    EXPECT_EQ(floors, 3);
    const WholeRun seen(*tables, *run.Sys.Result()->DungeonReplayData);
    EXPECT_EQ(seen.Sys.Random().NextUInt(), run.Sys.Random().NextUInt());
    EXPECT_EQ(seen.Sys.Player().Hp(), 0);
}

}  // namespace
}  // namespace pelmora

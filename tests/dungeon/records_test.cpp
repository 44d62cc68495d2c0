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
    for (uint32_t seed = 1; seed <= 40; seed++) {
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
        for (int i = 0; i < 60 && run.IsAsked(); i++) {
            const auto command = wanderer.Choose(run);
            run.Do(command);
            again.Do(command);
            ASSERT_EQ(Describe(again.Sys), Describe(run.Sys)) << "after " << i << " more commands";
        }
    }
}

}  // namespace
}  // namespace pelmora

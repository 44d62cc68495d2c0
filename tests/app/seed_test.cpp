#include <gtest/gtest.h>

#include <set>

#include "app/shell/main_scene.h"
#include "app/shell/program.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/run/main_system.h"
#include "gamemodels/dungeon_model.h"
#include "storage/temporary_folder.h"

namespace pelmora {
namespace {

std::vector<int32_t> FloorSeedsOfThreeRuns() {
    const TemporaryFolder folder;
    Program program({.dataFolder = folder.Path, .seed = 5, .language = "en", .isWatched = false});
    const auto wait = [&] {
        for (int tick = 0; tick < 300; tick++) program.Tick();
    };
    wait();
    auto& scene = program.Scene();
    std::vector<int32_t> seeds;
    while (seeds.size() < 3) {
        scene.GameModel.DungeonModel->DeleteStoredRun();
        program.Enter(2, {}, 1);
        wait();
        seeds.push_back(program.Run() ? program.Run()->Dungeon().FloorGenerationRandomSeed : 0);
    }
    return seeds;
}

TEST(Seed, DecidesTheSequenceOfRunsAndEachRunHasItsOwn) {
    const auto seeds = FloorSeedsOfThreeRuns();
    EXPECT_EQ(std::set(seeds.begin(), seeds.end()).size(), 3u);
    EXPECT_EQ(FloorSeedsOfThreeRuns(), seeds);
}

}  // namespace
}  // namespace pelmora

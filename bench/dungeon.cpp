#include <benchmark/benchmark.h>

#include "dungeon/fixture.h"

namespace pelmora {
namespace {

// Turns of walking to and fro with 30 enemies awake and following; presentation included, nothing drawn.
void WalkingTurns(benchmark::State& state) {
    TestMasters masters;
    masters.Enemies['s'].StrategyId = StrategyType::NormalButCannotDirectAttack;
    TestRun run({"##############################", "#@...........................#", "#............................#",
                 "#..................ssssssssss#", "#..................ssssssssss#", "#..................ssssssssss#",
                 "#............................#", "#............................#", "##############################"},
                masters);
    std::vector<std::pair<Enemy*, Loc>> places;
    for (auto* enemy : run.Sys.GetEnemies()) places.emplace_back(enemy, enemy->Loc());
    int walked = 0;
    for (auto _ : state) {
        if (walked++ % 10 == 0) {  // before they close in on the player
            run.Sys.Player().UpdateLoc({1, 1});
            run.Sys.Player().IncreaseSatiety(1);
            for (const auto& [enemy, loc] : places) enemy->UpdateLoc(loc);
        }
        run.Sys.Execute({PlayerActType::Move, walked % 4 < 2 ? Dir::S : Dir::N});
        run.Idle();
    }
}
BENCHMARK(WalkingTurns);

}  // namespace
}  // namespace pelmora

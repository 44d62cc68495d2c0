#include <benchmark/benchmark.h>

#include <ctime>

#include "balance/sensible_player.h"
#include "engine/assets.h"
#include "engine/engine.h"
#include "engine/puppet.h"
#include "masterdata/tables.h"

namespace pelmora {
namespace {

void WalkingFigures(benchmark::State& state) {
    engine::Engine engine({.assetFolder = BINARY_DIR "/assets"});
    std::vector<engine::Puppet*> all;
    for (int i = 0; i < 30; i++) {
        auto& figure = engine.World().AddChild("Figure");
        all.push_back(&figure.AddComponent<engine::Puppet>(engine.Assets().Rig("actors/rusk")));
        all.back()->Play("walk");
    }
    for (auto _ : state) {
        engine.Tick();
        for (const auto* puppet : all) benchmark::DoNotOptimize(puppet->Frame());  // as rules do
    }
}
BENCHMARK(WalkingFigures);

// Plays a whole run of the Old Cellar, and returns its turns.
template <class Choose>
int32_t PlayRun(engine::Engine& engine, uint32_t seed, Choose choose) {
    const auto model = std::make_shared<DungeonPageModel>();
    model->SelectedDungeonMasterId = 2;
    model->SelectedCharacterMasterId = Masters().Characters().at(0).Id;
    model->PlayerLevel = 1;
    model->Seed = seed;
    auto& stage = engine.World().AddChild("Dungeon");
    MainSystem sys(Masters(), nullptr, stage);
    for (const auto end = sys.StartDungeonAsync(model); !end.IsCompleted();) {
        if (sys.State() == GameState::WaitInput) sys.Execute(choose(sys));
        engine.Tick();
        sys.Tick();
    }
    stage.Destroy();
    return sys.Result().value().DungeonTurnCount;
}

// Whole runs at walking pace, with their fights, floors, figures and every tick; without the page, so nothing is drawn
// or saved. The sensible player chooses the commands beforehand, since its thinking is not the game's.
void TurnOfARealRun(benchmark::State& state) {
    engine::Engine engine({.assetFolder = BINARY_DIR "/assets"});
    uint32_t seed = 0;
    for (auto _ : state) {
        balance::SensiblePlayer player;
        std::vector<PlayerActRecord> commands;
        const int32_t turns =
            PlayRun(engine, ++seed, [&](const MainSystem& sys) { return commands.emplace_back(player.Choose(sys)); });
        const auto start = std::clock();
        size_t next = 0;
        if (PlayRun(engine, seed, [&](const MainSystem&) { return commands.at(next++); }) != turns)
            return state.SkipWithError("the same commands led to another run");
        state.SetIterationTime(double(std::clock() - start) / CLOCKS_PER_SEC / turns);
    }
}
BENCHMARK(TurnOfARealRun)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(8);

}  // namespace
}  // namespace pelmora

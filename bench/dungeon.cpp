#include <cmath>
#include <functional>

#include "balance/sensible_player.h"
#include "engine/assets.h"
#include "engine/engine.h"
#include "engine/puppet.h"
#include "masterdata/tables.h"
#include "peers.h"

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
    // What each figure needs at least: a call that finds its frame by the time.
    double now = 0;
    const std::vector<std::function<int()>> frames(30, [&now] { return int(std::fmod(now, 40.)); });
    Compare(
        state,
        [&] {
            engine.Tick();
            for (const auto* puppet : all) benchmark::DoNotOptimize(puppet->Frame());  // as rules do
        },
        [&] {
            now++;
            for (const auto& frame : frames) benchmark::DoNotOptimize(frame());
        });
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
    constexpr uint32_t kRuns = 8;
    std::vector<PlayerActRecord> commands[kRuns];
    int32_t turns = 0;
    for (uint32_t seed = 0; seed < kRuns; seed++) {
        balance::SensiblePlayer player;
        turns += PlayRun(engine, seed + 1,
                         [&](const MainSystem& sys) { return commands[seed].emplace_back(player.Choose(sys)); });
    }
    Compare(
        state,
        [&] {
            for (uint32_t seed = 0; seed < kRuns; seed++) {
                size_t next = 0;
                PlayRun(engine, seed + 1, [&](const MainSystem&) { return commands[seed].at(next++); });
            }
        },
        [&] {
            for (int i = 0; i < turns; i++) benchmark::DoNotOptimize(TextbookDistances({}, 820));
        });
}
BENCHMARK(TurnOfARealRun)->Iterations(8);

}  // namespace
}  // namespace pelmora

#include <benchmark/benchmark.h>

#include "engine/engine.h"
#include "peers.h"
#include "storage/musics.h"
#include "storage/sounds.h"

using namespace pelmora;

namespace {

// What sounds cost a run that nobody hears: music all the time, and an effect six times a second.
void TenTicksOfUnheardSounds(benchmark::State& state) {
    engine::Engine silent{{.assetFolder = BINARY_DIR "/assets"}};
    engine::Engine engine{{.assetFolder = BINARY_DIR "/assets"}};  // the last one, which plays
    const AssetManager assets;
    AudioPlayer player(assets.Sounds());
    player.Play(GetPlayList(Musics::BgmNormal), EnsembleMode::None);
    int sound = 0;
    const auto tenTicks = [](engine::Engine& engine) {
        for (int i = 0; i < 10; i++) engine.Tick();
    };
    Compare(
        state,
        [&] {
            player.Play(GetPlayList(SoundEffects(++sound % 100 + 1)), EnsembleMode::Rewind);
            tenTicks(engine);
        },
        [&] { tenTicks(silent); });
}
BENCHMARK(TenTicksOfUnheardSounds);

}  // namespace

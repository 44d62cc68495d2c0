#include <benchmark/benchmark.h>

#include "engine/engine.h"
#include "storage/musics.h"
#include "storage/sounds.h"

using namespace pelmora;

namespace {

// What sounds cost a run that nobody hears: music all the time, and an effect six times a second.
void TenTicksOfUnheardSounds(benchmark::State& state) {
    engine::Engine engine{{.assetFolder = BINARY_DIR "/assets"}};
    const AssetManager assets;
    AudioPlayer player(assets.Sounds());
    player.Play(GetPlayList(Musics::BgmNormal), EnsembleMode::None);
    int sound = 0;
    for (auto _ : state) {
        player.Play(GetPlayList(SoundEffects(++sound % 100 + 1)), EnsembleMode::Rewind);
        for (int i = 0; i < 10; i++) engine.Tick();
    }
}
BENCHMARK(TenTicksOfUnheardSounds);

}  // namespace

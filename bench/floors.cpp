#include <benchmark/benchmark.h>

#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/mapgen/floor_builder.h"
#include "dungeon/view/map_view.h"
#include "engine/engine.h"
#include "engine/graphic.h"
#include "masterdata/tables.h"

namespace pelmora {
namespace {

// Another floor of 40 x 40 each time, with water, enemies, items and traps.
struct Floors {
    Floors()
        : Getter(Masters()), Run(*Masters().GetDungeon(4), Masters().Characters()[0], 1, XorshiftRandom::FromSeed(1)) {
        Run.FloorNumber = 12;
    }
    FloorBuildResult Next() {
        Run.FloorGenerationRandomSeed++;
        return FloorBuilder(Run, Getter, Items).Build();
    }
    MasterGetter Getter;
    Dungeon Run;
    DungeonItemFactory Items;
};

void PopulatedFloor(benchmark::State& state) {
    Floors floors;
    for (auto _ : state) benchmark::DoNotOptimize(floors.Next());
}
BENCHMARK(PopulatedFloor);

void ViewOfAFloor(benchmark::State& state) {
    engine::Engine engine({.assetFolder = BINARY_DIR "/assets"});
    LayerManager layers;
    const auto floor = Floors().Next().Floor;
    for (auto _ : state) {
        layers.CreateAllLayer(engine.World(), engine.Canvas());
        const MapView view(*floor, layers);
        layers.RemoveAllLayer();
        engine.Tick();
    }
}
BENCHMARK(ViewOfAFloor);

}  // namespace
}  // namespace pelmora

#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/mapgen/floor_builder.h"
#include "dungeon/view/map_view.h"
#include "engine/engine.h"
#include "masterdata/tables.h"
#include "peers.h"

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
    uint32_t seed = 0;
    Compare(
        state, [&] { benchmark::DoNotOptimize(floors.Next()); },
        [&] { benchmark::DoNotOptimize(TextbookDistances(TextbookCave(++seed), 820)); });
}
BENCHMARK(PopulatedFloor);

// Beside the cave, since both look at the neighbours of each cell.
void ViewOfAFloor(benchmark::State& state) {
    engine::Engine engine({.assetFolder = BINARY_DIR "/assets"});
    LayerManager layers;
    const auto floor = Floors().Next().Floor;
    Compare(
        state,
        [&] {
            layers.CreateAllLayer(engine.World(), engine.Canvas());
            const MapView view(*floor, layers);
            layers.RemoveAllLayer();
            engine.Tick();
        },
        [seed = 0u]() mutable { benchmark::DoNotOptimize(TextbookCave(++seed)); });
}
BENCHMARK(ViewOfAFloor);

}  // namespace
}  // namespace pelmora

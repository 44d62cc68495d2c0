#include <benchmark/benchmark.h>

#include "engine/engine.h"
#include "engine/templates.h"

using namespace pelmora::engine;

namespace {

// Opens a dialog's list with as many rows as one sees, and gives every text and picture its place.
void ItemList(benchmark::State& state) {
    Engine engine({.assetFolder = BINARY_DIR "/assets", .viewFolder = SOURCE_DIR "/content/views"});
    auto& list = engine.Templates().Create("List", engine.Canvas());
    auto& rows = Part<SceneObject>(list, "rows");
    for (int i = 0; i < 10; i++) Part<Text>(engine.Templates().Create("ItemRow", rows), "name").SetText("ラスクのパン");
    engine.Tick();
    bool wide = false;
    for (auto _ : state) {
        list.Rect()->SetSizeDelta({(wide = !wide) ? 600.f : 628.f, 900});
        engine.Tick();
    }
}
BENCHMARK(ItemList);

}  // namespace

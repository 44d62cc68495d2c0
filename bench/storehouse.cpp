#include <benchmark/benchmark.h>

#include <filesystem>

#include "app/shell/main_scene.h"
#include "app/shell/program.h"
#include "gamemodels/item_model.h"
#include "gamemodels/shop_model.h"
#include "masterdata/item.h"

namespace pelmora {
namespace {

// Buys every extension and fills the storehouse with items of different kinds.
void FillStorehouse(GameModel& game) {
    auto& items = *game.ItemModel;
    while (const auto* extension = items.GetExtendStorehouseItem()) game.ShopModel->Purchase(*extension);
    std::vector<RewardItem> rewards;
    for (const auto& master : game.Masters()->Items())
        if (master.BaseSellingPrice > 0) rewards.push_back({.ItemMasterId = master.Id, .Value = 3});
    rewards.resize(size_t(items.StorehouseCapacity()), rewards.front());
    for (auto& reward : rewards) reward.SetRepository(*game.Masters());
    items.AddStorehouseItems(rewards);
}

// The model, the dialog, every tick until it has faded in, and the layout of its texts. Nothing is drawn.
void OpenFullStorehouse(benchmark::State& state) {
    const auto data = std::filesystem::temp_directory_path() / "pelmora_bench_storehouse";
    std::filesystem::remove_all(data);
    Program program({.dataFolder = data, .language = "ja", .isWatched = false});
    auto& scene = program.Scene();
    for (int i = 0; i < 200; i++) program.Tick();
    FillStorehouse(scene.GameModel);
    for (auto _ : state) {
        CancellationTokenSource shown;
        const auto model = scene.DialogModelFactory.CreateHomeItemSelection(ItemStorageType::Storehouse);
        ShowAsync(GetDialogGroup(), model, shown.Token()).FireAndForget();
        const auto& dialog = *scene.DialogManager.CurrentDialog();
        while (!dialog.IsLoaded()) program.Tick();
        for (const auto* text : dialog.Object().GetComponentsInChildren<engine::Text>())
            benchmark::DoNotOptimize(&text->Layout());
        state.PauseTiming();
        shown.Cancel();
        program.Tick();
        state.ResumeTiming();
    }
    std::filesystem::remove_all(data);
}
// Few enough that the title behind the dialog doesn't start its movie.
BENCHMARK(OpenFullStorehouse)->Unit(benchmark::kMicrosecond)->Iterations(80);

}  // namespace
}  // namespace pelmora

#include <fcntl.h>
#include <unistd.h>

#include <filesystem>

#include "app/shell/main_scene.h"
#include "app/shell/program.h"
#include "debug/debug_progress.h"
#include "gamemodels/item_model.h"
#include "gamemodels/read_models.h"
#include "gamemodels/shop_model.h"
#include "masterdata/character.h"
#include "masterdata/drama.h"
#include "masterdata/help.h"
#include "masterdata/item.h"
#include "peers.h"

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

// Everything cleared, tamed, found, bought and read.
void FinishGame(GameModel& game) {
    const auto& masters = *game.Masters();
    DebugProgress(game).DebugUnlockAllDungeon();
    DebugProgress(game).DebugUnlockAllEnemyAchievements(true, true);
    std::vector<Item> everything;
    for (const auto& item : masters.Items()) everything.push_back({int32_t(everything.size()) + 1, item.Id});
    for (const auto& row : masters.Shops()) game.ShopModel->Purchase(*row);
    game.ItemModel->ResetItems(everything, {}, {});  // for the gallery
    everything.resize(20);
    game.ItemModel->ResetItems({}, everything, {});
    FillStorehouse(game);
    for (const auto& dungeon : masters.Dungeons())
        for (const auto& tips : masters.TipsList()) game.ReadTipsModel->SetTipsAsRead(dungeon.Id, tips.Id);
    for (const auto& category : masters.Dramas())
        for (const auto& drama : category.Dramas)
            for (const auto& character : masters.Characters())
                game.ReadDramaModel->SetDramaAsRead(DramaCategory(category.Id), drama.Id, character.Id);
}

// The model, the dialog, every tick until it has faded in, and the layout of its texts. Nothing is drawn.
void OpenFullStorehouse(benchmark::State& state) {
    const auto data = std::filesystem::temp_directory_path() / "pelmora_bench_storehouse";
    std::filesystem::remove_all(data);
    Program program({.dataFolder = data, .language = "ja", .isWatched = false});
    auto& scene = program.Scene();
    for (int i = 0; i < 200; i++) program.Tick();
    FillStorehouse(scene.GameModel);
    std::vector<std::string> texts;
    const auto open = [&] {
        CancellationTokenSource shown;
        const auto model = scene.DialogModelFactory.CreateHomeItemSelection(ItemStorageType::Storehouse);
        ShowAsync(GetDialogGroup(), model, shown.Token()).FireAndForget();
        const auto& dialog = *scene.DialogManager.CurrentDialog();
        while (!dialog.IsLoaded()) program.Tick();
        texts.clear();
        for (const auto* text : dialog.Object().GetComponentsInChildren<engine::Text>()) {
            benchmark::DoNotOptimize(&text->Layout());
            texts.push_back(text->GetText());
        }
        shown.Cancel();
        program.Tick();
    };
    open();
    Compare(state, open, BareShaping(texts));
    std::filesystem::remove_all(data);
}
// Few enough that the title behind the dialog doesn't start its movie.
BENCHMARK(OpenFullStorehouse)->Iterations(80);

// What a save needs that no power failure may ruin.
void WriteSafely(const std::string& bytes, const std::string& folder, const char* name) {
    const std::string path = folder + "/" + name, fresh = path + ".new";
    const int file = open(fresh.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0600);
    if (write(file, bytes.data(), bytes.size()) != ssize_t(bytes.size()) || fsync(file) != 0) std::abort();
    close(file);
    std::filesystem::rename(fresh, path);
    const int opened = open(folder.c_str(), O_RDONLY | O_DIRECTORY);
    fsync(opened);
    close(opened);
}

// From the live progress to the renamed file and its backup, by processor time, which leaves the disk aside.
void SaveFinishedGame(benchmark::State& state) {
    const auto data = std::filesystem::temp_directory_path() / "pelmora_bench_progress";
    std::filesystem::remove_all(data);
    Program program({.dataFolder = data, .language = "ja", .isWatched = false});
    for (int i = 0; i < 200; i++) program.Tick();
    auto& game = program.Scene().GameModel;
    game.ChangeTogether([&] { FinishGame(game); });
    game.SaveSyncResult();
    const std::string bytes(std::filesystem::file_size(data / "SyncResult/SyncResult.dat1"), ' ');
    Compare(
        state, [&] { game.SaveSyncResult(); },
        [&] {
            for (const char* name : {"peer.bak", "peer"}) WriteSafely(bytes, data.string(), name);
        });
    std::filesystem::remove_all(data);
}
BENCHMARK(SaveFinishedGame)->Iterations(70);

}  // namespace
}  // namespace pelmora

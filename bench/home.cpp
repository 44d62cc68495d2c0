// The real hub and ranch, with every monster tamed.
#include <benchmark/benchmark.h>

#include <ctime>

#include "app/home/ranch/ranch_navigator.h"
#include "app/shell/main_scene.h"
#include "gamemodels/gallery_model.h"
#include "player.h"
#include "storage/temporary_folder.h"

using namespace pelmora;

namespace {

struct GameAtHome {
    GameAtHome() {
        Player.Progress().GalleryModel->DebugUnlockAllEnemyAchievements(true, true);
        Player.GoHome();
    }
    void GoTo(const std::string& group, std::any model = {}) {
        Player.Game().Scene().GroupNavigator.NavigateAsync(group, std::move(model)).FireAndForget();
    }
    void GoToFullestTab() {
        auto& game = Player.Progress();
        const auto count = [&](RanchEnemyType tab) { return RanchPageModel(game, tab).GetTameEnemies().size(); };
        auto fullest = RanchEnemyType::Beast;
        for (int32_t tab = 0; tab < kRanchEnemyTypeCount; tab++)
            if (count(RanchEnemyType(tab)) > count(fullest)) fullest = RanchEnemyType(tab);
        GoTo("Ranch", std::make_shared<RanchGroupModel>(game, fullest));
    }
    const TemporaryFolder Folder;
    drive::Player Player{{}, Folder.Path, ""};
};

// A tick and its picture, so that the figures move.
void DrawPictures(benchmark::State& state, GameAtHome& game) {
    game.Player.Wait(60);
    engine::Screen screen(game.Player.Game().Engine(), {.hidden = true, .software = true});
    screen.Draw();
    for (auto _ : state) {
        game.Player.Wait(1);
        screen.Draw();
    }
}

void HubPicture(benchmark::State& state) {
    GameAtHome game;
    DrawPictures(state, game);
}
BENCHMARK(HubPicture)->Unit(benchmark::kMillisecond);

void FullRanchPicture(benchmark::State& state) {
    GameAtHome game;
    game.GoToFullestTab();
    DrawPictures(state, game);
}
BENCHMARK(FullRanchPicture)->Unit(benchmark::kMillisecond);

// In processor time, and with its picture: that is where a new page's textures are unpacked. Each iteration has a new
// screen, which holds none, and goes from the title over hub and ranch into a dungeon.
void LongestTickOfAPageChange(benchmark::State& state) {
    for (auto _ : state) {
        GameAtHome game;
        game.GoTo("StartupTitle");
        game.Player.Wait(60);
        engine::Screen screen(game.Player.Game().Engine(), {.hidden = true, .software = true});
        screen.Draw();
        const std::function<void()> changes[] = {[&] { game.GoTo("Home"); }, [&] { game.GoToFullestTab(); },
                                                 [&] { game.GoTo("Home"); },
                                                 [&] { game.Player.Game().Enter(2, {}, 1); }};
        double longest = 0;
        for (const auto& change : changes) {
            change();
            for (int tick = 0; tick < 60; tick++) {
                const auto start = std::clock();
                game.Player.Wait(1);
                screen.Draw();
                longest = std::max(longest, double(std::clock() - start) / CLOCKS_PER_SEC);
            }
        }
        state.SetIterationTime(longest);
    }
}
BENCHMARK(LongestTickOfAPageChange)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(3);

}  // namespace

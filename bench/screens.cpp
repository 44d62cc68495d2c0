// The real screens, at 720 x 1280 and without the graphics card.
#include <algorithm>
#include <chrono>
#include <map>
#include <thread>

#include "app/home/ranch/ranch_navigator.h"
#include "app/shell/main_scene.h"
#include "balance/sensible_player.h"
#include "debug/debug_progress.h"
#include "dungeon/core/run/drops.h"
#include "dungeon/core/run/dungeon_menus.h"
#include "dungeon/core/run/occupants.h"
#include "gamemodels/gallery_model.h"
#include "peers.h"
#include "player.h"
#include "storage/temporary_folder.h"

using namespace pelmora;

namespace {

// With every monster tamed.
struct GameAtHome {
    GameAtHome() {
        Player.SetSeed(1);
        DebugProgress(Player.Progress()).DebugUnlockAllEnemyAchievements(true, true);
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
    MainSystem& WaitForInput() {
        while (!Player.Game().Run() || Player.Game().Run()->State() != GameState::WaitInput) Player.Wait(1);
        return *Player.Game().Run();
    }
    static bool IsInEnemyHouse(const MainSystem& run) {
        const auto* room = run.Floor().FindRoom(run.Player().Loc());
        return room && room->IsEnemyHouse && !CollectEnemyInRoom(*room, run, true).empty();
    }
    // Builds a floor of the Ember Oven anew until the player arrives in the middle of an enemy house.
    void MoveToEnemyHouse(MainSystem& run) {
        do {
            run.MoveNextFloor(15);
            WaitForInput();
        } while (!IsInEnemyHouse(run));
    }
    const TemporaryFolder Folder;
    drive::Player Player{{}, Folder.Path, ""};
};

// A tick and its picture, so that the figures move.
void DrawPictures(benchmark::State& state, drive::Player& player, const std::function<void()>& play = [] {}) {
    player.Wait(60);
    engine::Screen screen(player.Game().Engine(), {.hidden = true, .software = true});
    screen.Draw();
    Duel duel;
    const BlendedCanvas canvas;
    for (auto _ : state) {
        const double ours = SecondsOf([&] {
            play();
            player.Wait(1);
            screen.Draw();
        });
        duel.Add(ours, SecondsOf(canvas));
    }
    duel.Report(state, .5);  // pictures differ, so the middle one counts
}

void TitlePicture(benchmark::State& state) {
    const TemporaryFolder folder;
    drive::Player player({}, folder.Path, "");
    DrawPictures(state, player);
    player.See("Start", true);
}
BENCHMARK(TitlePicture)->Iterations(200);  // before the movie begins

// Five seconds of it. The player is kept alive, and goes on in another house when one is beaten.
void EnemyHousePicture(benchmark::State& state) {
    GameAtHome game;
    game.Player.Enter(5, {}, 1);
    auto& run = game.WaitForInput();
    game.MoveToEnemyHouse(run);
    run.Player().IncreaseMaxHp(900);
    balance::SensiblePlayer player({.IsCareless = true});  // others fight in passages
    DrawPictures(state, game.Player, [&] {
        run.Player().UpdateHp(run.Player().MaxHp());
        if (run.State() != GameState::WaitInput) return;
        if (!game.IsInEnemyHouse(run)) game.MoveToEnemyHouse(run);
        run.Execute(player.Choose(run));
    });
}
BENCHMARK(EnemyHousePicture)->Iterations(300);

void BaggagePicture(benchmark::State& state) {
    GameAtHome game;
    game.Player.Enter(2, {}, 1);
    auto& run = game.WaitForInput();
    for (const auto& item : game.Player.Progress().Masters()->Items())
        if (item.BaseSellingPrice > 0) AddPlayerItem(run.ItemFactory.CreateWithValue(item, 1), run);
    run.StartCoroutine(run.Menus->OnClickItemButton(false));
    DrawPictures(state, game.Player);
}
BENCHMARK(BaggagePicture);

void HubPicture(benchmark::State& state) {
    GameAtHome game;
    DrawPictures(state, game.Player);
}
BENCHMARK(HubPicture);

void FullRanchPicture(benchmark::State& state) {
    GameAtHome game;
    game.GoToFullestTab();
    DrawPictures(state, game.Player);
}
BENCHMARK(FullRanchPicture);

// By the clock and at the game's pace, since other threads unpack a new page's textures between the pictures. Each
// round has a new screen, which holds none, and goes from the title over hub and ranch into a dungeon. A tick's time is
// its median over the rounds, so that a busy machine changes little.
void LongestTickOfAPageChange(benchmark::State& state) {
    using Clock = std::chrono::steady_clock;
    constexpr int kRounds = 3, kTicks = 60;
    std::map<std::pair<size_t, int>, std::vector<double>> seconds;  // by change and tick
    std::vector<double> blended;
    const BlendedCanvas canvas;
    for (int round = 0; round < kRounds; round++) {
        GameAtHome game;
        game.GoTo("StartupTitle");
        game.Player.Wait(60);
        engine::Screen screen(game.Player.Game().Engine(), {.hidden = true, .software = true});
        screen.Draw();
        const std::function<void()> changes[] = {[&] { game.GoTo("Home"); }, [&] { game.GoToFullestTab(); },
                                                 [&] { game.GoTo("Home"); },
                                                 [&] { game.Player.Game().Enter(2, {}, 1); }};
        for (size_t change = 0; change < std::size(changes); change++) {
            changes[change]();
            for (int tick = 0; tick < kTicks; tick++) {
                const auto start = Clock::now();
                game.Player.Wait(1);
                screen.Draw();
                const auto end = Clock::now();
                seconds[{change, tick}].push_back(std::chrono::duration<double>(end - start).count());
                canvas();
                blended.push_back(std::chrono::duration<double>(Clock::now() - end).count());
                std::this_thread::sleep_until(start + std::chrono::duration<double>(1. / kTicksPerSecond));
            }
        }
    }
    double longest = 0;
    for (auto& [tick, all] : seconds) longest = std::max(longest, AtShare(.5, all));
    Duel duel;
    for (auto _ : state) duel.Add(longest, AtShare(.5, blended));
    duel.Report(state);
}
BENCHMARK(LongestTickOfAPageChange)->Iterations(1);

}  // namespace

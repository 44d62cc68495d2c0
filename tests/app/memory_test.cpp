#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

#include "app/shell/main_scene.h"
#include "dungeon/core/run/main_system.h"
#include "player.h"
#include "storage/temporary_folder.h"

namespace pelmora {
namespace {

double ResidentMegabytes() {
    size_t all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return double(resident * size_t(getpagesize())) / (1 << 20);
}

// With the graphics card's textures, which are the larger ones, through all dungeons of the story in turn.
TEST(Memory, TwentyRunsFromHomeLeaveTheProcessAsLargeAsTwo) {
#if __has_feature(address_sanitizer)
    GTEST_SKIP() << "the sanitizer keeps freed memory";
#endif
    const TemporaryFolder folder;
    drive::Player player({}, folder.Path);
    player.GoHome();
    auto& game = player.Game();
    engine::Screen screen(game.Engine(), {.hidden = true});
    size_t mostTextureBytes = 0;
    const auto look = [&] {
        screen.Capture();  // a hidden window is never presented, so only reading it makes the driver finish
        mostTextureBytes = std::max(mostTextureBytes, screen.TextureBytes());
    };
    const auto playUntil = [&](auto isThere) {
        for (int seconds = 0; !isThere(); seconds++) {
            if (seconds == 60) throw std::runtime_error("stuck at " + game.State());
            if (const auto dialogs = game.Scene().DialogManager.Dialogs(); !dialogs.empty()) {
                look();
                dialogs.back()->Close();
            }
            player.Wait(kTicksPerSecond);
        }
        look();
    };

    std::vector<double> sizes;
    for (int way = 0; way < 20; way++) {
        player.Enter(2 + way % 7, {}, 1 + way % 9);
        playUntil([&] { return game.Run() && game.Run()->State() == GameState::WaitInput; });
        game.Run()->GiveUpDungeon();
        playUntil([&] { return game.State().starts_with(R"({"page":"HomePage","dialogs":[])"); });
        sizes.push_back(ResidentMegabytes());
    }
    EXPECT_LT(sizes.back(), sizes[1] + 10);
    EXPECT_LT(mostTextureBytes, 128u << 20);
}

}  // namespace
}  // namespace pelmora

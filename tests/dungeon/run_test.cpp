#include <gtest/gtest.h>

#include "dungeon/whole_run.h"

namespace pelmora {
namespace {

const MasterRepository& Masters() {
    static engine::Engine engine({.dataFolder = testing::TempDir() + "pelmora_run", .assetFolder = BINARY_DIR "/assets", .viewFolder = SOURCE_DIR "/content/views"});
    static MainScene& scene = MainScene::Create(engine);
    if (!scene.GameModel.Masters()) (void)scene.LocalizationManager.LoadMastersAsync(LanguageCode::En);
    return *scene.GameModel.Masters();
}

TEST(WholeRun, DownTheStairsOfTheOldCellar) {
    WholeRun run(Masters(), 2, 5);
    int turns = 0;
    while (run.IsAsked() && turns++ < 3000) {
        const auto& player = run.Sys.Player();
        const auto way = run.WayTo(run.Sys.Floor().StairsLoc());
        if (!way) {
            run.Do({PlayerActType::Move, Dir(turns % 8)});
            continue;
        }
        const bool isBlocked = run.Sys.FindEnemy(player.Loc().Forward(*way));
        run.Do({isBlocked ? PlayerActType::Attack : PlayerActType::Move, *way});
    }
    ASSERT_TRUE(run.Sys.Result());
    printf("%d turns, floor %d, type %d: %s\n", turns, run.Sys.Result()->FloorNumber, int(run.Sys.Result()->ResultType),
           run.Sys.Result()->ResultOutlineMessage.c_str());
}

}  // namespace
}  // namespace pelmora

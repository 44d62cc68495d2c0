// What the shell decides.
#include <gtest/gtest.h>

#include "app/dungeonpage/dungeon_page.h"
#include "app/shell/main_scene.h"
#include "app/shell/replay_check.h"
#include "app/shell/startup_navigator.h"
#include "dungeon/core/run/main_system.h"
#include "engine/sight.h"
#include "gamemodels/dungeon_model.h"
#include "masterdata/dungeon.h"
#include "storage/temporary_folder.h"
#include "texts/term_definition.h"

namespace pelmora {
namespace {

struct Title {
    explicit Title(bool isTutorialCleared) {
        Scene.LocalizationManager.IsLanguageSelected = true;
        Scene.DramaManager().IsOn = false;
        Wait(120);
        if (isTutorialCleared) Scene.GameModel.DungeonModel->DebugUnlockAllDungeon();
        const auto* start = engine::TouchableObject(Engine, "start");
        for (const auto phase : {engine::TouchPhase::Began, engine::TouchPhase::Ended}) {
            Engine.Input().SetTouch(1, phase, start->Rect()->WorldRect().Center());
            Wait(1);
        }
        Wait(120);
    }
    void Wait(int ticks) {
        while (ticks-- > 0) Engine.Tick();
    }
    const TemporaryFolder Folder;
    engine::Engine Engine{
        {.dataFolder = Folder.Path, .assetFolder = BINARY_DIR "/assets", .viewFolder = SOURCE_DIR "/content/views"}};
    MainScene& Scene = MainScene::Create(Engine);
};

TEST(StartDecision, LeadsThroughTheFirstStepsHome) {
    {
        Title beginner(false);
        beginner.Wait(3000);  // the opening
        const auto* page = dynamic_cast<DungeonPage*>(beginner.Scene.GroupNavigator.CurrentPage());
        ASSERT_TRUE(page && page->Run());
        EXPECT_TRUE(page->Run()->Dungeon().Master.IsTutorial());
    }
    Title regular(true);
    EXPECT_EQ(regular.Scene.GroupNavigator.CurrentGroupKey(), "Home");
}

}  // namespace
}  // namespace pelmora

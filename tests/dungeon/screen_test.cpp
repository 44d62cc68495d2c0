// The dungeon's screen with everything on it, drawn in every language. Its pictures lie in build/PRESET/shots.
#include "engine/screen.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "app/shell/main_scene.h"
#include "dungeon/view/c_action.h"
#include "dungeon/view/effect_sprite.h"
#include "dungeon/view/key_pad.h"
#include "engine/sight.h"
#include "fixture.h"

namespace pelmora {
namespace {

struct Cellar {
    explicit Cellar(const std::string& language)
        : Scene(MainScene::Create(Engine, language)) {
        Engine.Tick();
        Engine.Tick();
        Engine.Tick();
        Scene.GroupNavigator.CurrentPage()->Object().SetActive(false);
        const auto& masters = *Scene.GameModel.Masters();
        Sys = std::make_unique<MainSystem>(
            masters,
            std::make_unique<Dungeon>(*masters.GetDungeon(2), masters.Characters()[0], 1, XorshiftRandom::FromSeed(1)),
            Engine.World());
        Sys->Screen = Scene.LowerPanel();
    }
    void Tick(int ticks) {
        while (ticks-- > 0) {
            Engine.Tick();
            Sys->Tick();
        }
    }
    engine::Engine Engine{{.dataFolder = testing::TempDir() + "screen", .assetFolder = BINARY_DIR "/assets",
                           .viewFolder = SOURCE_DIR "/content/views"}};
    MainScene& Scene;
    std::unique_ptr<MainSystem> Sys;
};

TEST(Screen, ShowsTheOldCellarInEveryLanguage) {
    const std::vector<std::string> floor = {"##############", "##############", "##############", "###........###", "###.~~.....###",
                                            "###.~~.....###", "###........+++", "###........###", "###.......>###", "######+#######",
                                            "######+#######", "######+#######", "######+#######"};
    std::filesystem::create_directories(BINARY_DIR "/shots");
    for (const std::string language : {"ja", "en", "zht"}) {
        Cellar cellar(language);
        auto& sys = *cellar.Sys;
        const auto& masters = *cellar.Scene.GameModel.Masters();
        sys.SetPlayer(PlayerFactory::Create(sys, masters.Characters()[0], {5, 7}, 1, false));
        sys.SetFloor(ReadFloor(floor));
        auto& player = sys.Player();
        player.UpdateLoc({5, 7});
        player.Gold = 12480;
        player.View().EquipWeapon(0);
        player.View().EquipShield(0);

        const Loc cells[] = {{5, 8}, {3, 3}, {3, 5}, {3, 7}, {3, 9}, {4, 10}, {6, 9}, {6, 3}, {6, 5}, {8, 3}, {8, 5}, {8, 7}, {7, 10}, {4, 6}};
        for (int32_t id = 1; id <= 14; id++) sys.AddEnemy(EnemyFactory::Create(sys, *masters.GetEnemy(id), cells[id - 1]));
        for (auto* enemy : sys.GetEnemies()) enemy->View().SetAlpha(1);
        sys.GetEnemies()[1]->ForceApplyStatus(StatusType::DeepSleep, 10);
        sys.GetEnemies()[2]->ForceApplyStatus(StatusType::Confusion, 10);
        sys.FieldTraps.push_back(std::make_shared<FieldTrap>(masters.Traps()[3], Loc{7, 4}, sys));
        sys.FieldTraps.back()->Sprite.SetVisible(true);
        sys.UpdateSpotlight(player.Loc());
        sys.UpdateMinimap();

        auto& keys = sys.KeyPad();
        Scope all;
        for (auto* command : {&keys.Item, &keys.Crystal, &keys.Shoot, &keys.OpenMenu, &keys.Search}) all += command->Subscribe([] {});
        cellar.Tick(30);
        player.UpdateDir(Dir::E);
        sys.ChangeGameState(GameState::TurnStart);
        sys.ExecutePlayerAttack();
        cellar.Tick(12);
        engine::Screen screen(cellar.Engine, {.hidden = true});
        screen.Save(BINARY_DIR "/shots/dungeon-" + language + ".png");
        for (const auto& text : engine::SeenTexts(cellar.Engine)) EXPECT_FALSE(text.IsCut) << language << " cuts \"" << text.Words << "\"";
    }
}

}  // namespace
}  // namespace pelmora

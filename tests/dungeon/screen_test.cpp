// The dungeon's screen with everything on it, in every language. Its pictures lie in build/PRESET/shots.
#include "engine/screen.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "app/shell/main_scene.h"
#include "dungeon/view/effect_anim.h"
#include "dungeon/view/effect_sprite.h"
#include "dungeon/view/key_pad.h"
#include "engine/sight.h"
#include "fixture.h"

namespace pelmora {
namespace {

// The game with its real tables, without its pages.
struct Stage {
    explicit Stage(const std::string& language) : Scene(MainScene::Create(Engine, language)) {
        for (int i = 0; i < 3; i++) Engine.Tick();
        Scene.GroupNavigator.CurrentPage()->Object().SetActive(false);
    }
    ~Stage() { std::filesystem::remove_all(Folder); }
    const std::string Folder = testing::TempDir() + "dungeon_screen";
    engine::Engine Engine{
        {.dataFolder = Folder, .assetFolder = BINARY_DIR "/assets", .viewFolder = SOURCE_DIR "/content/views"}};
    MainScene& Scene;
};

// A room of the Old Cellar with all who live there.
struct Cellar : Stage {
    explicit Cellar(const std::string& language)
        : Stage(language),
          Masters(*Scene.GameModel.Masters()),
          Sys(Masters,
              std::make_unique<Dungeon>(*Masters.GetDungeon(2), Masters.Characters()[0], 1, XorshiftRandom::FromSeed(1)),
              Engine.World()) {
        Sys.Screen = Scene.LowerPanel();
        Sys.SetPlayer(PlayerFactory::Create(Sys, Masters.Characters()[0], {7, 8}, 1, false));
        Sys.SetFloor(ReadFloor({"################", "################", "################", "################",
                                "####.......#####", "####.......#####", "####.......#####", "####....~~.+++##",
                                "####....~~.###+#", "####......>###+#", "######+#######+#", "######+++++++++#",
                                "################", "################", "################", "################"}));
        Sys.Player().UpdateLoc({7, 7});
        int32_t id = 0;
        for (const Loc loc : {Loc{7, 8}, {4, 4}, {4, 5}, {4, 6}, {4, 7}, {4, 8}, {4, 9}, {4, 10}, {6, 4}, {6, 5}, {8, 4},
                              {8, 6}, {6, 10}, {9, 5}})
            Sys.AddEnemy(EnemyFactory::Create(Sys, *Masters.GetEnemy(++id), loc));
        for (const int row : {0, 3, 5})
            Sys.FieldTraps.push_back(std::make_shared<FieldTrap>(Masters.Traps()[std::size_t(row)], Loc{5, 4 + row}, Sys));
        for (const auto& trap : Sys.FieldTraps) trap->Sprite.SetVisible(true), trap->Sprite.PlayOn();
        for (int32_t i = 0; i < 6; i++) {
            const auto& master = Masters.Items()[std::size_t(i * 7)];
            Sys.FieldItems.push_back(
                std::make_shared<FieldItemContentModel>(Sys.ItemFactory.CreateWithValue(master, 1), Loc{6 + i / 3 * 2, 7 + i % 3}));
            Sys.FieldItems.back()->OnDiscovered(false);
        }
        Sys.Floor().MappingModel->VisitAll();
        Sys.UpdateSpotlight(Sys.Player().Loc());
        Sys.UpdateMinimap();
        for (auto* command : {&Sys.KeyPad().Item, &Sys.KeyPad().Crystal, &Sys.KeyPad().Shoot})
            Commands += command->Subscribe([] {});
        Tick(30);
    }
    void Tick(int ticks) {
        while (ticks-- > 0) {
            Engine.Tick();
            Sys.Tick();
        }
    }
    void Shot(const std::string& name) {
        std::filesystem::create_directories(BINARY_DIR "/shots");
        engine::Screen(Engine, {.hidden = true}).Save(BINARY_DIR "/shots/" + name + ".png");
    }
    const MasterRepository& Masters;
    MainSystem Sys;
    Scope Commands;
};

TEST(Screen, ShowsTheOldCellarInEveryLanguage) {
    for (const std::string language : {"ja", "en", "zht"}) {
        Cellar cellar(language);
        cellar.Sys.Player().UpdateDir(Dir::E);
        cellar.Sys.ChangeGameState(GameState::TurnStart);
        cellar.Sys.ExecutePlayerAttack();
        cellar.Tick(12);
        cellar.Shot("dungeon-" + language);
        for (const auto& text : engine::SeenTexts(cellar.Engine))
            EXPECT_FALSE(text.IsCut) << language << " cuts \"" << text.Words << "\"";
    }
}

}  // namespace
}  // namespace pelmora

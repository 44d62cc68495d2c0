// The dungeon's screen with everything on it, in every language. PELMORA_SHOTS=DIR saves its pictures.
#include "engine/screen.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "app/dungeonpage/page_dialogs.h"
#include "app/shell/main_scene.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/play_timer.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/view/key_pad.h"
#include "engine/input.h"
#include "engine/sight.h"
#include "fixture.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/item_model.h"
#include "player.h"
#include "savedata/player_act_type.h"
#include "storage/temporary_folder.h"
#include "texts/colors.h"
#include "texts/terms/key_pad.h"

namespace pelmora {
namespace {

// The game with its real tables, without its pages.
struct Stage {
    explicit Stage(const std::string& language) : Scene(MainScene::Create(Engine, language)) {
        for (int i = 0; i < 3; i++) Engine.Tick();
        Scene.GroupNavigator.CurrentPage()->Object().SetActive(false);
    }
    void Shot(const std::string& name) {
        const auto folder = drive::ShotFolder();
        if (folder.empty()) return;
        std::filesystem::create_directories(folder);
        engine::Screen(Engine, {.hidden = true, .software = true}).Save(folder + "/" + name + ".png");
    }
    const TemporaryFolder Folder;
    engine::Engine Engine{
        {.dataFolder = Folder.Path, .assetFolder = BINARY_DIR "/assets", .viewFolder = SOURCE_DIR "/content/views"}};
    MainScene& Scene;
};

// A room of the Old Cellar with all who live there.
struct Cellar : Stage {
    explicit Cellar(const std::string& language)
        : Stage(language),
          Masters(*Scene.GameModel.Masters()),
          Sys(Masters,
              std::make_unique<Dungeon>(*Masters.GetDungeon(2), Masters.Characters()[0], 1,
                                        XorshiftRandom::FromSeed(1)),
              Engine.World()) {
        Sys.Screen = Scene.LowerPanel();
        Sys.SetPlayer(PlayerFactory::Create(Sys, Masters.Characters()[0], {7, 7}, 1, false));
        Sys.SetFloor(ReadFloor({"################", "################", "################", "################",
                                "####.......#####", "####.......#####", "####.......#####", "####~~.....+++##",
                                "####~~.....##+##", "####......>##+##", "######+######+##", "######+######+##",
                                "######++++++++##", "################", "################", "################"}));
        Sys.Player().UpdateLoc({7, 7});
        const Loc people[] = {{7, 8}, {5, 4}, {5, 6}, {5, 8}, {5, 10}, {6, 5}, {6, 9},
                              {4, 5}, {4, 7}, {4, 9}, {8, 8}, {8, 6},  {9, 4}, {9, 8}};
        for (int32_t id = 1; const Loc loc : people)
            Sys.AddEnemy(EnemyFactory::Create(Sys, *Masters.GetEnemy(id++), loc));
        const Loc traps[] = {{5, 5}, {9, 6}, {6, 10}};
        for (std::size_t id = 0; const Loc loc : traps)
            Sys.FieldTraps.push_back(std::make_shared<FieldTrap>(Masters.Traps()[id++], loc, Sys));
        for (const auto& trap : Sys.FieldTraps) trap->OnDiscovered(false);
        const std::pair<ItemCategoryType, Loc> things[] = {
            {ItemCategoryType::Food, {5, 7}},   {ItemCategoryType::Potion, {6, 7}}, {ItemCategoryType::Magic, {5, 9}},
            {ItemCategoryType::Shield, {9, 5}}, {ItemCategoryType::Gold, {8, 7}},   {ItemCategoryType::Wand, {9, 9}}};
        for (const auto& [type, loc] : things) {
            Sys.FieldItems.push_back(std::make_shared<FieldItemContentModel>(Create(type), loc));
            Sys.FieldItems.back()->OnDiscovered(false);
        }
        for (const auto type : {ItemCategoryType::Weapon, ItemCategoryType::Shield, ItemCategoryType::Arrow}) {
            const auto item = Create(type);
            Sys.Player().AddItem(item);
            Sys.Player().Equip(item);
        }
        Sys.Player().Gold = 12480;
        Sys.Floor().MappingModel->VisitAll();
        UpdateSpotlight(Sys.Player().Loc(), Sys);
        UpdateMinimap(Sys);
        auto& keys = Sys.KeyPad();
        for (auto* command : {&keys.Item, &keys.Crystal, &keys.Shoot, &keys.OpenMenu, &keys.Search})
            Commands += command->Subscribe([this] { Pressed++; });
        Tick(30);
    }
    ItemRef Create(ItemCategoryType type) {
        const auto& items = Masters.Items();
        return Sys.ItemFactory.CreateWithValue(*std::ranges::find(items, type, &ItemMaster::Type), 12);
    }
    void Tick(int ticks) {
        while (ticks-- > 0) {
            Engine.Tick();
            Sys.Tick();
        }
    }
    // Of the finger, as the drawings count.
    void Touch(engine::TouchPhase phase, float x, float y) {
        Engine.Input().SetTouch(1, phase, {x - 360, 640 - y});
        Engine.Tick();
    }
    const MasterRepository& Masters;
    MainSystem Sys;
    Scope Commands;
    int Pressed = 0;
};

TEST(Screen, ShowsTheOldCellarInEveryLanguage) {
    for (const std::string language : {"ja", "en", "zht"}) {
        Cellar cellar(language);
        cellar.Sys.Player().Dir = Dir::E;
        cellar.Sys.ChangeGameState(GameState::TurnStart);
        cellar.Sys.Execute({PlayerActType::Attack, cellar.Sys.Player().Dir});
        cellar.Tick(12);
        cellar.Shot("dungeon-" + language);
        cellar.Sys.KeyPad().IsItemGuided = true;
        cellar.Tick(1);
        const auto texts = engine::SeenTexts(cellar.Engine);
        EXPECT_TRUE(std::ranges::count(texts, TermDefinition::KeyPad::NavigationItem(), &engine::SeenText::Words));
        for (const auto& text : texts) EXPECT_FALSE(text.IsCut) << language << " cuts \"" << text.Words << "\"";
    }
}

TEST(Screen, DialogsFitWhatTheRunKnows) {
    for (const std::string language : {"ja", "en", "zht"}) {
        Cellar cellar(language);
        auto& player = cellar.Sys.Player();
        player.Power = 3;
        player.UpdateHp(5);
        const std::string message =
            TermDefinition::Get("DungeonPage.ConfirmGiveUp") + ToRichText(player.EquippedShield->Desc(), "#FF4040");
        PageDialogs dialogs(cellar.Scene.DialogModelFactory);
        PlayTimer time(360000);
        time.Start();
        const std::pair<std::string, std::function<void()>> kDialogs[] = {
            {"menu", [&] { dialogs.DungeonMenu(false, true).FireAndForget(); }},
            {"status", [&] { dialogs.DungeonCharacterStatus(player, 12345, 1234567, time).FireAndForget(); }},
            {"history", [&] { dialogs.DungeonMessageHistory({20, message}).FireAndForget(); }},
            {"settings", [&] { dialogs.DungeonSetting().FireAndForget(); }},
            {"replay",
             [&] {
                 dialogs.DungeonItemSelectionReplay(player, player.EquippedShield, cellar.Sys.FieldItems[0]->Item)
                     .FireAndForget();
             }},
            {"trap", [&] { dialogs.DungeonTrapOperation(cellar.Sys.FieldTraps[0]).FireAndForget(); }}};
        for (const auto& [name, show] : kDialogs) {
            show();
            cellar.Tick(55);
            cellar.Shot(name + "-" + language);
            for (const auto& text : engine::SeenTexts(cellar.Engine))
                EXPECT_FALSE(text.IsCut) << name << " in " << language << " cuts \"" << text.Words << "\"";
            cellar.Engine.FindFirst<DialogBase>()->CloseImmediately();
            cellar.Tick(2);
        }
    }
}

TEST(Screen, AFingerWalksTurnsAndChooses) {
    using enum engine::TouchPhase;
    Cellar cellar("en");
    auto& keys = cellar.Sys.KeyPad();
    cellar.Touch(Began, 470, 990);
    EXPECT_EQ(keys.TryGetMove(), Dir::NE);
    cellar.Touch(Moved, 470, 1100);
    EXPECT_FALSE(keys.TryGetMove());  // it slid off the key
    cellar.Touch(Ended, 470, 1100);

    cellar.Touch(Began, 360, 1100);
    EXPECT_TRUE(keys.IsTurnPressed());
    cellar.Touch(Moved, 250, 1210);
    EXPECT_EQ(keys.TurnDirection(), Dir::SW);
    cellar.Touch(Ended, 250, 1210);
    EXPECT_FALSE(keys.IsTurnPressed() || keys.IsDashMode);

    cellar.Touch(Began, 96, 1180);
    cellar.Touch(Ended, 96, 1180);
    EXPECT_EQ(cellar.Pressed, 1);  // the bag
    cellar.Touch(Began, 620, 1180);
    EXPECT_TRUE(keys.IsAttackPressed());
    cellar.Touch(Ended, 620, 1180);

    cellar.Engine.Input().Set(engine::Control::Up, 1);
    cellar.Engine.Tick();
    EXPECT_EQ(keys.TryGetMove(), Dir::N);
}

TEST(Screen, AMouseThatRestsOnAKeyDoesNotTurnThePlayer) {
    Cellar cellar("en");
    auto& input = cellar.Engine.Input();
    input.SetMouse({0, -350});  // on north, where the title's Start button was
    input.Set(engine::Control::Shift, 1);
    for (int i = 0; i < 2; i++) cellar.Engine.Tick();
    EXPECT_FALSE(cellar.Sys.KeyPad().TurnDirection());
    input.SetMouseButton(0, true);
    for (int i = 0; i < 2; i++) cellar.Engine.Tick();
    EXPECT_EQ(cellar.Sys.KeyPad().TurnDirection(), Dir::N);
}

TEST(Screen, HiddenKeysTakeNoTouchesAndNoButtons) {
    using enum engine::TouchPhase;
    Cellar cellar("en");
    const auto press = [&] {
        cellar.Touch(Began, 360, 1100);  // a tap on the middle key switches dashing
        cellar.Touch(Ended, 360, 1100);
        for (const float value : {1.f, 0.f}) {
            cellar.Engine.Input().Set(engine::Control::B, value);  // the basket
            cellar.Engine.Tick();
        }
    };
    cellar.Sys.HideUi();
    press();
    EXPECT_FALSE(cellar.Sys.KeyPad().IsDashMode);
    EXPECT_EQ(cellar.Pressed, 0);
    cellar.Sys.ShowUi();
    press();
    EXPECT_TRUE(cellar.Sys.KeyPad().IsDashMode);
    EXPECT_EQ(cellar.Pressed, 1);
}

TEST(Screen, TheBossBarFollowsItsBoss) {
    Cellar cellar("en");
    auto& sys = cellar.Sys;
    while (!sys.GetEnemies().empty()) sys.RemoveEnemy(*sys.GetEnemies().front(), DeathCauseType::System);
    auto& boss = sys.AddEnemy(EnemyFactory::Create(sys, *cellar.Masters.GetEnemy(27), {4, 4}));
    boss.SetVisible(true);
    for (const Loc loc : {Loc{5, 7}, Loc{4, 4}}) {
        boss.UpdateLoc(loc);
        cellar.Tick(5);
        const auto& view = *sys.Screen->Children().front();
        const Vec2 fromBoss = view.Rect()->WorldRect().Center() -
                              (Vec2(boss.ActualPosition()) - Vec2(sys.Global.Camera->LocalPosition()));
        EXPECT_EQ(view.GetComponent<engine::CanvasGroup>()->Alpha, 1);
        EXPECT_NEAR(fromBoss.x, 0, 1);
        EXPECT_GT(fromBoss.y, Config::ActualMapChipSize);
    }
}

TEST(Screen, CrystalDescriptionsFitTheBasketAtFullSize) {
    for (const std::string language : {"ja", "en", "zht"}) {
        Stage stage(language);
        const auto& fonts = stage.Engine.Fonts();
        for (const auto& item : stage.Scene.GameModel.Masters()->Items())
            if (item.Type == ItemCategoryType::Crystal)
                EXPECT_EQ(fonts.Lay(item.Description, {.size = 22, .face = fonts.Face}, 490).lines, 1)
                    << item.Description;
    }
}

}  // namespace
}  // namespace pelmora

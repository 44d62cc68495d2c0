// The developers' menus, pressed on the real screen. PELMORA_SHOTS=DIR saves pictures.
#include <gmock/gmock.h>

#include <iostream>

#include "app/shell/main_scene.h"
#include "base/serializer.h"
#include "debug/debug_dungeon_dialog.h"
#include "debug/debug_overlay.h"
#include "debug/debug_records.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/occupants.h"
#include "engine/device.h"
#include "gamemodels/character_model.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/gallery_model.h"
#include "gamemodels/home_model.h"
#include "gamemodels/item_model.h"
#include "gamemodels/option_model.h"
#include "gamemodels/read_models.h"
#include "masterdata/drama.h"
#include "masterdata/status_type.h"
#include "navigation/text_row.h"
#include "player.h"
#include "savedata/player_act_type.h"
#include "savedata/sync_repository.h"
#include "storage/temporary_folder.h"

namespace pelmora {
namespace {

using testing::HasSubstr;

struct Developer {
    Developer() {
        Hands.SetSeed(5);
        Begin();
    }
    void Begin() {
        Hands.Progress();
        CreateDebugButton(Hands.Game());
        Hands.Wait(60);
    }
    GameModel& Game() { return Hands.Progress(); }
    MainSystem& Run() { return *Hands.Game().Run(); }
    size_t DialogCount() { return Hands.Game().Scene().DialogManager.Dialogs().size(); }
    void WaitForInput() {
        for (int ticks = 0; !Hands.Game().Run() || Run().State() != GameState::WaitInput; ticks++) {
            if (ticks == 3000) throw std::runtime_error("the run does not go on: " + Hands.State());
            Hands.Wait(1);
        }
        Hands.Wait(2);
    }
    void Enter(int32_t dungeon = 2) {
        Hands.Enter(dungeon, 1, 1);
        WaitForInput();
    }
    void Tap(const std::string& name) {
        Hands.Tap(name);
        Hands.Wait(30);
    }
    DebugListView& List() { return *Hands.Game().Engine().FindFirst<DebugListView>(); }
    std::vector<std::string> Titles() {
        std::vector<std::string> titles;
        for (const auto& row : List().ItemsSource()) titles.push_back(dynamic_cast<TextRowModel&>(*row).Title);
        return titles;
    }
    // Scrolls to the first entry that holds these words, and taps it.
    void Choose(const std::string& words) {
        const auto titles = Titles();
        auto found = std::ranges::find(titles, words);
        if (found == titles.end())
            found = std::ranges::find_if(titles, [&](auto& t) { return t.find(words) != t.npos; });
        if (found == titles.end()) throw std::runtime_error("no entry " + words);
        List().BringIntoView(size_t(found - titles.begin()));
        Hands.Wait(5);
        const auto at = List().GetCellView(size_t(found - titles.begin()))->Rect()->WorldRect().Center();
        Hands.Touch(at, at, 2);
        Hands.Wait(30);
    }
    void InRun(const std::string& tab, const std::vector<std::string>& path) {
        Tap("debug-dungeon");
        Tap(tab);
        for (const auto& words : path) Choose(words);
    }
    void Anywhere(const std::string& words) {
        if (DialogCount() == 0) Tap("debug");
        Choose(words);
    }
    std::string LastLine() { return Run().Msg().Messages().back(); }

    TemporaryFolder Folder;
    drive::Player Hands{{}, Folder.Path};
};

TEST(DebugDungeonDialog, MovesBetweenFloorsAndEndsTheRun) {
    Developer dev;
    dev.Enter();
    dev.InRun("general", {"階段を降りる"});
    dev.WaitForInput();
    EXPECT_EQ(dev.Run().Dungeon().FloorNumber, 2);

    dev.InRun("general", {"階層、プレイヤーレベル変更"});
    dev.Hands.Shot("debug_range_editor");
    dev.Tap("plus10");
    dev.Hands.See("Floor: 10", true);
    dev.Hands.Game()
        .Engine()
        .FindFirst<ListView>()
        ->GetCellView(1)
        ->FindDeep("plus10")
        ->GetComponent<engine::Button>()
        ->Press();
    dev.Tap("close");
    dev.WaitForInput();
    EXPECT_EQ(dev.Run().Dungeon().FloorNumber, 10);
    EXPECT_EQ(dev.Run().Player().Level, 11);
    dev.InRun("general", {"階段を降りる"});
    EXPECT_EQ(dev.LastLine(), "フロア最下層なので遷移できません");

    dev.InRun("other", {"タイトルに戻る"});
    dev.Hands.WaitFor("Start", 600);
    EXPECT_FALSE(dev.Game().DungeonModel->HasStoredRun());

    dev.Enter();
    dev.InRun("general", {"ダンジョン即クリア"});
    for (int i = 0; i < 40 && dev.Game().DungeonModel->GetAchievedCount(2) == 0; i++) {
        dev.Hands.Hold(engine::Control::Escape, dev.DialogCount() ? 2 : 0);
        dev.Hands.Wait(60);
    }
    EXPECT_EQ(dev.Game().DungeonModel->GetAchievedCount(2), 1);
    EXPECT_FALSE(dev.Game().DungeonModel->GetDungeonReward(1, 2, 10));
}

TEST(DebugDungeonDialog, LeadsToEveryStage) {
    Developer dev;
    dev.Enter();
    dev.InRun("stage", {});
    const auto stages = dev.Titles();
    dev.Tap("back");
    for (const auto& stage : stages) {
        const auto* before = &dev.Run().Floor();
        dev.InRun("stage", {stage});
        EXPECT_TRUE(dev.Run().State() != GameState::WaitInput || &dev.Run().Floor() != before) << stage;
        dev.WaitForInput();
        EXPECT_FALSE(dev.Run().GetEnemies().empty()) << stage;
    }
    EXPECT_EQ(stages.size(), 11u);
}

TEST(DebugDungeonDialog, AppliesAndRemovesStatuses) {
    using enum StatusType;
    Developer dev;
    dev.Enter();
    const auto check = [&](const std::string& who, CharacterBase& target,
                           std::vector<std::pair<std::string, StatusType>> all) {
        for (const auto& [name, type] : all) {
            dev.InRun("status", {who + "を[" + name});
            EXPECT_TRUE(target.IsStatus(type)) << who << name;
            dev.InRun("status", {who + "の全て"});
            EXPECT_FALSE(target.IsStatus(type)) << who << name;
        }
    };
    check("全モンスター", *dev.Run().GetEnemies().back(),
          {{"目つぶし", Blindness},
           {"混乱", Confusion},
           {"倍速", DoubleSpeed},
           {"鈍足", HalfSpeed},
           {"睡眠", DeepSleep},
           {"封印", Seal}});
    check("プレイヤー", dev.Run().Player(),
          {{"無敵", Invincible},
           {"目つぶし", Blindness},
           {"混乱", Confusion},
           {"倍速", DoubleSpeed},
           {"鈍足", HalfSpeed},
           {"睡眠", DeepSleep},
           {"攻撃アップ", OffenseUp},
           {"防御アップ", DefenseUp}});
}

TEST(DebugDungeonDialog, AddsAndEditsItems) {
    Developer dev;
    dev.Enter();
    auto& player = dev.Run().Player();
    dev.InRun("general", {"バッグにアイテムを追加", "<武器>", "Rolling Pin", "Rolling Pin (1)"});
    ASSERT_EQ(player.Items().size(), 2u);
    dev.Choose(dev.Titles().back());
    EXPECT_LT(dev.List().ScrollView()->VerticalNormalizedPosition(), 0.1f);  // where it was
    dev.Hands.Shot("debug_items");
    dev.Tap("戻る");
    dev.Choose("<クリスタル>");
    dev.Choose(dev.Titles().front());
    EXPECT_GT(player.Crystals().at(0)->Value(), 0);  // the picture of its enemy
    dev.Tap("戻る");
    dev.Tap("閉じる");
    EXPECT_EQ(dev.Game()
                  .DungeonModel->InterruptionManager.Read()
                  ->DungeonInterruptionData->PlayerInterruptionData.Items.size(),
              4u);

    const auto item = player.Items().front();
    dev.InRun("general", {"呪い化", "Rolling Pin"});
    EXPECT_TRUE(item->IsCursed);
    dev.Choose("[呪] ");
    EXPECT_FALSE(item->IsCursed);
    dev.Tap("閉じる");
    item->IdentifyDirectly();
    dev.InRun("general", {"未鑑定化", "Rolling Pin"});
    EXPECT_TRUE(item->IsUnidentified());
    dev.Choose("[未鑑定] ");
    EXPECT_FALSE(item->IsUnidentified());
    dev.Tap("閉じる");

    dev.InRun("general", {"ランダムプリフィックス編集", "Rolling Pin"});
    EXPECT_EQ(dev.Titles().size(), 59u);
    EXPECT_EQ(dev.Titles().front(), "[なし]");
    dev.Choose(dev.Titles()[1]);
    dev.Tap("plus10");
    dev.Tap("minus1");
    dev.Tap("close");
    EXPECT_EQ(item->BonusAbility->Ability->Value, 9);
    EXPECT_EQ(dev.Titles()[1].front(), '[');
    dev.Choose("なし");
    EXPECT_FALSE(item->BonusAbility);
    dev.Tap("戻る");
    dev.Tap("閉じる");

    DungeonDebugHooks{dev.Run()}.Debug_GiveItems({100, -1});
    EXPECT_EQ(player.Items().size(), 4u);
    const auto random = dev.Run().Dungeon().Random.SaveState();
    dev.InRun("general", {"全武器、盾"});
    EXPECT_TRUE(player.BaggageIsFull());
    EXPECT_NE(dev.Run().Dungeon().Random.SaveState(), random);
}

TEST(DebugDungeonDialog, PlacesAndCaptures) {
    Developer dev;
    dev.Enter();
    auto& run = dev.Run();
    const auto& masters = *dev.Game().Masters();
    const Loc loc = run.Player().Loc();
    dev.InRun("general", {"足元にワナを配置", masters.Traps()[0].Name});
    EXPECT_TRUE(FindFieldTrap(loc, run));
    dev.InRun("general", {"足元にワナを配置", masters.Traps()[0].Name});
    EXPECT_EQ(dev.LastLine(), "この場所にはワナを配置できません");

    const auto items = run.FieldItems.size();
    dev.InRun("general", {"足元にアイテムを配置", "<武器>", "Rolling Pin"});
    dev.Tap("戻る");
    dev.Choose("Mimic");
    EXPECT_EQ(dev.DialogCount(), 0u);
    EXPECT_EQ(run.FieldItems.size(), items + 2);
    EXPECT_TRUE(run.FieldItems.back()->Item->IsMimic());

    dev.InRun("general", {"隣にモンスター配置", "Cellar Bat"});
    EXPECT_EQ(run.GetEnemies().back()->Name(), "Cellar Bat");
    EXPECT_TRUE(run.GetEnemies().back()->Loc().IsNeighbor(loc));
    dev.InRun("general", {"捕獲", "Cellar Bat", "[済] Cellar Bat"});
    EXPECT_TRUE(run.AchievementRecorder.IsTamed(run.GetEnemies().back()->Id()));
}

TEST(DebugDungeonDialog, SettingsLastIntoTheNextRun) {
    Developer dev;
    dev.Enter();
    for (const auto* setting : {"歩行スピード", "スローモーション", "カメラ位置", "横の表示"}) {
        dev.InRun("setting", {setting});
        for (int i = 0; i < 3; i++) dev.Tap("minus10");
        dev.Tap("close");
    }
    dev.InRun("setting", {"ミニマップ"});
    EXPECT_EQ(dev.LastLine(), "ミニマップ表示 OFF にしました");
    dev.InRun("other", {"タイトルに戻る"});
    dev.Hands.WaitFor("Start", 600);
    dev.Enter();
    EXPECT_EQ(dev.Run().Config.Debug, (DebugConfig{1, 40, 70, -22}));
    EXPECT_EQ(dev.Hands.Game().TimeScale, 0.7f);
    EXPECT_EQ(dev.Run().Global.Camera->GetComponent<engine::Camera>()->Size.x, 90);

    const Loc from = dev.Run().Player().Loc();
    const auto dir =
        *std::ranges::find_if(Dirs::All, [&](Dir d) { return dev.Run().Floor().CanAdvance(from, d, false); });
    dev.Run().Execute({PlayerActType::Move, dir});
    dev.WaitForInput();
    EXPECT_EQ(dev.Run().Player().Loc(), from.Forward(dir));
}

TEST(DebugDungeonDialog, ShowsTheLogsAndCopiesARunThatCanBePlayedOn) {
    Developer dev;
    dev.Enter();
    for (int i = 1; i <= 12; i++) dev.Run().Logger.LogWarning("w" + std::to_string(i), true);
    dev.Run().Logger.LogError("quiet", false);
    dev.Hands.Wait(2);
    dev.Hands.See("エラー(1)", false);
    dev.Tap("警告(10)");
    dev.Hands.See("w12", true);
    dev.Tap("close");
    dev.InRun("other", {"エラーログ"});
    dev.Hands.See("quiet", true);
    dev.Tap("close");

    dev.InRun("general", {"階段を降りる"});
    dev.WaitForInput();
    dev.InRun("other", {"中断データ"});
    const auto map = dev.Hands.Map();
    const auto copy = DeserializeFromBytes<DebugDungeonInterruptionData>(
        JsonSerializerFactory(), dev.Hands.Game().Engine().Device().Clipboard());
    EXPECT_FALSE(copy->DebugInfo->ClientVersion.empty());
    dev.InRun("other", {"タイトルに戻る"});
    dev.Hands.WaitFor("Start", 600);
    dev.Game().DungeonModel->InterruptionManager.Save(*copy->Data, ReplayManager());
    dev.Hands.Wait(60);
    dev.Tap("start");
    dev.Tap("positive");
    dev.WaitForInput();
    EXPECT_EQ(dev.Hands.Map(), map);

    dev.Hands.SetIsWatched(true);
    dev.InRun("other", {"ドラマ再生"});
    EXPECT_TRUE(static_cast<DramaLauncher&>(dev.Hands.Game().Scene().DramaManager()).IsPlaying());
}

TEST(DebugDungeonDialog, LeavesATestFloorOfATimeAttack) {
    constexpr int32_t kTimeAttack = 10, kTestFloor = -10;
    Developer dev;
    dev.Enter(kTimeAttack);
    dev.InRun("stage", {"SE確認フロア"});
    dev.Hands.WaitFor("-10F", 100);
    dev.WaitForInput();
    dev.InRun("general", {"階段を降りる"});
    dev.WaitForInput();
    EXPECT_EQ(dev.Run().Dungeon().FloorNumber, kTestFloor + 1);
}

TEST(DebugInfoDialog, ChangesTheProgress) {
    Developer dev;
    auto& game = dev.Game();
    auto& dungeons = *game.DungeonModel;
    auto& gallery = *game.GalleryModel;
    dev.Hands.GoHome();
    dev.Tap("debug");
    dev.Hands.Shot("debug_info");
    for (int presses = 0; presses < 3; presses++) {  // the first entry deletes the progress
        dev.Hands.Hold(engine::Control::PadA, 2);
        dev.Hands.Wait(5);
    }
    ASSERT_EQ(dev.DialogCount(), 1u);
    const int32_t gold = game.ItemModel->Gold().Item(), medals = game.ItemModel->Medal().Item();
    for (const auto* name : {"+10,000G", "+1,000G", "+100G", "+100G", "-100G", "-1,000G", "Medal +10", "Medal +10",
                             "medal1", "medal1", "medal-1", "Medal -10"})
        dev.Tap(name);
    EXPECT_EQ(game.ItemModel->Gold().Item(), gold + 10100);
    EXPECT_EQ(game.ItemModel->Medal().Item(), medals + 11);

    game.ReadTipsModel->SetTipsAsRead(0, 1);
    game.ReadDramaModel->SetDramaAsRead(DramaCategory::Boss, 27, 1);
    game.Repository->ChangeImmediate({SyncDifferenceItem::Update(&SyncRepository::IsAchievedTimeAttack, true)});
    game.HomeModel->SetAcquireTrophy();
    const auto* reward = dungeons.GetDungeonReward(1, 2, 10);
    dungeons.OpenDungeonReward(reward->Id);
    const std::pair<const char*, std::function<bool()>> entries[] = {
        {"Tips既読", [&] { return game.ReadTipsModel->IsUnread(0, 1); }},
        {"オープニング", [&] { return !dungeons.IsOpeningRead(); }},
        {"ドラマ既読", [&] { return game.ReadDramaModel->IsUnread(DramaCategory::Boss, 27, {}); }},
        {"タイムアタック", [&] { return !dungeons.IsAchievedTimeAttack(); }},
        {"図鑑全解放", [&] { return gallery.GetGalleryCurrentCount() > 200; }},
        {"クリスタル込", [&] { return gallery.GetGalleryCurrentCount() == gallery.GetGalleryTotalCount(); }},
        {"全テイム", [&] { return gallery.GetTamedCount() == gallery.GetCanTameCount(); }},
        {"全テイム開放", [&] { return gallery.GetTamedCount() == 0; }},
        {"図鑑全閉鎖", [&] { return gallery.GetGalleryCurrentCount() == 0; }},
        {"キャラ2", [&] { return game.CharacterModel->IsUnlocked(2); }},
        {"キャラ3", [&] { return game.CharacterModel->IsUnlocked(3); }},
        {"キャラ4", [&] { return game.CharacterModel->IsUnlocked(4); }},
        {"ダンジョン全開放", [&] { return dungeons.GetAchievedCount(8) == 1; }},
        {"プレゼント", [&] { return !game.HomeModel->OneTimeGifts().empty(); }},
        {"階層ボーナス", [&] { return dungeons.GetDungeonReward(1, 2, 10) == reward; }},
        {"トロフィー", [&] { return !game.HomeModel->IsAcquiredTrophy().Item(); }},
    };
    for (const auto& [label, isDone] : entries) {
        EXPECT_FALSE(isDone()) << label;
        dev.Anywhere(label);
        EXPECT_TRUE(isDone()) << label;
    }

    dungeons.AddAdventureResult(
        {.DungeonMasterId = 2, .CharacterMasterId = 1, .ResultType = DungeonResultType::GameClear});
    EXPECT_FALSE(dungeons.BestAdventureResult().empty());
    dev.Anywhere("ランキング");
    EXPECT_TRUE(dungeons.BestAdventureResult().empty());
}

TEST(DebugInfoDialog, WhatIsDeletedStaysDeleted) {
    for (const std::string label : {"セーブデータ削除", "全てのデータ", "ゲーム設定削除"}) {
        Developer dev;
        dev.Game().ItemModel->AddGold(777);
        dev.Game().OptionModel->BgmVolume = 0.125f;
        dev.Game().OptionModel->SaveClientConfig();
        dev.Anywhere(label);
        dev.Hands.Restart();
        EXPECT_EQ(dev.Game().ItemModel->Gold().Item() == 777, label == "ゲーム設定削除") << label;
        EXPECT_EQ(dev.Game().OptionModel->BgmVolume == 0.125f, label == "セーブデータ削除") << label;
    }
}

TEST(DebugOverlay, KeepsItsSwitchesAndShowsTheLogWhileThatIsOn) {
    Developer dev;
    const auto text = [&](const char* name) {
        return dev.Hands.Game().Scene().OverlayCanvas().FindDeep(name)->GetComponent<engine::Text>()->GetText();
    };
    dev.Tap("debug");
    for (const auto* name : {"debug-button", "fps", "memory", "build-number", "show-log", "close"}) dev.Tap(name);
    EXPECT_THAT(text("measurements"), testing::StartsWith("  Total "));  // nothing was drawn yet
    std::clog << "twice\ntwice\nonce\n";
    EXPECT_EQ(text("log"), "twice\nonce\n");
    {
        engine::Screen screen(dev.Hands.Game().Engine(), {.hidden = true, .software = true});
        for (int i = 0; i < 2; i++) screen.Capture();
    }
    for (int i = 0; i < 30 && text("measurements").find("FPS:") == std::string::npos; i++) dev.Hands.Wait(1);
    EXPECT_THAT(text("measurements"), HasSubstr("FPS:"));
    dev.Tap("clear-log");
    dev.Tap("debug");
    dev.Tap("show-log");
    std::clog << "unseen\n";
    EXPECT_EQ(text("log"), "");

    dev.Hands.Restart();
    dev.Begin();
    EXPECT_THAT(text("measurements"), HasSubstr("Total"));
}

TEST(DebugTestDialogs, ShowDramasTipsAndFaces) {
    Developer dev;
    dev.Hands.SetIsWatched(true);
    dev.Anywhere("ドラマテスト");
    for (int i = 0; i < 3; i++) dev.Tap("character");
    dev.Choose("14. boss");
    dev.Choose("27. ");
    for (int taps = 0; taps < 30 && !dev.Hands.Find("Puff"); taps++) dev.Tap("tap");
    dev.Hands.See("Puff", true);
    dev.Tap("skip");
    dev.Tap("Back");
    dev.Tap("Close");
    EXPECT_EQ(dev.DialogCount(), 0u);

    dev.Anywhere("Tipsテスト");
    const auto& tips = dev.Game().Masters()->TipsList().front();
    dev.Choose(tips.Title);
    dev.Hands.Wait(30);
    EXPECT_EQ(dev.DialogCount(), 2u);
    dev.Hands.See("Tipsテスト", false);
    dev.Tap("read");
    dev.Hands.See("Tipsテスト", true);
    dev.Tap("close");

    dev.Anywhere("アクターテスト");
    dev.Tap("actor-id");
    dev.Hands.Type("4");
    dev.Hands.Hold(engine::Control::Return, 2);
    for (const auto* name : {"create", "中央", "02"}) dev.Tap(name);
    dev.Hands.See("00004", true);
    dev.Hands.See("02 (Smile)", true);
    dev.Hands.Shot("debug_actor");
}

}  // namespace
}  // namespace pelmora

#include "debug/debug_info_dialog.h"

#include "app/shell/main_scene.h"
#include "app/shell/program.h"
#include "debug/debug_progress.h"
#include "debug/test_dialogs.h"
#include "engine/device.h"
#include "engine/input.h"
#include "engine/templates.h"
#include "gamemodels/character_model.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/item_model.h"
#include "gamemodels/option_model.h"
#include "gamemodels/read_models.h"

namespace pelmora {

REGISTER_VIEW(DebugInfoDialog, "Dialogs/DebugInfoDialog");

void DebugInfoDialog::Bind(DebugInfoDialogModel& model) {
    auto& overlay = model.Overlay;
    const auto screen = Engine().Device().ScreenSize;
    Show(_description, Format("Screen : {0}x{1}\nRegion:{2}", screen.x, screen.y, Engine().Device().Region()));
    BindSwitch("debug-button", overlay.ShowDebugButton);
    BindSwitch("fps", overlay.IsFps);
    BindSwitch("memory", overlay.IsMemoryUsage);
    BindSwitch("build-number", overlay.IsBuildNumber);
    BindSwitch("show-log", overlay.ShowLog);

    auto& items = *overlay.Program.Scene().GameModel.ItemModel;
    const auto onClick = [this](const std::string& name, std::function<void()> action) {
        DataContextDisposables() +=
            engine::Part<CommonButton>(Object(), name).Click().Subscribe([action](CommonView&) { action(); });
    };
    for (const int32_t gold : {-1000, -100, 100, 1000, 10000})
        onClick("gold" + std::to_string(gold), [&items, gold] { items.AddGold(gold); });
    for (const int32_t medals : {-1, -10, 1, 10})
        onClick("medal" + std::to_string(medals), [&items, medals] { items.AddMedal(medals); });

    for (auto& entry : Entries(model)) _list->Add(std::move(entry));
    DataContextDisposables() += _list->ObserveItemClick().Subscribe([this](bool closes) {
        if (closes) Close();
    });
    _exit->Sound = nullptr;
    OnClick(_exit, [this] { Engine().Device().Quit(); });
}

void DebugInfoDialog::BindSwitch(std::string_view name, Property<bool>& value) {
    constexpr engine::Color kButtonOnColor{0.5f, 1, 0, 0.862f}, kButtonOffColor{0.8f, 0.8f, 0.8f, 0.862f};
    auto& button = engine::Part<CommonButton>(Object(), name);
    DataContextDisposables() += button.Click().Subscribe([&value](CommonView&) { value = !value; });
    Follow(value, [=, &button](bool isOn) {
        button.GetComponent<engine::Image>()->Tint = isOn ? kButtonOnColor : kButtonOffColor;
    });
}

std::vector<DebugMenuEntry> DebugInfoDialog::Entries(DebugInfoDialogModel& model) {
    auto& game = model.Overlay.Program.Scene().GameModel;
    auto& dungeons = *game.DungeonModel;
    auto& social = *GetDataBagValue<SocialController>(*this);
    auto& device = Engine().Device();
    const auto show = [group = model.Group](AnyModel dialog) {
        const Task<> shown = pelmora::ShowAsync(group, dialog);
        shown.FireAndForget();
        return shown;
    };
    return {
        {"セーブデータ削除", [&] { game.DeleteSyncResult(), device.Quit(); }},
        {"ドラマ既読リセット", [&] { game.ReadDramaModel->ClearReadDramas(); }},
        {"Tips既読リセット", [&] { game.ReadTipsModel->ClearReadTips(); }},
        {"ランキングリセット", [&] { dungeons.ClearScoreRankings(); }},
        {"ゲーム設定削除", [&] { game.OptionModel->Delete(); }},
        {"オープニング再表示", [&] { DebugProgress(game).DebugOpeningRedisplay(); }},
        {"※全てのデータを削除し\n初期状態に戻す※", [&] { DebugProgress(game).DebugDeleteAllStorage(), device.Quit(); }},
        {"ドラマテスト", [&, show] { (void)show(std::make_shared<DebugDramaTestDialogModel>(*game.Masters())); },
         kCloses},
        {"Tipsテスト", [&, show] { (void)show(std::make_shared<DebugTipsTestDialogModel>(*game.Masters(), show)); },
         kCloses},
        {"アクターテスト", [show] { (void)show(std::make_shared<DebugDramaActorDialogModel>()); }, kCloses},
        {"タイムアタック未達成化", [&] { DebugProgress(game).DebugResetAchievedTimeAttack(); }, kCloses},
        {"図鑑全解放", [&] { DebugProgress(game).DebugUnlockAllEnemyAchievements(false, false); }, kCloses},
        {"図鑑全解放(クリスタル込)", [&] { DebugProgress(game).DebugUnlockAllEnemyAchievements(true, false); },
         kCloses},
        {"図鑑全閉鎖", [&] { DebugProgress(game).DebugLockAllEnemyAchievements(); }, kCloses},
        {"全テイム", [&] { DebugProgress(game).DebugUnlockAllEnemyAchievements(false, true); }, kCloses},
        {"全テイム開放", [&] { DebugProgress(game).DebugReleaseAllEnemies(); }, kCloses},
        {"キャラ2解放", [&] { game.CharacterModel->UnlockCharacter(2); }, kCloses},
        {"キャラ3解放", [&] { game.CharacterModel->UnlockCharacter(3); }, kCloses},
        {"キャラ4解放", [&] { game.CharacterModel->UnlockCharacter(4); }, kCloses},
        {"ダンジョン全開放", [&] { DebugProgress(game).DebugUnlockAllDungeon(); }, kCloses},
        {"プレゼント未受取化", [&] { DebugProgress(game).DebugUnopenedAllGifts(); }, kCloses},
        {"ダンジョン階層ボーナス\n未受取化", [&] { DebugProgress(game).DebugUnopenedDungeonRewards(); }, kCloses},
        {"トロフィー未獲得化", [&] { DebugProgress(game).DebugResetIsAcquiredTrophy(); }, kCloses},
        {"実績リセット", [&] { social.ResetAllAchievements(); }, kCloses},
        {"全実績を送信", [&] { social.DebugReportAllAchievements().FireAndForget(); }, kCloses},
        {"全スコアを送信", [&] { social.DebugReportAllLeaderboards().FireAndForget(); }, kCloses},
    };
}

void DebugInfoDialog::Step() {
    Dialog::Step();
    GamePad pad = GetDataBagValue<GamePadController>(*this)->Pad;
    pad.SetIsUsed(true);  // it also shows a pad that the game doesn't listen to
    std::string text;
    for (int32_t i = 0; i <= int32_t(GamePad::ButtonType::RS); i++) {
        const bool isOn = pad.GetButton(GamePad::ButtonType(i));
        text += Format("BT{0}:<color=#{1}>{2}</color> ", i, isOn ? "FF0000" : "000000", isOn ? "ON" : "OFF");
    }
    text += "\n";
    // The engine lists only pads that are attached and whose layout it knows.
    for (const auto& name : Engine().Input().Pads()) text += name + ":True:True:True:True, ";
    _gamePad->SetText(std::move(text));
}

}  // namespace pelmora

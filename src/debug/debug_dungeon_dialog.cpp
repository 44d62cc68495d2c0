#include "debug/debug_dungeon_dialog.h"

#include "app/shell/current_dialog_group.h"
#include "drama/drama_manager.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/master_getter.h"
#include "engine/device.h"
#include "masterdata/drama.h"
#include "masterdata/status_type.h"
#include "tasks/combinators.h"

namespace pelmora {

REGISTER_VIEW(DebugDungeonDialog, "Dialogs/DebugDungeonDialog");

void DebugDungeonDialog::Bind(DebugDungeonDialogModel&) {
    OnClick(_generalButton, [this] { ShowMenuGeneral(); });
    OnClick(_statusButton, [this] { ShowMenuStatus(); });
    OnClick(_settingButton, [this] { ShowMenuSetting(); });
    OnClick(_otherButton, [this] { ShowMenuInterruption(); });
    OnClick(_stageButton, [this] { ShowMenuStage(); });
    OnClick(_closeButton, [this] { _back ? std::exchange(_back, {})() : Close(); });
    DataContextDisposables() +=
        _list->ObserveItemClick().Subscribe([this](bool closes) { closes ? Close() : _tabGroup->SetActive(false); });
    ShowMenuGeneral();
}

void DebugDungeonDialog::ShowMenu(std::vector<DebugMenuEntry> entries) {
    _list->Clear(true);
    for (auto& entry : entries) _list->Add(std::move(entry));
}

void DebugDungeonDialog::ShowMenuGeneral() {
    using enum DebugItemType;
    ShowMenu({
        {"階層、プレイヤーレベル変更", [this] { ShowChangeFloor(); }, kCloses},
        {"ダンジョン即クリア", [this] { Hooks().Debug_CompleteDungeon(); }, kCloses},
        {"階段を降りる", [this] { Hooks().Debug_MoveNextFloor(); }, kCloses},
        {"ランダムプリフィックス編集", [this] { SetBaggageItemList(BonusAbility, true); }},
        {"バッグにアイテムを追加", [this] { SetPlaceItemList(true, true); }},
        {"足元にアイテムを配置", [this] { SetPlaceItemList(false, true); }},
        {"足元にワナを配置", [this] { SetTrapList(); }},
        {"隣にモンスター配置(ボス除く)", [this] { SetPlaceEnemyList(); }},
        {"未鑑定化", [this] { SetBaggageItemList(ToUnidentified, true); }},
        {"呪い化", [this] { SetBaggageItemList(ToCursed, true); }},
        {"捕獲", [this] { SetEnemyList(true); }},
        {"全武器、盾をプレイヤーに付与",
         [this] {
             Hooks().Debug_GiveEquipItemToPlayer();
             Sys().Msg().Message("全ての武器、盾をプレイヤーに付与しました");
         },
         kCloses},
    });
}

void DebugDungeonDialog::ShowMenuStatus() {
    using enum StatusType;
    using Named = std::pair<const char*, StatusType>;
    constexpr Named kOfEnemies[] = {{"目つぶし", Blindness}, {"混乱", Confusion}, {"倍速", DoubleSpeed},
                                    {"鈍足", HalfSpeed},     {"睡眠", DeepSleep}, {"封印", Seal}};
    constexpr Named kOfPlayer[] = {{"無敵", Invincible},      {"目つぶし", Blindness},  {"混乱", Confusion},
                                   {"倍速", DoubleSpeed},     {"鈍足", HalfSpeed},      {"睡眠", DeepSleep},
                                   {"攻撃アップ", OffenseUp}, {"防御アップ", DefenseUp}};
    ShowMenu({{"全モンスターの全ての状態異常を解除", [this] { Hooks().Debug_RemoveStatusAllEnemyAll(); }, kCloses}});
    for (const Named& status : kOfEnemies)
        _list->Add({Format("全モンスターを[{0}]にする(15ターン)", status.first),
                    [this, status] { Hooks().Debug_ApplyStatusEnemyAll(status.second, 15); }, kCloses});
    _list->Add({"プレイヤーの全ての状態異常を解除", [this] { Hooks().Debug_RemoveStatusAllPlayer(); }, kCloses});
    for (const Named& status : kOfPlayer)
        _list->Add({Format("プレイヤーを[{0}]にする(15ターン)", status.first),
                    [this, status] { Hooks().Debug_ApplyStatusPlayer(status.second, 15); }, kCloses});
}

void DebugDungeonDialog::ShowMenuSetting() {
    struct Setting {
        const char *Label, *Title, *Description;
        int32_t DebugConfig::* Value;
        int32_t Min, Max;
    };
    constexpr Setting kSettings[] = {
        {"歩行スピード設定", "歩行スピード設定", "速:-22～22:遅", &DebugConfig::WalkSpeedCorrection, -22, 22},
        {"スローモーション設定", "スローモーション設定", "範囲:1～100", &DebugConfig::SlowMotion, 1, 100},
        {"カメラ位置の変更(縦方向)", "カメラ位置の変更", "0 で画面中央", &DebugConfig::CameraOffsetY, -1000, 1000},
        {"横の表示マス目数の変更", "横のマス目数", "範囲:1～30", &DebugConfig::ViewCols, 1, 30}};
    ShowMenu({});
    for (const Setting& setting : kSettings) {
        const auto edit = [this, setting] {
            int32_t& value = ViewModel()->Config.*setting.Value;
            const RangedValue range{"値:", value, setting.Min, setting.Max, [&value](int32_t now) { value = now; }};
            ShowRangeEditor(setting.Title, setting.Description, {range}).FireAndForget();
        };
        _list->Add({setting.Label, edit, kCloses});
    }
    const auto toggleMinimap = [this] {
        Sys().Msg().Message(Format("ミニマップ表示 {0} にしました", Hooks().ToggleMinimap() ? "ON" : "OFF"));
    };
    _list->Add({"ミニマップ表示 ON/OFF", toggleMinimap, kCloses});
}

void DebugDungeonDialog::ShowMenuInterruption() {
    ShowMenu({
        {"警告ログ", [this] { Hooks().Debug_ShowWarningLog(); }, kCloses},
        {"エラーログ", [this] { Hooks().Debug_ShowErrorLog(); }, kCloses},
        {"中断データをクリップボードにコピー",
         [this] { Engine().Device().SetClipboard(Hooks().CreateDebugDungeonInterruptionDataJson()); }, kCloses},
        {"ドラマ再生(仮)",
         [this] {
             PlayDrama(Sys(), *Sys().Model->DramaManager, DramaCategory::Debug, 1, {}, ViewModel()->RunToken)
                 .FireAndForget();
         },
         kCloses},
        {"タイトルに戻る", [this] { Hooks().Debug_GoBackTitle(); }, kCloses},
    });
}

void DebugDungeonDialog::ShowMenuStage() {
    using Stage = std::pair<const char*, int32_t>;
    constexpr Stage kStages[] = {{"SE確認フロア", -10},
                                 {"属性チェンジモンスターの動作テスト", -13},
                                 {"大型スライムの動作テスト", -12},
                                 {"パン好きモンスターの追跡テスト", -11},
                                 {"NPC の確認", -3},
                                 {"女王スライム戦(仮)", -8},
                                 {"ジェネラルナイト戦(仮)", -9},
                                 {"魔王戦(仮)", -1},
                                 {"魔王竜戦(仮)", -2},
                                 {"地雷を踏んで爆弾兵が誘爆テスト", -4},
                                 {"ベア系の吹き飛ばし攻撃テスト", -5}};
    ShowMenu({});
    for (const Stage& stage : kStages)
        _list->Add({stage.first, [this, stage] { Hooks().Debug_MoveDebugFloor(stage.second); }, kCloses});
}

// The editor may outlive this dialog, so its callbacks must not refer to it.
Task<> DebugDungeonDialog::ShowRangeEditor(std::string title, std::string description,
                                           std::vector<RangedValue> values) const {
    return pelmora::ShowAsync(GetDialogGroup(),
                              std::make_shared<DebugRangeEditorDialogModel>(title, description, std::move(values)),
                              ViewModel()->RunToken);
}

void DebugDungeonDialog::ShowChangeFloor() const {
    struct Choice {
        int32_t Floor, Level;
    };
    const Choice now{Sys().Dungeon().FloorNumber, Sys().Player().Level};
    const Choice most{Sys().Dungeon().Master.FloorCount, Sys().MasterGetter().PlayerExpTable().PlayerMaxLevel()};
    const auto chosen = std::make_shared<Choice>(now);
    const auto editor = ShowRangeEditor(
        "階層、プレイヤーレベル変更",
        Format("階層:1～{0}\nプレイヤーレベル:{1}～{2}", most.Floor, now.Level, most.Level),
        {{"Floor:", now.Floor, 1, most.Floor, [chosen](int32_t floor) { chosen->Floor = floor; }},
         {"Level:", now.Level, now.Level, most.Level, [chosen](int32_t level) { chosen->Level = level; }}});
    OnSuccess(editor, [hooks = Hooks(), screen = Sys().Screen, now, chosen] {
        if (!screen) return;  // the run ended, and the editor with it
        auto& player = hooks.Sys.Player();
        if (chosen->Floor != now.Floor) hooks.Debug_MoveDebugFloor(chosen->Floor);
        if (chosen->Level <= player.Level) return;
        while (player.Level < chosen->Level) player.ForceLevelUp(hooks.Sys.Random());
        hooks.Sys.StartCoroutine(player.CelebrateLevel());
    }).FireAndForget();
}

}  // namespace pelmora

#include "app/dungeonpage/dungeon_page.h"

#include "app/dungeonpage/adventure_result_detail_dialog.h"
#include "app/dungeonpage/adventure_result_lap_record_dialog.h"
#include "app/dungeonpage/page_dialogs.h"
#include "app/shell/main_scene.h"
#include "app/shell/replay_check.h"
#include "app/shell/replay_controller.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/playback.h"
#include "dungeon/core/run/run_ends.h"
#include "engine/device.h"
#include "gamemodels/dungeon_model.h"
#include "navigation/dialog_group.h"
#include "storage/sound_effects.h"
#include "tasks/task_helper.h"
#include "texts/terms/common.h"
#include "texts/terms/dungeon_page.h"
#include "texts/terms/replay_controller.h"

namespace pelmora {

namespace {

Task<> TellIfAny(std::string text) {
    if (!text.empty()) co_await ShowAsync(GetDialogGroup(), std::move(text));
}

// Whether the replay can be captured as a video. Where it can't, the player isn't asked.
Task<bool> StartCaptureAsync(ReplayController& capture) {
    using Texts = TermDefinition::ReplayController;
    const auto group = GetDialogGroup();
    if (!capture.IsCaptureSupported() || !co_await capture.IsAvailableAsync()) co_return false;
    if (co_await ShowAsync(group, Texts::ShowCaptureOverlayConfirmMessage(), CommonDialogMode::OkCancel)) {
        const auto error = co_await capture.AndroidShowCaptureOverlayAsync();
        co_await ShowAsync(group, error.empty() ? Texts::AwaitReplayMessage() : error);
    }
    co_await TellIfAny(co_await capture.StartRecordingAsync());
    co_return true;
}

Task<> StopCaptureAsync(ReplayController& capture) {
    const auto error = co_await capture.StopRecordingAsync();
    if (!error.empty() || !capture.IsRecordingAvailable()) co_return co_await TellIfAny(error);
    if (co_await ShowAsync(GetDialogGroup(), TermDefinition::DungeonPage::ConfirmationVideoShare(),
                           CommonDialogMode::OkCancel))
        co_await TellIfAny(capture.Preview() ? "" : "preview error!!");
    else
        co_await TellIfAny(capture.Discard() ? "" : "Discard error!!");
}

}  // namespace

REGISTER_VIEW(DungeonPage, "Pages/DungeonPage");

DungeonPage::DungeonPage() = default;
DungeonPage::~DungeonPage() = default;

Task<HomeGroupModelParameter> DungeonPage::AwaitReturn(CancellationToken token) {
    co_await WaitUntil([this] { return _return.has_value(); }, token);
    token.ThrowIfCancellationRequested();
    co_return *_return;
}

void DungeonPage::Bind(DungeonGroupModel& group) {
    _model = group.GetDungeon();
    _model->HelpManager = GetDataBagValue<HelpManager>(*this);
    _model->DramaManager = GetDataBagValue<DramaManager>(*this);
    _model->Analytics = GetDataBagValue<IAnalytics>(*this);
    _model->Seed = MainScene::Current()->TakeSeed();
    StartCoroutine(ExecuteIterator(), NavigationToken).FireAndForget();
}

void DungeonPage::StartInternal() {
    View::StartInternal();
    Disposables() += Engine().Device().Paused().Subscribe([this](bool isPaused) {
        if (!isPaused || !_mainSystem || !Game().IsLoaded()) return;
        if (Engine().Device().IsQuitting()) return;  // Program::Leave stores it
        Engine().Guard([this] { _mainSystem->Ends->StoreAfterTurn(); });
    });
}

void DungeonPage::Step() {
    if (_mainSystem) _mainSystem->Tick();
}

void DungeonPage::OnDestroyInternal() {
    _mainSystem.reset();
    if (_stage) _stage->Destroy();
    View::OnDestroyInternal();
}

MainSystem& DungeonPage::SetStage() {
    _mainSystem.reset();
    if (_stage) _stage->Destroy();
    _backdrop->SetActive(false);
    _stage = Engine().World().AddChild("Dungeon");
    _mainSystem = std::make_unique<MainSystem>(*Game().Masters(), nullptr, *_stage);
    _mainSystem->Audio = AudioPlayer();
    _mainSystem->Screen = Object();
    _mainSystem->Dialogs = std::make_shared<PageDialogs>(GetDialogModels(*this));
    _mainSystem->ShowMessageBox = [](std::string text, CommonDialogMode mode) {
        return ShowAsync(GetDialogGroup(), std::move(text), mode);
    };
    return *_mainSystem;
}

Routine DungeonPage::ExecuteIterator() {
    using Mode = DungeonGroupModel::ExecMode;
    using Navigation = HomeGroupModelParameter::Navigation;
    const auto& group = *ViewModel();
    HomeGroupModelParameter next;
    switch (group.Mode) {
        case Mode::Dungeon:
            if (const auto data = co_await ExecuteDungeonIterator())
                next.AdventureResult = co_await DungeonEndProcessingIterator(*data);
            else
                next.NavigationType = Navigation::Title;
            break;
        case Mode::DungeonReplay:
            co_await ExecuteReplayIterator(group.AdventureResult.value());
            break;
        case Mode::DungeonReplayFromJson:
            co_await SetStage().ReplayDungeonAsync(_model, ReplayManager::Replaying(*group.DungeonReplayData),
                                                   NavigationToken);
            break;
        case Mode::Expedition:
            co_await SetStage().StartExpeditionAsync(_model, group.ExpeditionResult, NavigationToken);
            break;
        case Mode::Opening:
            co_await SetStage().StartOpeningAsync(_model, NavigationToken);
            if (!Game().DungeonModel->IsTutorialCleared()) next.NavigationType = Navigation::Tutorial;
            break;
    }
    _return = std::move(next);
}

// A pending result comes first, then a suspended run, and only then a new one.
RoutineOf<std::optional<DungeonResultData>> DungeonPage::ExecuteDungeonIterator() {
    const auto& runs = *Game().DungeonModel;
    if (const auto pending = runs.DungeonResultManager.Read()) {
        _backdrop->SetActive(true);
        co_await FadeOut(*this, AudioCategories::Bgm);
        PlayExclusive(*this, GetPlayList(SoundEffects::SystemVictory));
        co_return pending;
    }
    auto& run = SetStage();
    run.Play(SoundEffects::SystemFloorTransition);
    if (const auto suspended = runs.InterruptionManager.Read())
        co_await run.ContinueDungeonAsync(_model, *suspended, NavigationToken);
    else
        co_await run.StartDungeonAsync(_model, NavigationToken);
    co_return run.Result();
}

Routine DungeonPage::ExecuteReplayIterator(AdventureResult result) {
    const auto& runs = *Game().DungeonModel;
    if (const auto check = ValidateReplayDataFile(result, runs); check.Ok)
        co_await ExecuteReplayIterator(result,
                                       runs.DungeonReplayStorage.Read(result.ReplayDataFileNamePrefix()).value());
    else
        co_await ShowAsync(GetDialogGroup(), check.ErrorMessage);
}

Routine DungeonPage::ExecuteReplayIterator(AdventureResult result, DungeonReplayData replay) {
    const auto group = GetDialogGroup();
    auto& capture = *GetDataBagValue<ReplayController>(*this);
    const bool isCaptured = co_await StartCaptureAsync(capture);

    auto& run = SetStage();
    co_await run.ReplayDungeonAsync(_model, ReplayManager::Replaying(replay), NavigationToken);
    if (!run.Playback->HasEndedAs(result.ResultType))
        co_await ShowAsync(group, TermDefinition::Common::CannotReplayDueToApplicationOldErrorMessage());
    if (run.Dungeon().Master.IsTimeAttack())
        co_await ShowAsync(group, std::make_shared<AdventureResultLapRecordReplayDialogModel>(result));
    co_await ShowAsync(group, GetDialogModels(*this).CreateAdventureResultDetailReplay(result));
    if (isCaptured) co_await StopCaptureAsync(capture);
}

}  // namespace pelmora

#include "app/dungeonpage/dungeon_page.h"

#include "app/dungeonpage/page_dialogs.h"
#include "app/dungeonpage/run_result_dialog.h"
#include "app/shell/main_scene.h"
#include "dungeon/core/run/main_system.h"
#include "gamemodels/dungeon_model.h"
#include "navigation/dialog_group.h"
#include "tasks/task_helper.h"

namespace pelmora {

REGISTER_VIEW(DungeonPage, "Pages/DungeonPage");

DungeonPage::DungeonPage() = default;
DungeonPage::~DungeonPage() = default;

Task<HomeGroupModelParameter> DungeonPage::AwaitReturn(CancellationToken token) {
    co_await WaitUntil([this] { return _return.has_value(); }, token);
    token.ThrowIfCancellationRequested();
    co_return *_return;
}

void DungeonPage::Bind(DungeonGroupModel& group) {
    auto& scene = *MainScene::Current();
    const auto model = group.GetDungeon();
    model->HelpManager = &scene.HelpManager();
    model->DramaManager = &scene.DramaManager();
    model->Seed = scene.TakeSeed();
    StartCoroutine(ExecuteIterator(model), NavigationToken).FireAndForget();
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
    auto& scene = *MainScene::Current();
    _mainSystem.reset();
    if (_stage) _stage->Destroy();
    _stage = Engine().World().AddChild("Dungeon");
    _mainSystem = std::make_unique<MainSystem>(*scene.GameModel.Masters(), nullptr, *_stage);
    _mainSystem->Audio = &scene.AudioPlayer;
    _mainSystem->Screen = Object();
    _mainSystem->Dialogs = std::make_shared<PageDialogs>();
    _mainSystem->ShowMessageBox = [](std::string text, bool isQuestion) {
        return ShowAsync(GetDialogGroup(), std::move(text),
                         isQuestion ? CommonDialogMode::OkCancel : CommonDialogMode::Ok);
    };
    return *_mainSystem;
}

Routine DungeonPage::ExecuteIterator(std::shared_ptr<DungeonPageModel> model) {
    using enum DungeonGroupModel::ExecMode;
    using enum HomeGroupModelParameter::Navigation;
    const auto& group = *ViewModel();
    switch (group.Mode) {
        case Dungeon:
            co_return co_await ExecuteDungeonIterator(model);
        case DungeonReplay: {
            const auto replay =
                model->DungeonModel->DungeonReplayStorage.Read(group.AdventureResult->ReplayDataFileNamePrefix());
            co_await SetStage().ReplayDungeonAsync(model, ReplayManager::Replaying(replay.value()), NavigationToken);
            break;
        }
        case DungeonReplayFromJson:
            co_await SetStage().ReplayDungeonAsync(model, ReplayManager::Replaying(*group.DungeonReplayData),
                                                   NavigationToken);
            break;
        case Expedition:
            co_await SetStage().StartExpeditionAsync(model, group.ExpeditionResult, NavigationToken);
            break;
        case Opening:
            co_await SetStage().StartOpeningAsync(model, NavigationToken);
            break;
    }
    _return = {group.Mode == Opening ? Tutorial : Home};
}

// A pending result comes first, then a suspended run, and only then a new one.
Routine DungeonPage::ExecuteDungeonIterator(std::shared_ptr<DungeonPageModel> model) {
    const auto& files = *model->DungeonModel;
    auto result = files.DungeonResultManager.Read();
    if (result) {
        co_await FadeOut(*this, AudioCategories::Bgm);
        PlayExclusive(*this, GetPlayList(SoundEffects::SystemVictory));
    } else {
        auto& run = SetStage();
        run.Play(SoundEffects::SystemFloorTransition);
        if (const auto suspended = files.InterruptionManager.Read())
            co_await run.ContinueDungeonAsync(model, *suspended, NavigationToken);
        else
            co_await run.StartDungeonAsync(model, NavigationToken);
        result = run.Result();
    }
    if (result)
        co_await DungeonEndProcessingIterator(model, *result);
    else
        _return = {HomeGroupModelParameter::Navigation::Title};
}

Routine DungeonPage::DungeonEndProcessingIterator(std::shared_ptr<DungeonPageModel> model, DungeonResultData data) {
    const auto& masters = *MainScene::Current()->GameModel.Masters();
    auto& files = *model->DungeonModel;
    const auto broughtHome = GetDungeonResult(masters, data, Engine().Date());
    const auto& result = broughtHome.AdventureResult;
    if (model->SaveAdventureResult(broughtHome, data) && data.DungeonReplayData)
        files.DungeonReplayStorage.Save(result.ReplayDataFileNamePrefix(), *data.DungeonReplayData);
    files.DungeonResultManager.Delete();
    const auto dialog = std::make_shared<RunResultDialogModel>(result, data.DungeonReplayData.has_value());
    while (IsNormalResult(data.ResultType) && co_await ShowAsync<bool>(GetDialogGroup(), dialog))
        co_await SetStage().ReplayDungeonAsync(model, ReplayManager::Replaying(*data.DungeonReplayData),
                                               NavigationToken);
    _return = {HomeGroupModelParameter::Navigation::Home, result};
}

}  // namespace pelmora

#include "app/shell/startup_title_page.h"

#include "app/shell/language_selection_dialog.h"
#include "app/shell/loading.h"
#include "app/shell/main_scene.h"
#include "app/shell/movie_player.h"
#include "engine/device.h"
#include "gamemodels/dungeon_model.h"
#include "platform/app_info.h"
#include "storage/musics.h"
#include "tasks/combinators.h"
#include "tasks/task_helper.h"
#include "texts/terms/common.h"
#include "texts/terms/continuation.h"
#include "texts/terms/startup_title_page.h"

namespace pelmora {

using Common = TermDefinition::Common;
using TitleTexts = TermDefinition::StartupTitlePage;

REGISTER_VIEW(StartupTitlePage, "Pages/StartupTitlePage");

DungeonModel& StartupTitlePage::Runs() const {
    return *ViewModel()->GameModel.DungeonModel;
}

void StartupTitlePage::Bind(StartupGroupModel&) {
    Engine().Device().Wallpaper = nullptr;
    _version->SetText("Ver " + std::string(kVersion));
    OnClick(_startButton, [this] { GameStart().FireAndForget(); });
    for (const auto button : {GamePad::ButtonType::A, GamePad::ButtonType::Start})  // it shows neither's sign
        DataContextDisposables() += GetDataBagValue<GamePadController>(*this)->ButtonDown(
            button, *_startButton, [this] { _startButton->UIButton()->Press(); });
    OnClick(_deleteButton, [this] { DeleteDungeonInterruptionData().FireAndForget(); });
    OnClick(_optionButton, [this] { ShowTitleSettingDialogAsync(false).FireAndForget(); });
    OnClick(_cloudMenuButton, [this] { ShowTitleSettingDialogAsync(true).FireAndForget(); });
    ShowIf(_deleteButton, Runs().HasStoredRun());
    _movieButton->Sound = UsualClickSound();  // its B is no way back
    Play(*this, GetPlayList(Musics::BgmTitle));
    MoviePlayLoopAsync().FireAndForget();
}

// Only now, because the wallpaper lies on an atlas page that the start does not wait for.
void StartupTitlePage::OnDisableInternal() {
    Engine().Device().Wallpaper = Engine().Assets().Sprite("ui/wallpaper");
}

// ── the start decision

// Ignores further presses of Start while it runs.
Task<> StartupTitlePage::GameStart() {
    if (_isDeciding) co_return;
    const engine::Handle<StartupTitlePage> self = *this;
    _isDeciding = true;
    const auto decision = DecideAsync();
    co_await decision.NoThrow();
    if (!self) co_return;
    _isDeciding = false;
    try {
        if (const auto navigation = decision.Result()) _start.TrySetResult(*navigation);
    } catch (const std::system_error&) {  // no reason to offer to drop the run: it stays for the next Start
        ShowAsync(GetDialogGroup(), Common::IOErrorMessage()).FireAndForget();
    }
}

// No value: the title stays, because the player declined to continue or the progress can't be read.
Task<std::optional<NavigationType>> StartupTitlePage::DecideAsync() {
    const auto& runs = Runs();
    const auto group = GetDialogGroup();
    auto navigation = NavigationType::Forward;
    auto& localization = *GetDataBagValue<LocalizationManager>(*this);
    if (!localization.IsLanguageSelected && co_await SelectLanguageAsync(localization, NavigationToken))
        navigation = NavigationType::Refresh;
    if (!runs.Parent.IsLoaded() && !co_await localization.LoadSyncResultAsync()) co_return std::nullopt;

    const auto& result = runs.DungeonResultManager;
    const auto& suspended = runs.InterruptionManager;
    if (result.Exists()) {
        if (result.Validate() == ValidateResultType::Success) {  // then the run is over, whatever else is stored
            suspended.Delete();
            co_return NavigationType::Dungeon;
        }
        result.SetAside();
    }
    if (suspended.Exists()) {
        switch (runs.ValidateSuspendedRun()) {
            case ValidateResultType::Success:
                if (!co_await ShowAsync(group, TitleTexts::ConfirmContinueMessage(), CommonDialogMode::OkCancel))
                    co_return std::nullopt;
                co_return NavigationType::Dungeon;
            case ValidateResultType::VersionDifference:
                runs.RescueSuspendedRun();
                co_await ShowAsync(group, TitleTexts::VersionOfDungeonInterruptionDataIsDifferent());
                break;
            case ValidateResultType::Error:
                co_await ShowAsync(group, runs.RescueSuspendedRun() ? TermDefinition::Continuation::ValidationError()
                                                                    : TitleTexts::SaveDataWasDiscarded());
                break;
        }
    }
    // Also after a run that can't go on: a new player has never seen the home.
    if (!runs.IsTutorialCleared())
        navigation = runs.IsOpeningRead() ? NavigationType::Tutorial : NavigationType::Opening;
    co_return navigation;
}

Task<> StartupTitlePage::DeleteDungeonInterruptionData() {
    const engine::Handle<StartupTitlePage> self = *this;
    const auto group = GetDialogGroup();
    if (!co_await ShowAsync(group, Common::ExceptionDialogManager_ConfirmDeleteDungeonInterruptionData(),
                            CommonDialogMode::DangerCancel,
                            {Common::Cancel(), Common::DeleteDungeonInterruptionDataAndLogout()}))
        co_return;
    Runs().DeleteStoredRun();
    if (self) _deleteButton->SetIsVisible(false);
    co_await ShowAsync(group, TitleTexts::DeletedSaveDataMessage());
}

// ── menus

Task<> StartupTitlePage::ShowTitleSettingDialogAsync(bool isCloudMenu) {
    const engine::Handle<StartupTitlePage> self = *this;
    const auto model = GetDialogModels(*this).CreateTitleSetting(
        *GetDataBagValue<ICloudStorage>(*this), *GetDataBagValue<LoadingIndicator>(*this), isCloudMenu);
    if (co_await ShowAsync<bool>(GetDialogGroup(), model) && self) _start.TrySetResult(NavigationType::Refresh);
}

// ── the movie

// The movie plays every 35 seconds and on its button, unless a dialog is open.
Task<> StartupTitlePage::MoviePlayLoopAsync() {
    const engine::Handle<StartupTitlePage> self = *this;
    const auto token = CancelOnDestroy();
    while (true) {
        const TaskSource<> asked;
        const auto click = _movieButton->Click().Subscribe([asked](CommonView&) { asked.TrySetResult(); });
        CancellationTokenSource cycle(token);
        const auto first = co_await WhenAny<void>({Delay(TimeSpan::FromSeconds(35), cycle.Token()), asked.Task()});
        cycle.Cancel();
        if (first.IsCanceled()) co_return;  // the page is left, or the game
        if (Engine().FindFirst<DialogBase>()) continue;
        Stop(*this, AudioCategories::Bgm);
        co_await PlayMovieAsync("movie16", token);
        if (!self) co_return;
        Play(*this, GetPlayList(Musics::BgmTitle));
    }
}

}  // namespace pelmora

#include "app/shell/main_scene.h"

#include <iostream>

#include "app/shell/local_games_service.h"
#include "app/shell/localization_image.h"
#include "engine/device.h"
#include "engine/events.h"
#include "engine/templates.h"
#include "gamemodels/backup_model.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/option_model.h"
#include "platform/app_info.h"
#include "savedata/time_service.h"
#include "tasks/combinators.h"
#include "texts/terms/main_scene.h"
#include "ui/element_kinds.h"

namespace pelmora {

namespace {
MainScene* current = nullptr;
}  // namespace

MainScene& MainScene::Create(engine::Engine& engine, std::string_view systemLanguage, AddGroups addGroups,
                             std::shared_ptr<IStorage> storage) {
    if (!storage) storage = std::make_shared<LocalFolderStorage>(engine.Options().dataFolder);
    auto& templates = engine.Templates();
    AddElementKinds(templates);
    auto& object = templates.Create("Main", engine.Canvas(), [&](engine::SceneObject& main) {
        auto& scene = main.AddComponent<MainScene>(engine, systemLanguage, addGroups, storage);
        main.AddComponent<GamePadController>(engine.Input(), *scene.GameModel.OptionModel);
        main.AddComponent<LoadingIndicator>();
    });
    return *object.GetComponent<MainScene>();
}

MainScene::MainScene(engine::Engine& engine, std::string_view systemLanguage, AddGroups addGroups,
                     std::shared_ptr<IStorage> storage)
    : GameModel(storage, storage->OpenFolder("Cache"), PELMORA_SAVE_KEY),
      LocalizationManager(GameModel, systemLanguage),
      _addGroups(addGroups),
      _cloudStorage(storage->OpenFolder(BackupModel::kCloudFolder)),
      _reviewManager(engine.Device(), std::string(kStorePage)) {
    MakeCurrent();
    // What views may write: text="@Common.Cancel", and pictures that each language has for itself.
    engine.Templates().FindText = [this](std::string_view key) -> std::optional<std::string> {
        const auto* masters = GameModel.Masters();
        const auto* term = masters ? masters->GetTermDefinition(key) : nullptr;
        return term ? std::optional(term->DisplayTerm) : std::nullopt;
    };
    engine.Templates().Add("localized", [](engine::Element& e) {
        auto& image = e.Object.AddComponent<LocalizationImage>();
        image.Ja = e.Sprite("ja"), image.En = e.Sprite("en"), image.Zht = e.Sprite("zht");
    });
}
MainScene::~MainScene() {
    if (current != this) return;
    current = nullptr;
    TermDefinition::Source = nullptr;
}

MainScene* MainScene::Current() {
    return current;
}
void MainScene::MakeCurrent() {
    current = this;
    TermDefinition::Source = &LocalizationManager;
}

// ── start

void MainScene::AwakeInternal() {
    const auto group = DialogManager.Create(UpperPanel(), UpperPanel(), {}, 10);
    LocalizationManager.DialogGroup = group;
    _exceptionHandler.emplace(GroupNavigator, group, UpperPanel());
    _exceptionHandler->HasStoredRun = [runs = GameModel.DungeonModel] {
        try {
            return runs->HasStoredRun();
        } catch (const std::exception&) {  // the error dialog must open even when the disk fails
            return false;
        }
    };
    _exceptionHandler->DeleteStoredRun = [runs = GameModel.DungeonModel] { runs->DeleteStoredRun(); };
    _dramas.emplace([this] { return GameModel.Masters(); }, AudioPlayer, UpperPanel());
    _helpManager.emplace(
        &*_dramas, DialogManager.Create(UpperPanel(), LowerPanel(), {}, 1), [this] { return GameModel.Masters(); },
        *GameModel.ReadDramaModel, *GameModel.ReadTipsModel);
    // Keys are read through the game pad's bindings; the selected button must not get them a second time.
    Engine().Events().SendsNavigationEvents = false;
    Disposables() += Engine().Device().Paused().Subscribe([this](bool isPaused) {
        try {
            if (isPaused) GameModel.SaveSyncResult();
        } catch (const std::exception&) {
            Errors().Handle(std::current_exception());
        }
    });
}

Task<> MainScene::StartAsync(CancellationToken token) {
    AddServices();  // a damaged progress is told of before there is any page
    try {
        co_await LocalizationManager.LoadMastersAsync(GameModel.OptionModel->LanguageCode, token);
        co_await MainSceneBase::StartAsync(token);
    } catch (const std::exception&) {
        StartFailure = std::current_exception();
    }
}

void MainScene::AddServices() {
    auto& pad = *GetComponent<GamePadController>();
    auto& loading = *GetComponent<LoadingIndicator>();
    auto& scope = Disposables();
    scope += SetDataBagValue<IPageNavigationTokenGetter>(*this, this);
    scope += SetDataBagValue(*this, &AudioPlayer);
    scope += SetDataBagValue(*this, &AssetManager);
    scope += SetDataBagValue(*this, &DramaManager());
    scope += SetDataBagValue(*this, &LocalizationManager);
    scope += SetDataBagValue(*this, &DialogModelFactory);
    scope += SetDataBagValue(*this, &loading);
    scope += SetDataBagValue(*this, &HelpManager());
    scope += SetDataBagValue(*this, &pad);
    scope += SetDataBagValue<IGamePadButtons>(*this, &pad);
    scope += SetDataBagValue<IAnalytics>(*this, &_analytics);
    scope += SetDataBagValue<ICloudStorage>(*this, &_cloudStorage);
    const auto social = DialogManager.Create(UpperPanel(), LowerPanel(), {}, 1);
    _socialController.emplace(GameModel, social, std::make_unique<LocalGamesService>(GameModel, social));
    scope += SetDataBagValue(*this, &_reviewManager);
    scope += SetDataBagValue(*this, &*_socialController);
    scope += SetDataBagValue(*this, &_replayController.emplace(*_socialController));

    const auto& options = *GameModel.OptionModel;
    const auto follow = [&](const Property<float>& volume, const AudioCategory& category) {
        scope += volume.Subscribe([this, &category](float value) { AudioPlayer.Engine.SetVolume(category, value); });
    };
    follow(options.BgmVolume, AudioCategories::Bgm);
    follow(options.SeVolume, AudioCategories::SoundEffect);
    follow(options.VoiceVolume, AudioCategories::Voice);
}

void MainScene::InitializeNavigator(PageGroupNavigator& navigator) {
    auto& scope = Disposables();
    _addGroups(*this, navigator);
    // Scripts and tests have a calendar of their own.
    if (const std::string servers = PELMORA_TIME_SERVERS; Engine().Options().hasWindow && !servers.empty())
        GameModel.TimeService->Source = [servers] { return TimeService::AskServers(servers); };
    GameModel.TimeService->GetNtpTime();  // asked ahead, so that there is an answer when the player comes home
    OnSuccess(_socialController->SignIn(false), [this](bool) {
        _socialController->ReportDungeonResult(GameModel.DungeonModel->BestAdventureResult());
    }).FireAndForget();
    GetComponent<LoadingIndicator>()->Follow(navigator);
    scope += navigator.Error.Subscribe([this](NavigationErrorArg& error) {
        Errors().Handle(error.Exception);
        error.FailbackMethod = NavigationFailbackMethod::Back;
    });
}

// ── the back key

// The back key closes the top dialog; without any dialog a phone's game goes to the background. It never changes the
// page or ends a drama.
void MainScene::Step() {
    if (!Engine().Input().WentUp(engine::Control::Escape)) return;
    if (GetComponent<LoadingIndicator>()->IsLoading() || _dramas->IsPlaying())
        return _toast->Show(TermDefinition::MainScene::BackKeyDisabled());
    const bool hasDialog = Engine().FindFirst<DialogBase>() != nullptr;
    _externallyClosed.OnNext();
    if (hasDialog || !Engine().Device().HasBackKey) return;
    std::clog << "ApplicationQuit!!\n";
    Engine().Device().RequestBackground();
}

// ── what belongs to the page that is shown

CancellationToken MainScene::GetPageNavigationToken() const {
    const auto* page = GroupNavigator.CurrentPage();
    return page ? page->NavigationToken : CancellationToken();
}

DialogGroupRef MainScene::GetCurrentPageDialogGroup() {
    const auto* page = GroupNavigator.CurrentPage();
    if (!page) return nullptr;
    if (!_pageDialogs || _pageDialogs->PageToken != page->NavigationToken)
        _pageDialogs = DialogManager.Create(UpperPanel(), LowerPanel(), page->NavigationToken, 1);
    return _pageDialogs;
}

DialogGroupRef GetDialogGroup() {
    auto* scene = MainScene::Current();
    return scene ? scene->GetCurrentPageDialogGroup() : nullptr;
}

}  // namespace pelmora

// The root of the running game. It owns the models and services, which views find in its data bag and everybody else
// through Current; it leads the player from page to page and sees to the back key.
#pragma once
#include "app/shell/current_dialog_group.h"
#include "app/shell/dialog_model_factory.h"
#include "app/shell/exception_handler.h"
#include "app/shell/loading.h"
#include "app/shell/localization_manager.h"
#include "app/shell/page_groups.h"
#include "app/shell/replay_controller.h"
#include "app/shell/social_controller.h"
#include "app/shell/toast.h"
#include "drama/drama_manager.h"
#include "drama/help_manager.h"
#include "gamemodels/game_model.h"
#include "navigation/dialog_manager.h"
#include "navigation/main_scene_base.h"
#include "platform/analytics.h"
#include "platform/cloud_storage.h"
#include "platform/device_services.h"
#include "ui/game_pad_controller.h"

namespace pelmora {

class MainScene final : public MainSceneBase, public IPageNavigationTokenGetter {
    Subject<> _externallyClosed;  // the back key; declared before its subscribers

public:
    // Adds the groups of pages that there are; the game begins with the first one.
    using AddGroups = void (*)(MainScene&, PageGroupNavigator&);

    // The device's language is taken when the player has not chosen one. No storage: the engine's data folder.
    static MainScene& Create(engine::Engine& engine, std::string_view systemLanguage = "en",
                             AddGroups addGroups = AddPageGroups, std::shared_ptr<IStorage> storage = nullptr);
    MainScene(engine::Engine& engine, std::string_view systemLanguage, AddGroups addGroups,
              std::shared_ptr<IStorage> storage);
    ~MainScene();

    static MainScene* Current();  // the last one made; null before there is any
    void MakeCurrent();           // for tests that hold two

    std::optional<uint32_t> Seed;  // of the next run; none: the time decides
    // Each run gets another seed, and the first seed decides their sequence.
    std::optional<uint32_t> TakeSeed() { return Seed ? std::exchange(Seed, *Seed * 1664525 + 1013904223) : Seed; }

    std::exception_ptr StartFailure;  // why there will never be a page

    pelmora::GameModel GameModel;
    pelmora::LocalizationManager LocalizationManager;
    pelmora::DialogModelFactory DialogModelFactory{GameModel};
    pelmora::AssetManager AssetManager;
    pelmora::AudioPlayer AudioPlayer{AssetManager.Sounds()};
    pelmora::DialogManager DialogManager{_externallyClosed};

    engine::SceneObject& LowerPanel() const { return *_lowerPanel; }  // dialogs of the page
    engine::SceneObject& UpperPanel() const { return *_upperPanel; }  // above every page
    engine::SceneObject& OverlayCanvas() const { return *_overlay; }  // above everything
    ExceptionHandler& Errors() { return *_exceptionHandler; }
    pelmora::DramaManager& DramaManager() { return *_dramas; }
    DialogGroupRef GetCurrentPageDialogGroup();  // null when no page is shown
    CancellationToken GetPageNavigationToken() const override;
    pelmora::HelpManager& HelpManager() { return *_helpManager; }

protected:
    void AwakeInternal() override;
    Task<> StartAsync(CancellationToken token) override;
    void InitializeNavigator(PageGroupNavigator& navigator) override;
    void Step() override;

private:
    void AddServices();
    AddGroups _addGroups;
    Part<> _lowerPanel{this, "lower"}, _upperPanel{this, "upper"}, _overlay{this, "overlay"};
    Part<Toast> _toast{this, "toast"};
    std::optional<ExceptionHandler> _exceptionHandler;
    LocalAnalytics _analytics;
    DefaultCloudStorage _cloudStorage;
    ReviewManager _reviewManager;
    std::optional<SocialController> _socialController;
    std::optional<ReplayController> _replayController;
    std::optional<DramaLauncher> _dramas;
    std::optional<pelmora::HelpManager> _helpManager;
    DialogGroupRef _pageDialogs;
};

}  // namespace pelmora

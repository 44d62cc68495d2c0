// The root of the running game. It owns the models and services, which views find in its data bag and everybody else
// through Current; it leads the player from page to page and sees to the back key.
#pragma once
#include "app/shell/exception_handler.h"
#include "app/shell/loading.h"
#include "gamemodels/game_model.h"
#include "navigation/dialog_manager.h"
#include "navigation/main_scene_base.h"
#include "platform/game_pad_controller.h"
#include "texts/localization_manager.h"

namespace pelmora {

class MainScene final : public MainSceneBase, public IPageNavigationTokenGetter {
public:
    // The groups of pages that the game consists of; the first one is where it begins. See page_groups.cpp.
    using AddGroups = std::function<void(MainScene&, PageGroupNavigator&)>;

    // The language is the device's: "ja", "en" or "zh-TW". Nothing is shown before the first tick.
    static MainScene& Create(engine::Engine& engine, std::string_view systemLanguage, AddGroups addGroups = {});
    MainScene(engine::Engine& engine, std::string_view systemLanguage, AddGroups addGroups);
    ~MainScene();

    static MainScene* Current();  // the last one made; null before there is any
    void MakeCurrent();           // for tests that hold two

    pelmora::GameModel GameModel;
    pelmora::LocalizationManager LocalizationManager;
    pelmora::AssetManager AssetManager;
    pelmora::AudioPlayer AudioPlayer{AssetManager.Sounds()};

    const Subject<>& ExternallyClosed() const { return _externallyClosed; }  // the back key, when it may do something
    pelmora::DialogManager DialogManager{_externallyClosed};
    engine::SceneObject& LowerPanel() const { return *_lowerPanel; }  // for what belongs to the page
    engine::SceneObject& UpperPanel() const { return *_upperPanel; }  // above every page
    pelmora::LoadingIndicator& LoadingIndicator() { return *_loadingIndicator; }

    DialogGroupRef GetCurrentPageDialogGroup();  // null when no page is shown
    CancellationToken GetPageNavigationToken() const override;

protected:
    void AwakeInternal() override;
    Task<> StartAsync(CancellationToken token) override;
    void InitializeNavigator(PageGroupNavigator& navigator) override;
    void Step() override;

private:
    void ApplicationQuit();
    AddGroups _addGroups;
    Subject<> _externallyClosed;
    Part<> _lowerPanel{this, "lower"}, _upperPanel{this, "upper"};
    std::optional<pelmora::LoadingIndicator> _loadingIndicator;
    std::optional<ExceptionHandler> _exceptionHandler;
    DialogGroupRef _pageDialogs;
};

}  // namespace pelmora

#include "app/shell/program.h"

#include <filesystem>

#include "app/shell/main_scene.h"
#include "engine/device.h"

namespace pelmora {

namespace {

engine::EngineOptions EngineOptionsFor(const ProgramOptions& options) {
    // Programs lie in build/PRESET/bin of the checkout whose content they show.
    const auto build = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
    engine::EngineOptions result;
    result.start = options.start;
    result.dataFolder = options.dataFolder;
    result.assetFolder = build / "assets";
    result.viewFolder = build.parent_path().parent_path() / "content/views";
    result.hasWindow = options.hasWindow;
    return result;
}

}  // namespace

Program::Program(const ProgramOptions& options)
    : _engine(EngineOptionsFor(options)),
      _scene(MainScene::Create(_engine, options.language.empty() ? _engine.Device().SystemLanguage() : options.language,
                               options.addPageGroups)) {
    _scene.DebugSceneName = options.pageGroup;
    _scene.DebugPageState = options.pageState;
}

bool Program::Tick() {
    _engine.Tick();
    return !_engine.Device().IsQuitting();
}

void Program::SetLanguage(std::string_view code) {
    auto& localization = _scene.LocalizationManager;
    localization.SaveLanguageCodeSetting(LocalizationManager::DetectOSLanguageSetting(code));
    localization.LoadMastersAsync(localization.LanguageCode()).FireAndForget();
    auto& navigator = _scene.GroupNavigator;
    if (auto* page = navigator.CurrentPage()) page->Object().Destroy();
    if (const auto group = navigator.CurrentGroupKey(); !group.empty()) navigator.NavigateAsync(group).FireAndForget();
}

std::string Program::State() const {
    const auto* page = _scene.GroupNavigator.CurrentPage();
    std::string dialogs;
    for (const auto* dialog : _scene.DialogManager.Dialogs())
        dialogs += (dialogs.empty() ? "\"" : ",\"") + dialog->Name + "\"";
    return "{\"page\":\"" + (page ? ShortName(typeid(*page)) : "") + "\",\"dialogs\":[" + dialogs + "]}";
}

}  // namespace pelmora

#include "app/shell/program.h"

#include <filesystem>

#include "app/dungeonpage/dungeon_page.h"
#include "app/shell/main_scene.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/run_ends.h"
#include "engine/device.h"
#include "gamemodels/character_model.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/item_model.h"
#include "masterdata/dungeon.h"

namespace pelmora {

namespace {

engine::EngineOptions EngineOptionsFor(const ProgramOptions& options) {
    // The same tree in a build folder and installed, wherever it is moved: bin/ beside share/pelmora/.
    const auto assets = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "share/pelmora";
    engine::EngineOptions result;
    result.start = options.start;
    result.calendar = options.calendar;
    result.dataFolder = options.dataFolder;
    result.assetFolder = assets;
    result.viewFolder = assets / "views";
    result.hasWindow = options.hasWindow;
    return result;
}

}  // namespace

Program::Program(const ProgramOptions& options)
    : _engine(EngineOptionsFor(options)),
      _scene(MainScene::Create(_engine, options.language.empty() ? _engine.Device().SystemLanguage() : options.language,
                               options.addPageGroups, options.storage)) {
    if (!options.language.empty()) _scene.LocalizationManager.IsLanguageSelected = true;
    SetIsWatched(options.isWatched);
    if (options.seed) _scene.Seed = options.seed;
    _scene.DebugSceneName = options.pageGroup;
    _scene.DebugPageState = options.pageState;
}

bool Program::Tick() {
    _engine.Tick();
    if (_scene.StartFailure) std::rethrow_exception(_scene.StartFailure);
    return !_engine.Device().IsQuitting();
}

void Program::Leave() {
    SetIsWatched(false);
    const auto* page = FindDungeonPage();
    if (!page || !page->Run() || !_scene.GameModel.IsLoaded()) return;
    page->Run()->Ends->StoreAfterTurn([this] {
        _scene.DramaManager().SkipPlaying();
        if (auto* dialog = _scene.DialogManager.CurrentDialog()) dialog->Close();
    });
}

void Program::SetIsWatched(bool isWatched) {
    _scene.HelpManager().IsOn = _scene.DramaManager().IsOn = isWatched;
}

void Program::SetLanguage(std::string_view code) {
    auto& localization = _scene.LocalizationManager;
    localization.SaveLanguageCodeSetting(LocalizationManager::DetectOSLanguageSetting(code));
    localization.LoadMastersAsync(localization.LanguageCode()).FireAndForget();
    auto& navigator = _scene.GroupNavigator;
    if (auto* page = navigator.CurrentPage()) page->Object().Destroy();
    if (const auto group = navigator.CurrentGroupKey(); !group.empty()) navigator.NavigateAsync(group).FireAndForget();
}

void Program::Enter(int32_t dungeonId, std::optional<int32_t> characterId, int32_t floorNumber) {
    auto& game = _scene.GameModel;
    const auto* dungeon = game.Masters()->GetDungeon(dungeonId);
    const int32_t character = characterId.value_or(game.CharacterModel->LatestSelectedCharacterId());
    if (!dungeon || !game.Masters()->GetCharacter(character) || floorNumber < 1 || floorNumber > dungeon->FloorCount)
        throw std::invalid_argument("there is no such dungeon, character or floor");
    int32_t level = DungeonModel::PlayerInitialLevel(*dungeon);
    if (const auto& checkpoint = dungeon->Checkpoint; checkpoint && floorNumber >= checkpoint->FloorNumber)
        level = checkpoint->StartPlayerLevel;
    const DungeonGroupModelParameter run(dungeonId, character, floorNumber, level);
    _scene.GroupNavigator.NavigateAsync("Dungeon", std::make_shared<DungeonGroupModel>(game, run)).FireAndForget();
}

const DungeonPage* Program::FindDungeonPage() const {
    return dynamic_cast<const DungeonPage*>(_scene.GroupNavigator.CurrentPage());
}
MainSystem* Program::Run() const {
    const auto* page = FindDungeonPage();
    auto* run = page ? page->Run() : nullptr;
    return run && run->HasFloor() ? run : nullptr;
}

std::string Program::State() const {
    const auto* page = _scene.GroupNavigator.CurrentPage();
    std::string dialogs;
    for (const auto* dialog : _scene.DialogManager.Dialogs())
        dialogs += (dialogs.empty() ? "\"" : ",\"") + dialog->Name + "\"";
    std::string state = "{\"page\":\"" + (page ? ShortName(typeid(*page)) : "") + "\",\"dialogs\":[" + dialogs + "]";
    const auto add = [&](std::string_view name, int32_t value) { state += Format(",\"{0}\":{1}", name, value); };
    const auto& items = *_scene.GameModel.ItemModel;
    add("gold", items.Gold().Item());
    add("medals", items.Medal().Item());
    add("baggage", int32_t(items.BaggageItems().Count()));
    add("storehouse", int32_t(items.StorehouseItems().Count()));
    if (const auto* run = Run()) {
        const auto& player = run->Player();
        const std::pair<const char*, int32_t> numbers[] = {
            {"floor", run->Dungeon().FloorNumber},
            {"turn", run->Dungeon().DungeonTurnCount},
            {"row", player.Loc().Row},
            {"col", player.Loc().Col},
            {"hp", player.Hp()},
            {"level", player.Level},
            {"state", int32_t(run->State())},
        };
        for (const auto& [name, value] : numbers) add(name, value);
    }
    return state + "}";
}

}  // namespace pelmora

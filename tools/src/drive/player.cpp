#include "player.h"

#include <cstdlib>
#include <filesystem>

#include "app/shell/main_scene.h"
#include "engine/device.h"
#include "engine/scroll.h"
#include "gamemodels/dungeon_model.h"
#include "progress.h"

namespace pelmora::drive {

using engine::Control;
using engine::TouchPhase;
using engine::Vec2;

namespace {
// Every script begins at this time, later by the seed: a date is as good a source of chance as any.
constexpr DateTime kStart{638'397'216'000'000'000};  // 1 January 2024, 16:00
constexpr int kSettleTicks = 60;                     // in which one page or dialog goes and the next one comes
}  // namespace

std::string ShotFolder() {
    const char* folder = std::getenv("PELMORA_SHOTS");
    return folder ? folder : "";
}

Player::Player(ProgramOptions options, std::string dataFolder, std::string shotFolder)
    : _lock(dataFolder), _options(std::move(options)), _shots(std::move(shotFolder)) {
    _options.dataFolder = std::move(dataFolder);
    _options.language = "en";
    _options.start = kStart;
    _options.isWatched = false;
    _options.calendar = [this] { return Scheduler::Current().Now() + _calendarAhead; };
}

Program& Player::Game() {
    if (_ended) throw Failure("the game has ended itself");
    if (!_game) _game = std::make_unique<Program>(_options);
    return *_game;
}

void Player::SetLanguage(const std::string& code) {
    if (code == "ask" && !_game) return _options.language.clear();
    if (code != "ja" && code != "en" && code != "zht")
        throw Failure("there is no language " + code + ": ja, en or zht, or ask before the game has begun");
    _options.language = code;
    if (!_game) return;
    _game->SetLanguage(code);
    Wait(1);
}

void Player::SetSeed(uint32_t seed) {
    if (_game) throw Failure("the game has begun; its seed must be set before");
    _options.seed = seed;
    _options.start = kStart.AddSeconds(seed % 86400);
}

void Player::SetIsWatched(bool isWatched) {
    _options.isWatched = isWatched;
    if (_game) _game->SetIsWatched(isWatched);
}

// Waits for the first page, but not for the run's first floor.
GameModel& Player::Progress() {
    for (int i = 0; !Game().Scene().GroupNavigator.CurrentPage(); i++) {
        if (i == 600) throw Failure("no page has come; " + OnScreen());
        Wait(1);
    }
    return Game().Scene().GameModel;
}

void Player::Arrive() {
    auto& game = Progress();
    if (!game.DungeonModel->IsTutorialCleared()) {
        game.DungeonModel->SetOpeningRead();
        ClearDungeon(game, game.DungeonModel->FindTutorialDungeonMasterId().value());
    }
    auto& navigator = Game().Scene().GroupNavigator;
    if (auto* page = navigator.CurrentPage()) page->Object().Destroy();  // it may be waiting for a dialog
    navigator.NavigateAsync("Home").FireAndForget();
    Wait(kSettleTicks);
}

void Player::GoHome() {
    Arrive();
    const auto& dialogs = Game().Scene().DialogManager;
    for (int closed = 0; !dialogs.Dialogs().empty(); closed++) {
        if (closed == 100) throw Failure("the dialogs at home have no end; " + OnScreen());
        dialogs.Dialogs().front()->Close();
        Wait(kSettleTicks);
    }
}

void Player::Enter(int32_t dungeonId, std::optional<int32_t> characterId, int32_t floorNumber) {
    if (Progress().DungeonModel->HasStoredRun() || Game().Scene().GroupNavigator.CurrentGroupKey() == "Dungeon")
        throw Failure("another run has not ended yet");
    Game().Enter(dungeonId, characterId, floorNumber);
    Wait(1);
}

void Player::Wait(int ticks) {
    for (int i = 0; i < ticks && !_ended; i++) _ended = !Game().Tick();
}

void Player::MoveCalendar(int hours) {
    _calendarAhead = _calendarAhead + TimeSpan::FromSeconds(hours * 3600.);
}

std::string Player::OnScreen() {
    std::string all;
    for (const auto& text : engine::SeenTexts(Game().Engine()))
        all += (all.empty() ? "\"" : ", \"") + text.Words + "\"";
    return all.empty() ? "no text is on screen" : "on screen: " + all;
}

// The whole text first, then one that contains it.
const engine::SeenText* Player::Find(const std::string& text) {
    _seen = engine::SeenTexts(Game().Engine());
    for (const auto& seen : _seen)
        if (seen.Words == text) return &seen;
    for (const auto& seen : _seen)
        if (seen.Words.find(text) != text.npos) return &seen;
    return nullptr;
}

void Player::WaitFor(const std::string& text, int ticks) {
    for (int i = 0; !Find(text); i++) {
        if (i == ticks)
            throw Failure("\"" + text + "\" has not come in " + std::to_string(ticks) + " ticks; " + OnScreen());
        Wait(1);
    }
}

void Player::See(const std::string& text, bool wanted) {
    if ((Find(text) != nullptr) != wanted)
        throw Failure((wanted ? "there is no \"" : "there is \"") + text + "\"; " + OnScreen());
}

void Player::Expect(const std::string& name, int value) {
    const std::string state = State(), field = "\"" + name + "\":" + std::to_string(value);
    if (state.find(field + ",") == state.npos && state.find(field + "}") == state.npos)
        throw Failure(name + " is not " + std::to_string(value) + ": " + state);
}

void Player::Touch(Vec2 from, Vec2 to, int ticks) {
    auto& input = Game().Engine().Input();
    input.SetTouch(1, TouchPhase::Began, from);
    Wait(1);
    for (int i = 1; i <= ticks; i++) {
        input.SetTouch(1, TouchPhase::Moved, from + (to - from) * (float(i) / float(ticks)));
        Wait(1);
    }
    input.SetTouch(1, TouchPhase::Ended, to);
    Wait(1);
}

void Player::MoveMouse(Vec2 to) {
    Game().Engine().Input().SetMouse(to);
    Wait(1);
}

std::optional<Vec2> Player::FindPlace(const std::string& textOrName) {
    if (const auto* text = Find(textOrName)) return text->Area.Center();
    const auto* object = engine::TouchableObject(Game().Engine(), textOrName);
    return object ? std::optional(object->Rect()->WorldRect().Center()) : std::nullopt;
}

void Player::Tap(const std::string& textOrName) {
    auto at = FindPlace(textOrName);
    const auto* dialog = Game().Scene().DialogManager.CurrentDialog();
    const engine::Handle<engine::ScrollRect> list =
        dialog ? dialog->Object().GetComponentInChildren<engine::ScrollRect>() : nullptr;
    // It may be further down in the dialog's list.
    for (float before = 2; !at && list && list->VerticalNormalizedPosition() < before; at = FindPlace(textOrName)) {
        before = list->VerticalNormalizedPosition();
        const auto view = list->ViewRect()->WorldRect();
        Touch(view.Center(), view.Center() + Vec2{0, view.h / 3}, 10);
        Wait(kSettleTicks);
    }
    if (!at) throw Failure("there is nothing called \"" + textOrName + "\" to tap; " + OnScreen());
    Touch(*at, *at, 2);
}

void Player::Hold(Control control, int ticks) {
    auto& input = Game().Engine().Input();
    if (control >= engine::kFirstPadControl && input.PadCount() == 0) input.SetPads({"Pad"});
    input.Set(control, 1);
    if (ticks == 0) return Wait(1);
    Wait(ticks);
    input.Set(control, 0);
    Wait(1);
}

void Player::Type(const std::string& text) {
    Game().Engine().Input().Type(text);
    Wait(1);
}

void Player::Shot(const std::string& name) {
    if (_shots.empty()) return;
    if (!_screen)
        _screen =
            std::make_unique<engine::Screen>(Game().Engine(), engine::ScreenOptions{.hidden = true, .software = true});
    std::filesystem::create_directories(_shots);
    _screen->Save(_shots + "/" + name + ".png");
}

std::string Player::State() {
    return Game().State();
}

std::string Player::Floor(int32_t dungeonId, int32_t number, int32_t floorSeed, const std::string& generator) {
    if (!_floors) _floors = std::make_unique<Floors>(Game().Engine().Assets());
    return _floors->Build(dungeonId, number, floorSeed, ReadGenerator(generator));
}
std::string Player::Map() {
    if (const auto* run = Game().Run()) return Floors::Describe(*run);
    throw Failure("no floor is being played");
}

void Player::Restart() {
    if (_game && !_ended) {
        _game->Engine().Device().Quit();
        _game->Leave();
    }
    Begin();
}

void Player::Kill() {
    // Nothing that they would do at their end may happen.
    static auto& killed = *new std::vector<std::unique_ptr<Program>>;
    _screen.reset();
    if (_game) _options.start = _game->Engine().Now();
    killed.push_back(std::move(_game));
    Begin();
}

// The same data and a clock that went on.
void Player::Begin() {
    if (_game) _options.start = _game->Engine().Now();
    _screen.reset();
    _game.reset();
    _ended = false;
    Wait(1);
}

}  // namespace pelmora::drive

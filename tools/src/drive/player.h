// Plays the game as a person would: looks at the screen, touches it, presses keys.
#pragma once
#include <memory>
#include <stdexcept>
#include <string>

#include "app/shell/program.h"
#include "engine/input.h"
#include "engine/screen.h"
#include "engine/sight.h"
#include "floors.h"
#include "storage/folder_lock.h"

namespace pelmora {
class GameModel;
}

namespace pelmora::drive {

// What the game did not do; the message says what was on screen instead.
struct Failure : std::runtime_error {
    using runtime_error::runtime_error;
};

// Where tests save the pictures that none of them looks at: PELMORA_SHOTS. Empty, and they save none, without it.
std::string ShotFolder();

class Player {
public:
    Player(ProgramOptions options, std::string dataFolder, std::string shotFolder = ShotFolder());

    Program& Game();        // starts when it is first needed
    GameModel& Progress();  // waits for the first page; by then it is loaded

    void SetLanguage(const std::string& code);
    void SetSeed(uint32_t seed);
    void SetIsWatched(bool isWatched);
    void Enter(int32_t dungeonId, std::optional<int32_t> characterId, int32_t floorNumber);
    // From any page, with the tutorial cleared. Arrive ends when the hub shows; GoHome also closes every dialog of the
    // arrival sequence, which takes its gifts.
    void Arrive();
    void GoHome();
    void Wait(int ticks);
    void MoveCalendar(int hours);  // as if the game had slept: no tick passes
    void WaitFor(const std::string& text, int ticks);
    void Touch(engine::Vec2 from, engine::Vec2 to, int ticks);
    void MoveMouse(engine::Vec2 to);
    void Tap(const std::string& textOrName);
    void Hold(engine::Control control, int ticks);  // 0 ticks: for good
    void Type(const std::string& text);
    void See(const std::string& text, bool seen);
    void Expect(const std::string& name, int value);  // one of the numbers of State
    void Shot(const std::string& name);               // unless the folder is empty
    std::string State();
    // Outside any run.
    std::string Floor(int32_t dungeonId, int32_t number, int32_t floorSeed, const std::string& generator);
    std::string Map();  // of the floor that is being played
    void Restart();
    void Kill();

    const engine::SeenText* Find(const std::string& text);

private:
    std::optional<engine::Vec2> FindPlace(const std::string& textOrName);
    void Begin();
    std::string OnScreen();

    const FolderLock _lock;
    ProgramOptions _options;
    TimeSpan _calendarAhead;  // of the clock of the ticks
    std::string _shots;
    std::unique_ptr<Program> _game;
    bool _ended = false;
    std::unique_ptr<engine::Screen> _screen;
    std::unique_ptr<Floors> _floors;
    std::vector<engine::SeenText> _seen;
};

}  // namespace pelmora::drive

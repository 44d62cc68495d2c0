// The whole game but for its window and its clock: what play shows to people and drive plays from a script.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "app/shell/page_groups.h"
#include "engine/engine.h"

namespace pelmora {

class DungeonPage;
class IStorage;
class MainSystem;

struct ProgramOptions {
    std::string dataFolder;  // saves and settings
    DateTime start;          // what the clock shows at the first tick
    uint32_t seed = 0;       // of everything that is left to chance
    std::string language;    // of the first start: "ja", "en" or "zht"; empty: the device's, and the title asks
    bool hasWindow = false;
    bool isWatched = true;               // false: help and dramas, which wait for a reader, are left out
    std::string pageGroup;               // where the game begins; empty: on the title
    std::optional<int> pageState;        // of that group
    std::function<DateTime()> calendar;  // see EngineOptions
    std::shared_ptr<IStorage> storage;   // takes the place of the data folder
    void (*addPageGroups)(MainScene&, PageGroupNavigator&) = AddPageGroups;
};

class Program {
public:
    explicit Program(const ProgramOptions& options);
    engine::Engine& Engine() { return _engine; }
    MainScene& Scene() { return _scene; }

    bool Tick();  // false: the game has ended; throws when it cannot start
    // After the last tick: what the player has done stays done. A turn that is being played is played to its end,
    // unseen, and the run is stored.
    void Leave();
    void SetLanguage(std::string_view code);  // the page is opened anew
    void SetIsWatched(bool isWatched);
    // Starts that run as the hub would, locks aside. Without a character it is the one last selected.
    void Enter(int32_t dungeonId, std::optional<int32_t> characterId = {}, int32_t floorNumber = 1);
    std::string State() const;  // where the player is, as one line of JSON
    MainSystem* Run() const;    // the dungeon that is being played; null when there is none

    float TimeScale = 1;  // below 1, ticks come more slowly in the window

private:
    const DungeonPage* FindDungeonPage() const;
    engine::Engine _engine;
    MainScene& _scene;
};

}  // namespace pelmora

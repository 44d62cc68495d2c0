// The sensible player's way through the game, on the real rules and home models, without a screen or save files.
#pragma once
#include <filesystem>
#include <random>

#include "dungeon/core/damage_cause.h"
#include "engine/engine.h"
#include "gamemodels/game_model.h"
#include "savedata/result.h"
#include "sensible_player.h"

namespace pelmora::balance {

// How one run ended. Plain data, since it travels between processes.
struct RunReport {
    int32_t DungeonId = 0;
    int32_t Try = 0;  // 1 is the career's first run in that dungeon
    DungeonResultType Result{};
    int32_t Floor = 0, Turns = 0, Seconds = 0;
    int32_t Level = 0, Offense = 0, Defense = 0;  // at the end
    DamageCause Cause;                            // of a fall
    bool HasMetBoss = false;                      // on the run's last floor
    int32_t HealsAtBoss = 0;                      // healing items used there
    bool IsClear() const { return Result == DungeonResultType::GameClear; }
};

class Career {
public:
    static constexpr int32_t kTries = 10;  // in one dungeon, before the player gives up
    Career(std::shared_ptr<const MasterRepository> masters, uint32_t seed, const Person& person = {});
    ~Career();

    // The dungeons in their order, but for the tutorial and the puzzles: those of the story until they are cleared, the
    // others once. After it has given up on one, it enters only those that take no baggage.
    std::vector<RunReport> Play(std::optional<int32_t> lastDungeonId = {});
    // Shops and packs, plays one run and takes its result home.
    RunReport PlayRun(const DungeonMaster& dungeon);

private:
    engine::Engine _engine;
    std::filesystem::path _folder;  // for the rankings
    GameModel _game;
    std::mt19937 _seeds;
    const Person _person;
};

// Sells what is of no use, buys what the gold allows, fills the baggage and wears the best gear (home.cpp).
void PrepareBaggage(GameModel& game, const Person& person);

}  // namespace pelmora::balance

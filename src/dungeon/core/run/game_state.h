#pragma once
#include <cstdint>
#include <utility>
#include <vector>

namespace pelmora {

enum class GameState : int32_t {
    WaitInput = 0,
    ReplayWaiting = 1,
    ReplayItemSelecting = 2,
    Act = 3,
    TurnStart = 4,
    TurnEnding = 5,
    TurnEnded = 6,
    PostTurnEnd = 7,
    TurnEnding_WaitForRunningAct = 8,
    ConfirmStairsDialog = 9,
    DevilDied_WaitForRunningAct = 10,
    BossDied_WaitForRunningAct = 11,
    DevilDied = 12,
    BossDied = 13,
    NextFloorTransition = 14,
    FloorEntered = 15,
    ContinueFromInterruptionData = 16,
    DisplayItemWindow = 17,
    DisplayFootItemCommandWindow = 18,
    DisplayFootTrapCommandWindow = 19,
    DisplayDialog = 20,
    DisplayMinimap = 21,
    ChangeInDirection = 22,
    HelpStartPlay = 23,
    HelpPlaying = 24,
    TurnStartEvent = 25,
    None = 26
};

// What waits for the next turn to begin: the witch, on the floor where a devil fell.
enum class TurnStartEvent : int32_t { None = 0, ZazezEventInDevilFloor = 1, ZazezEventInDevilDragonFloor = 2 };
enum class TurnEndedEvent : int32_t { SaveInterruptionData = 0, SaveBossDeathReplayData = 1 };
enum class ActPriority : int32_t { Normal = 0, Highest = 1 };

struct FloorChange {
    bool IsPlaySe = false;             // the sound of the stairs
    bool IsEnteredEnemyHouse = false;  // on the floor that is left: its music is playing
    bool IsJustArrivedFromHome = false;
};

struct HelpRequest {
    int32_t HelpId;
    GameState NextGameState;  // the help plays on entering this state, and the run continues in it
};

// Help that was reserved during the turn. What has not played when the turn ends is dropped.
class HelpQueue {
public:
    void Put(int32_t helpId, GameState next) { _requests.push_back({helpId, next}); }
    bool Transfer(GameState target) {  // whether something is due now
        if (_requests.empty()) return false;
        std::vector<HelpRequest> others;
        for (const auto& request : _requests) (request.NextGameState == target ? _due : others).push_back(request);
        _requests = std::move(others);
        return ExistsPlayHelp();
    }
    bool ExistsPlayHelp() const { return !_due.empty(); }
    std::vector<HelpRequest> TakeHelps() { return std::exchange(_due, {}); }
    void Clear() { _requests.clear(), _due.clear(); }

private:
    std::vector<HelpRequest> _requests, _due;
};

}  // namespace pelmora

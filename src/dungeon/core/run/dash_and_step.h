#pragma once
#include <memory>
#include <optional>

#include "dungeon/actors/ai_dash_navigator.h"
#include "dungeon/core/adjacent_enemy_checker.h"
#include "dungeon/fwd.h"

namespace pelmora {

class AudioSequencer;

// Input that lasts for more than a turn: the dash by key, which goes on while the key is held; the automatic dash,
// which goes on by itself; and stepping on the spot. It only chooses commands for MainSystem::Execute and draws
// nothing, so a replay does not need it.
class DashAndStep {
public:
    explicit DashAndStep(MainSystem& sys) : _sys(sys), _aiDashNavigator(sys) {}

    bool TryContinue();  // false when nothing goes on, and the keys are to be read
    void OnMoveKey(Dir dir);
    void OnPlayerMovesTo(Loc next);  // what lies there may end the dash

    void StartStepping();
    void StopPlayerStepping();  // until its button is released

    Dir UpdateAdjacentEnemies();  // where to look now
    void ForgetAdjacentEnemies() { _adjacentEnemyChecker.ClearPrev(); }

private:
    void Move(Dir dir, bool isAIDash = false, bool isStopDashAfterMove = false);
    void Step();
    bool IsStopDash(bool isAIDash) const;
    Dir GetAutoDashDirForPassage(Dir dir) const;
    std::optional<Dir> GetAIDashDirForPassage(Dir dir) const;
    void StartAIDash(Dir dir);
    bool TryAIDashNavigate();

    MainSystem& _sys;
    AdjacentEnemyChecker _adjacentEnemyChecker;
    AIDashNavigator _aiDashNavigator;
    bool _isStopDash = false, _isAIDashNavigating = false;
    int32_t _prevTurnPlayerHp = 0;
    bool _isPlayerStepping = false, _isStopPlayerStepping = false, _wasFed = true;
    std::shared_ptr<AudioSequencer> _playerSteppingSound;
};

}  // namespace pelmora

#pragma once
#include <memory>
#include <vector>

#include "dungeon/actors/acts/act.h"

namespace pelmora {

enum class ActPriority : int32_t;

enum class ActUpdateResultType : int32_t {
    Running = 0,
    JustFinishedAct = 1,
    JustFinishedPlayerMoveActAndPlayDramaRequested = 2,
    Finished = 3,
    MoveNextFloorRequested = 4,
    EscapeDungeonWithAllItemsRequested = 5,
    EscapeDungeonWithOnlyEquipmentsRequested = 6,
    EscapeDungeonWithOnlyWeaponAndShieldRequested = 7,
    ExpeditionItemGot = 8,
    OpeningFinished = 9,
    PlayerDied = 10
};

using ActList = std::vector<std::unique_ptr<Act>>;

// The acts of a turn, in the order in which they are played: what cannot wait; all walks at once; a trap; all who stay;
// the others one by one. When nothing is left it asks the enemies what they do next.
class ActUpdater {
public:
    bool IsUpdatePlayerVisibility = false;    // enemies are about to walk
    bool ShouldSaveInterruptionData = false;  // the turn's end has to save the run

    void Add(std::unique_ptr<Act> act, ActPriority priority);
    void AddRange(ActList& acts);  // takes them
    bool IsEmpty() const {
        return _highPriorityActs.empty() && _moveActs.empty() && _trapActs.empty() && _acts.empty();
    }
    bool IsStopPlayerStepping() const;  // an enemy's act interrupts stepping
    void Clear();
    ActUpdateResultType Update(Strategy& strategy, EnemyList& enemies, MainSystem& sys);
    bool WaitForRunningAct(MainSystem& sys);  // steps one that still runs

private:
    void ClearActs();
    bool AddSystemActs(EnemyList& enemies, MainSystem& sys);  // once a turn; whether there are any
    ActList _moveActs, _trapActs, _enemyStayActs, _acts, _highPriorityActs;
    ActList _done;  // freed with the next step: an act may be what clears the queue
    bool _areSystemActsAdded = false;
};

}  // namespace pelmora

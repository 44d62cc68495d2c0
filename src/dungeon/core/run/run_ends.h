#pragma once
#include <optional>

#include "dungeon/fwd.h"
#include "savedata/result.h"
#include "tasks/events.h"
#include "tasks/routine.h"

namespace pelmora {

enum class SkillEscapeDungeonType : int32_t;

// Death and what may follow it, and every other end of a run. It ends with ResultAdventure, which completes its task.
class RunEnds {
public:
    explicit RunEnds(MainSystem& sys) : _sys(sys) {}
    void Begin();  // of a run, which also ends when its page is left
    Task<> RunTask() const { return _executeTcs.Task(); }
    const std::optional<DungeonResultData>& Result() const { return _result; }

    void StartPlayerDeath();
    Routine DieAction(bool isEnemyHouseVisited);
    Routine ReviveInternal();

    Routine CompleteDungeonIterator();
    Routine EscapeDungeonIterator(SkillEscapeDungeonType type);
    void GiveUpDungeon();
    void QuitDungeon(bool isSaveInterruptionData);
    // Stores a run that waits for its player, who goes on later from there. False: a turn is being played, and storing
    // has to wait for its end.
    bool TryStore();
    Routine ShowDungeonRewardIterator(int32_t floorNumber);
    void ResultAdventure();
    void Fail(std::exception_ptr error);

private:
    Routine PlayerDieIterator(bool isPlayDieAnimation);
    Routine PlayerDieAndReviveInTutorial();
    Routine PlayerDieAndReviveByPotion(ItemRef potion);
    Routine PlayerDieAndRetryInPuzzle();
    Routine PlayerDieAndContinueConfirmation();
    void GameEnd(DungeonResultType type);

    MainSystem& _sys;
    std::optional<DungeonResultData> _result;
    TaskSource<> _executeTcs;
};

}  // namespace pelmora

#pragma once
#include <functional>
#include <optional>

#include "dungeon/fwd.h"
#include "savedata/result.h"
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
    // When the program goes to the background or ends, nothing may be taken back by that: the turn is played to its
    // end, unseen, and the run is stored. Scenes and help go on waiting for their reader; if there will be none,
    // `dismiss` ends those that are shown.
    void StoreAfterTurn(const std::function<void()>& dismiss = {});
    Routine ShowDungeonRewardIterator(int32_t floorNumber);
    void ResultAdventure();
    void Fail(std::exception_ptr error);

private:
    bool TryStore();  // false: a turn is being played, and storing has to wait for its end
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

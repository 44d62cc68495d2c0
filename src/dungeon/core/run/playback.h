#pragma once
#include "dungeon/fwd.h"
#include "tasks/routine.h"

namespace pelmora {

enum class DungeonResultType : int32_t;
struct PlayerActRecord;

// A replay gives its recorded commands to MainSystem::Execute, as the player does.
class Playback {
public:
    explicit Playback(MainSystem& sys) : _sys(sys) {}
    void ExecuteReplay();                    // the next command
    Task<> ShowItemsInReplay(ItemRef used);  // for a moment; may be none
    Routine PlayerDieAndContinueConfirmationInReplay();
    Routine TerminateReplay();
    // Asked after the replay. False: with changed tables or rules the same commands have led elsewhere.
    bool HasEndedAs(DungeonResultType recorded) const;

private:
    Routine ExecuteReplay(PlayerActRecord record, ItemRef used);
    ItemRef FindReplayedItem(const PlayerActRecord& record) const;

    MainSystem& _sys;
};

}  // namespace pelmora

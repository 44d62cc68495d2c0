#include "dungeon/actors/acts/act.h"

#include "dungeon/actors/player.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/room_changes.h"
#include "masterdata/status_type.h"
#include "savedata/player_act_type.h"

namespace pelmora {

Routine Act::StartRun(MainSystem& sys) {
    co_await Run(sys);
    co_await RunAdditional(sys);
    if (IsPlayerStandingOnWater(sys)) co_await Warp(sys.Player(), sys);
}
bool Act::Update(MainSystem& sys) {
    if (!_run) _run = StartRun(sys);
    return _run.Step();
}

void Act::UpdateAct(MainSystem& sys) {
    if (IsFinished) return;
    IsStarted = true;
    if (!Update(sys)) return;
    OnFinished(sys);
    Actor.ConsumeActCount(ConsumptionActCount);
    IsFinished = true;
    if (Actor.IsPlayer() && sys.ReplayManager.IsRecording()) {
        auto record = ToPlayerActRecord();
        record.ItemSorted = sys.ReplayManager.ItemSorted;
        if (record.Type != PlayerActType::Discard) sys.ReplayManager.AddPlayerActRecord(record);
    }
    sys.HelpQueue.Transfer(GameState::Act);
}

void Act::Terminate() {
    // Others keep their act and may be planned again in this turn.
    if (!Actor.IsPlayer() && Actor.IsStatusAny(StatusType::Confusion, StatusType::Blindness))
        Actor.ConsumeActCount(ConsumptionActCount);
    IsFinished = true;
}

}  // namespace pelmora

#pragma once
#include "dungeon/fwd.h"
#include "savedata/replay_manager.h"
#include "tasks/routine.h"

namespace pelmora {

struct DungeonPageModel;
struct ExpeditionResult;
struct PackedInterruptionData;

// How a run begins: a new one, one that was suspended, a replay or a scene. A resumed run must go on exactly as the
// straight one would, so any state that lasts from turn to turn has to be stored (run_records) and restored here.
class RunEntries {
public:
    explicit RunEntries(MainSystem& sys) : _sys(sys) {}
    Task<> StartDungeonAsync(std::shared_ptr<DungeonPageModel> model, CancellationToken token);
    Task<> ContinueDungeonAsync(std::shared_ptr<DungeonPageModel> model, const PackedInterruptionData& record,
                                CancellationToken token);
    Task<> ReplayDungeonAsync(std::shared_ptr<DungeonPageModel> model, ReplayManager replay, CancellationToken token);
    Task<> StartExpeditionAsync(std::shared_ptr<DungeonPageModel> model, ExpeditionResult result,
                                CancellationToken token);
    Task<> StartOpeningAsync(std::shared_ptr<DungeonPageModel> model, CancellationToken token);
    Routine OnContinueFromInterruptionData();  // when the restored floor is seen

private:
    Task<> Begin(std::shared_ptr<DungeonPageModel> model, ReplayManager replay, Routine start, CancellationToken token);
    Routine InitializeDungeonIterator();
    Routine PresentIterator(Routine scene);
    Routine InitializePlayerIterator(std::vector<ItemRef> items, bool isFromInterruption);
    void SwitchAutoDash();
    void SubscribeHelps();
    Routine RestoreFloor(DungeonInterruptionData data);
    void RestoreFloorObjects(const DungeonInterruptionData& data);

    MainSystem& _sys;
};

}  // namespace pelmora

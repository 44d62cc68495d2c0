#pragma once
#include "dungeon/core/run_records.h"
#include "gamemodels/child_model_base.h"
#include "savedata/ranking_storage.h"

namespace pelmora {

// What the game keeps of runs: the suspended one, the one that is over but not yet taken in at home, the best of the
// past and how they went.
class DungeonModel final : public ChildModelBase {
public:
    explicit DungeonModel(GameModel& parent);

    const pelmora::InterruptionManager InterruptionManager;
    const pelmora::DungeonResultManager DungeonResultManager;
    const pelmora::DungeonReplayStorage DungeonReplayStorage;
    pelmora::RankingStorage RankingStorage;

    // Of the dungeons where it counts. Whether it did.
    bool AddAdventureResult(const AdventureResult& result);
    // Of the best run, in seconds by floor.
    std::vector<int32_t> GetBestLapRecordsSeconds(int32_t dungeonMasterId);

    bool HasStoredRun() const { return InterruptionManager.Exists() || DungeonResultManager.Exists(); }
    void DeleteStoredRun() const {
        InterruptionManager.Delete();
        DungeonResultManager.Delete();
    }
    // Whether the baggage of the suspended run is at home again. Not before there is a home.
    bool RescueItemsFromDungeonInterruptionData() const { return false; }
    // Ends a run that cannot go on. Until its baggage is safe, the record stays for whoever can read it.
    void RescueSuspendedRun() const {
        RescueItemsFromDungeonInterruptionData() ? InterruptionManager.Delete() : InterruptionManager.SetAside();
    }
};

}  // namespace pelmora

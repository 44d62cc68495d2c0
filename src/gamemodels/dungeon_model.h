#pragma once
#include <map>

#include "gamemodels/child_model_base.h"
#include "gamemodels/run_records.h"
#include "masterdata/dungeon.h"
#include "savedata/inventory.h"
#include "savedata/progress.h"
#include "savedata/ranking_storage.h"

namespace pelmora {

// What runs leave behind. In files of their own: the suspended run, the pending result, the rankings and their replays.
// In the progress: the record of each dungeon, and what it unlocks.
class DungeonModel final : public ChildModelBase {
public:
    explicit DungeonModel(GameModel& parent);

    const pelmora::InterruptionManager InterruptionManager;
    const pelmora::DungeonResultManager DungeonResultManager;
    const pelmora::DungeonReplayStorage DungeonReplayStorage;
    pelmora::RankingStorage RankingStorage;

    // A baggage stays at home, untouched, during a run in a dungeon that allows no items. The hub has it cleared
    // first, but the title leads into the tutorial without that. False when there is no baggage.
    bool IsBaggageLeftAtHome(int32_t dungeonMasterId) const;
    static int32_t PlayerInitialLevel(const DungeonMaster& dungeon);  // on the first floor

    // ── the end of a run
    static bool HasRanking(const DungeonMaster& dungeon);  // only its runs can be kept
    // Returns whether the result is ranked.
    bool AddAdventureResult(const AdventureResult& result);
    std::vector<AdventureResult> BestAdventureResult();  // one a dungeon
    // When the best run left each floor, in seconds since its start.
    std::vector<int32_t> GetBestLapRecordsSeconds(int32_t dungeonMasterId);
    void ClearScoreRankings();

    // ── a run that cannot go on
    bool HasStoredRun() const { return InterruptionManager.Exists() || DungeonResultManager.Exists(); }
    void DeleteStoredRun() const {
        InterruptionManager.Delete();
        DungeonResultManager.Delete();
    }
    // VersionDifference also when the tables have lost the run's dungeon, character or floor.
    ValidateResultType ValidateSuspendedRun() const;
    bool RescueItemsFromDungeonInterruptionData() const;  // whether its baggage is at home again
    bool RescueSuspendedRun() const;                      // the same, and the run is over

    // ── the list of dungeons
    std::vector<const DungeonMaster*> GetDungeonItems() const;  // those to be shown, in their order
    const Subject<const InventoryItemChangedArg<ActionRecordDungeon>&>& UnlockedChanged() const;
    bool IsUnlocked(int32_t dungeonId) const;
    bool IsNew(int32_t masterId) const;  // unlocked, and not played since
    void UnlockDungeon(int32_t dungeonId);
    // The clear marks that it can earn.
    std::map<DungeonClearType, bool> GetDungeonClearStatus(int32_t dungeonMasterId) const;
    ActionRecordDungeon GetRecord(int32_t dungeonMasterId) const;  // a new one for a dungeon never played
    int32_t GetCompletedFloorNumber(int32_t dungeonMasterId) const;
    int32_t GetAchievedCount(int32_t dungeonMasterId) const;
    int32_t GetTotalPlayCount(int32_t dungeonMasterId) const;
    std::optional<SealType> GetSealed(const DungeonMaster& dungeonMaster) const;  // nothing where it isn't counted
    const Checkpoint* TryStartFromCheckpoint(int32_t dungeonMasterId) const;      // null as long as it is out of reach

    // ── rewards
    const GiftMaster* GetDungeonReward(int32_t characterMasterId, int32_t dungeonMasterId, int32_t floorNumber) const;
    void OpenDungeonReward(int32_t giftMasterId);
    bool IsAchievedTimeAttack() const;
    void OpenTimeAttackReward(int32_t giftMasterId);

    // ── the first steps
    std::optional<int32_t> FindTutorialDungeonMasterId() const;
    bool IsTutorialCleared() const;
    bool IsOpeningRead() const;
    void SetOpeningRead();

private:
    SyncDifferenceItem GetUpdateLineup(int32_t dungeonMasterId) const;
};

}  // namespace pelmora

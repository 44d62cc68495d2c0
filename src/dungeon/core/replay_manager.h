#pragma once
#include <optional>
#include <vector>

#include "dungeon/core/player_act_record.h"
#include "savedata/replay.h"
#include "savedata/result.h"

namespace pelmora {

enum class SnapshotType : int32_t { FloorMoved = 0, FloorEventOccured = 1 };

// Records the player's acts since a snapshot, or holds those that are played back.
class ReplayManager {
public:
    bool IsRecording() const { return !_isReplaying; }
    bool IsReplaying() const { return _isReplaying; }
    bool ItemSorted = false;

    void AddPlayerActRecord(const PlayerActRecord& record) { _records.push_back(record); }
    std::optional<PlayerActType> GetLastPlayerActType() const;
    std::optional<PlayerActRecord> Next();  // while replaying
    DungeonInterruptionData CreateDungeonInterruptionData() const { return {}; }  // where the replay begins
    bool IsRequireSnapshot() const { return false; }
    void Snapshot(DungeonInterruptionData, SnapshotType, std::optional<int32_t> /*replayTurnsOnFloorMoved*/) {}
    void KeepReplayDataAsBossDeath() {}
    std::optional<DungeonReplayData> CreateReplayData(DungeonResultType) const { return {}; }
    void OnTurnEnded() { ItemSorted = false; }
    void OnItemSorted() { ItemSorted = true; }

    const std::vector<PlayerActRecord>& Records() const { return _records; }
    void StartReplay(std::vector<PlayerActRecord> records);  // without those that the turn start issues by itself

private:
    bool _isReplaying = false;
    std::size_t _next = 0;
    std::vector<PlayerActRecord> _records;
};

}  // namespace pelmora

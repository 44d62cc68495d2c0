// The replay of a run's latest turns: a snapshot of the run, and the player's acts since then. Restoring the snapshot
// and giving the same commands plays the same turns, since the snapshot holds the generator's state.
#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "savedata/player_act_record.h"
#include "savedata/replay.h"
#include "savedata/result.h"

namespace pelmora {

enum class SnapshotType : int32_t { FloorMoved = 0, FloorEventOccured = 1 };

// Of new snapshots, replays and results. Replays and results of another version are not read.
constexpr int32_t kRecordVersion = 18;

using SnapshotRef = std::shared_ptr<const DungeonInterruptionData>;

struct ReplayBuffer {
    SnapshotRef Snapshot;
    std::vector<PlayerActRecord> Records;

    static std::optional<ReplayBuffer> From(const std::optional<DungeonReplayData>& data);
    DungeonReplayData ToDungeonReplayData() const;
    static int32_t GetPlayerActTypeLength(PlayerActType type);  // how many words it takes in a file
    static DungeonReplayHistoryData SerializeActData(const std::vector<PlayerActRecord>& records);
    static std::vector<PlayerActRecord> ToPlayerActRecords(const DungeonReplayHistoryData& history);
};

// The last n to 2n acts on a floor. Each act goes into two buffers; when the older one is full, the younger takes its
// place and a new one begins.
class ReplayBufferManager {
public:
    static constexpr int32_t MinReplayTurns = 5;
    ReplayBufferManager() = default;
    explicit ReplayBufferManager(const std::optional<DungeonReplayInterruptionData>& data);

    void AddPlayerActRecord(const PlayerActRecord& record);
    bool IsRequireSnapshot() const;
    void Snapshot(DungeonInterruptionData data, SnapshotType type, std::optional<int32_t> replayTurnsOnFloorMoved = {});
    void KeepReplayDataAsBossDeath() { _bossDeathReplayBuffer = _primary; }
    PlayerActType GetLastPlayerActType() const;
    std::optional<DungeonReplayData> CreateReplayData(DungeonResultType type) const;
    DungeonReplayInterruptionData CreateDungeonReplayInterruptionData() const;

protected:
    int32_t _replayTurns = MinReplayTurns;  // n
    std::optional<ReplayBuffer> _primary, _secondary, _bossDeathReplayBuffer;
};

// The acts to play back, without those that a turn's start issues by itself.
class ReplayRecords {
public:
    explicit ReplayRecords(std::vector<PlayerActRecord> records);
    bool HasNext() const { return RemainingCount() > 0; }
    std::size_t RemainingCount() const { return _records.size() - _index; }
    const PlayerActRecord& Peek() const { return _records.at(_index); }
    const PlayerActRecord& Next() { return _records.at(_index++); }

private:
    std::size_t _index = 0;
    std::vector<PlayerActRecord> _records;
};

// A run's recorder or player.
class ReplayManager : public ReplayBufferManager {
public:
    using ReplayBufferManager::ReplayBufferManager;  // a recorder: of a new run, or of one that was left
    static ReplayManager Replaying(const DungeonReplayData& data);

    bool IsRecording() const { return !_records; }
    bool IsReplaying() const { return _records.has_value(); }
    pelmora::ReplayRecords& ReplayRecords() { return *_records; }                 // while replaying
    const DungeonInterruptionData& Start() const { return *_primary->Snapshot; }  // where the replay begins

    bool IsRequireSnapshot() const { return IsRecording() && ReplayBufferManager::IsRequireSnapshot(); }

    bool ItemSorted = false;  // the bag, in this turn
    void OnTurnEnded() { ItemSorted = false; }
    void OnItemSorted() { ItemSorted = true; }

private:
    std::optional<pelmora::ReplayRecords> _records;
};

}  // namespace pelmora

#include "savedata/replay_manager.h"

#include <algorithm>

#include "base/enum_members.h"
#include "base/format_exception.h"
#include "savedata/player_act_type.h"

namespace pelmora {

// ── a replay as it is stored: an act's type and direction in one word, then its arguments

int32_t ReplayBuffer::GetPlayerActTypeLength(PlayerActType type) {
    constexpr int8_t kLengths[] = {1, 1, 1, 1, 1, 2, 2, 2, 1, 1, 1, 3, 1, 3, 1, 3, 2, 2, 2, 3, 3, 1, 2, 1, 3, 2, 1};
    static_assert(std::size(kLengths) == CountMembers<PlayerActType>());
    const auto index = std::size_t(type);
    return index < std::size(kLengths) ? kLengths[index] : 3;
}

DungeonReplayHistoryData ReplayBuffer::SerializeActData(const std::vector<PlayerActRecord>& records) {
    DungeonReplayHistoryData history{.Version = kRecordVersion};
    for (const auto& record : records) {
        const int32_t length = GetPlayerActTypeLength(record.Type);
        history.ActHistoryData.push_back(int32_t(record.Type) | int32_t(record.Dir) << 8);
        if (length > 1) history.ActHistoryData.push_back(record.Arg1);
        if (length > 2) history.ActHistoryData.push_back(record.Arg2);
        history.ItemSortedData.push_back(record.ItemSorted);
    }
    if (std::ranges::none_of(records, &PlayerActRecord::ItemSorted)) history.ItemSortedData.clear();
    return history;
}
std::vector<PlayerActRecord> ReplayBuffer::ToPlayerActRecords(const DungeonReplayHistoryData& history) {
    const auto& words = history.ActHistoryData;
    const auto& sorted = history.ItemSortedData;
    std::vector<PlayerActRecord> records;
    for (std::size_t at = 0; at < words.size();) {
        PlayerActRecord record{PlayerActType(words[at] & 0xFF), Dir(words[at] >> 8 & 0xFF)};
        const auto length = std::size_t(GetPlayerActTypeLength(record.Type));
        if (record.Dir > Dir::NW) throw FormatException("no act of a player");
        // What is missing of the last act's arguments counts as 0.
        if (length > 1 && at + 1 < words.size()) record.Arg1 = words[at + 1];
        if (length > 2 && at + 2 < words.size()) record.Arg2 = words[at + 2];
        if (!sorted.empty() && records.size() >= sorted.size()) throw FormatException("more acts than flags");
        record.ItemSorted = !sorted.empty() && sorted[records.size()];
        records.push_back(record);
        at += length;
    }
    return records;
}

std::optional<ReplayBuffer> ReplayBuffer::From(const std::optional<DungeonReplayData>& data) {
    if (!data) return {};
    if (!data->InterruptionData || !data->HistoryData) throw FormatException("half a replay");
    return ReplayBuffer{std::make_shared<const DungeonInterruptionData>(*data->InterruptionData),
                        ToPlayerActRecords(*data->HistoryData)};
}
DungeonReplayData ReplayBuffer::ToDungeonReplayData() const {
    return {*Snapshot, SerializeActData(Records)};
}

// ── recording

ReplayBufferManager::ReplayBufferManager(const std::optional<DungeonReplayInterruptionData>& data) {
    if (!data) return;
    _replayTurns = std::max(data->ReplayTurns, MinReplayTurns);
    _primary = ReplayBuffer::From(data->Primary);
    _secondary = ReplayBuffer::From(data->Secondary);
    _bossDeathReplayBuffer = ReplayBuffer::From(data->BossDeath);
}

// Before a run's first snapshot there is nothing that an act could belong to.
void ReplayBufferManager::AddPlayerActRecord(const PlayerActRecord& record) {
    for (auto* buffer : {&_primary, &_secondary})
        if (*buffer) (*buffer)->Records.push_back(record);
}
bool ReplayBufferManager::IsRequireSnapshot() const {
    const auto& youngest = _secondary ? _secondary : _primary;
    return !_primary || youngest->Records.size() >= std::size_t(_replayTurns);  // a continue adds two acts in a turn
}
void ReplayBufferManager::Snapshot(DungeonInterruptionData data, SnapshotType type,
                                   std::optional<int32_t> replayTurnsOnFloorMoved) {
    ReplayBuffer fresh{std::make_shared<const DungeonInterruptionData>(std::move(data))};
    if (type == SnapshotType::FloorMoved) {
        if (replayTurnsOnFloorMoved) _replayTurns = std::max(*replayTurnsOnFloorMoved, MinReplayTurns);
        _secondary.reset();
    } else if (_primary) {
        if (_secondary) _primary = std::move(_secondary);
        _secondary = std::move(fresh);
        return;
    }
    _primary = std::move(fresh);
}
PlayerActType ReplayBufferManager::GetLastPlayerActType() const {
    return _primary && !_primary->Records.empty() ? _primary->Records.back().Type : PlayerActType::None;
}

std::optional<DungeonReplayData> ReplayBufferManager::CreateReplayData(DungeonResultType type) const {
    const bool isBossDeath = type == DungeonResultType::GameClear && _bossDeathReplayBuffer;
    const auto& buffer = isBossDeath ? _bossDeathReplayBuffer : _primary;
    return buffer ? std::optional(buffer->ToDungeonReplayData()) : std::nullopt;
}
DungeonReplayInterruptionData ReplayBufferManager::CreateDungeonReplayInterruptionData() const {
    const auto toData = [](const std::optional<ReplayBuffer>& buffer) {
        return buffer ? std::optional(buffer->ToDungeonReplayData()) : std::nullopt;
    };
    return {_replayTurns, toData(_primary), toData(_secondary), toData(_bossDeathReplayBuffer)};
}

// ── playing back

ReplayRecords::ReplayRecords(std::vector<PlayerActRecord> records) : _records(std::move(records)) {
    std::erase_if(_records, [](const PlayerActRecord& record) {
        return record.Type == PlayerActType::Stay || record.Type == PlayerActType::Sleep;
    });
}

ReplayManager ReplayManager::Replaying(const DungeonReplayData& data) {
    ReplayManager manager(DungeonReplayInterruptionData{.Primary = data});
    manager._records.emplace(manager._primary->Records);
    return manager;
}

}  // namespace pelmora

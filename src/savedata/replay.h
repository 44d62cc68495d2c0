#pragma once
#include "base/record.h"
#include "savedata/interruption.h"

namespace pelmora {

// The player's commands since a snapshot, packed.
struct DungeonReplayHistoryData {
    int32_t Version = 0;
    std::vector<int32_t> ActHistoryData;
    std::vector<bool> ItemSortedData;
    FIELDS(Version, ActHistoryData, ItemSortedData)
};

struct DungeonReplayData {
    std::optional<DungeonInterruptionData> InterruptionData;
    std::optional<DungeonReplayHistoryData> HistoryData;
    FIELDS(InterruptionData, HistoryData)
};

// The recorder's windows: it always holds the last turns of a run.
struct DungeonReplayInterruptionData {
    int32_t ReplayTurns = 0;
    std::optional<DungeonReplayData> Primary;
    std::optional<DungeonReplayData> Secondary;
    std::optional<DungeonReplayData> BossDeath;
    FIELDS(ReplayTurns, Primary, Secondary, BossDeath)
};

// The file of a suspended run.
struct PackedInterruptionData {
    std::optional<pelmora::DungeonInterruptionData> DungeonInterruptionData;
    std::optional<pelmora::DungeonReplayInterruptionData> DungeonReplayInterruptionData;
    FIELDS(DungeonInterruptionData, DungeonReplayInterruptionData)
};

}  // namespace pelmora

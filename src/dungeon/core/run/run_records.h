// How a run is suspended: all that RunEntries needs to go on.
#pragma once
#include <cstdint>
#include <optional>

#include "dungeon/fwd.h"

namespace pelmora {

struct DungeonInterruptionData;

DungeonInterruptionData ToInterruptionData(const MainSystem& sys);
void SaveInterruptionData(const DungeonInterruptionData& data, MainSystem& sys);
void SaveSnapshot(MainSystem& sys, std::optional<int32_t> replayTurnsOnFloorMoved = {});  // where a replay can begin

}  // namespace pelmora

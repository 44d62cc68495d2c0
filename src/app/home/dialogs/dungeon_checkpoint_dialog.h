// Asks where a run begins. Answers a std::optional<bool>: true at the checkpoint, false on the first floor.
#pragma once
#include "masterdata/dungeon.h"
#include "masterdata/master_repository.h"
#include "tasks/bindable.h"

namespace pelmora {

struct DungeonCheckpointDialogModel : BindableBase {
    DungeonCheckpointDialogModel(const MasterRepository& masters, int32_t dungeonId, pelmora::Checkpoint checkpoint)
        : Title(masters.GetDungeon(dungeonId)->DungeonName), Checkpoint(checkpoint) {}
    const std::string Title;
    const pelmora::Checkpoint Checkpoint;
};

}  // namespace pelmora

// The floors of a puzzle dungeon, which are played one at a time with an empty baggage. Answers a
// DungeonSelectionResult.
#pragma once
#include <memory>

#include "tasks/bindable.h"

namespace pelmora {

class DungeonModel;
class ItemModel;
struct DungeonMaster;

struct PuzzleFloorSelectionContentModel : BindableBase {
    PuzzleFloorSelectionContentModel(int32_t floorNumber, bool isLocked)
        : FloorNumber(floorNumber), IsLocked(isLocked) {}
    const int32_t FloorNumber;
    const bool IsLocked;
};

struct PuzzleFloorSelectionDialogModel : BindableBase {
    PuzzleFloorSelectionDialogModel(const DungeonMaster& dungeon, const DungeonModel& dungeons,
                                    pelmora::ItemModel& items);
    pelmora::ItemModel& ItemModel;
    std::vector<std::shared_ptr<PuzzleFloorSelectionContentModel>> ContentModels;
};

}  // namespace pelmora

// What a run asks the player in dialogs, and what can be answered. The dungeon page shows them (src/app/dungeonpage);
// a run that plays alone closes each at once, and a test answers what it likes.
#pragma once
#include <functional>

#include "dungeon/fwd.h"
#include "masterdata/gallery.h"
#include "tasks/task_helper.h"

namespace pelmora {

class DungeonAchievementRecorder;
class PlayTimer;

enum class ItemActionType : int32_t { Close = 0, Use = 1, Throw = 2, Put = 3, Take = 4, Exchange = 5, Identify = 6 };
enum class TrapActionType : int32_t { Close = 0, Fire = 1 };

// What an item is chosen for.
enum class DungeonItemOperationMode : int32_t {
    Normal = 0,
    RedrawBonusAbility = 1,
    IncreaseUsageCountForWand = 2,
    IdentifyItem = 3,
    RemoveCurse = 4,
    RepairEquipment = 5
};

struct DungeonItemSelectionDialogResult {
    enum class ResultType : int32_t { Close = 0, SelectItem = 1, ShowFoot = 2 };
    ResultType Type{};
    ItemRef SelectedItem;
    float ScrollPosition = 0;  // 1 is the top; the list opens there again
    bool SelectedCrystalTab = false;
};

enum class DungeonMenuType : int32_t {
    ShowFoot = 0,
    ShowStatus = 1,
    ShowMessageHistory = 2,
    ShowDungeonInterruption = 3,
    ShowDungeonGiveUp = 4,
    ShowSettings = 5,
    ShowEnemyGallery = 6,
    ShowItemGallery = 7,
    ShowEquipmentGallery = 8,
    RestartPuzzleFloor = 9
};

class DungeonDialogs {
public:
    virtual ~DungeonDialogs() = default;

    // The bag or the crystals.
    virtual Task<DungeonItemSelectionDialogResult> DungeonItemSelection(Player&, bool /*isCrystal*/,
                                                                        float /*scrollPosition*/) {
        return FromResult(DungeonItemSelectionDialogResult());
    }
    // What is chosen in a replay, for a moment; used: none of it yet.
    virtual Task<> DungeonItemSelectionReplay(Player&, ItemRef /*used*/, ItemRef /*foot*/) { return CompletedTask(); }
    // What to do with an item of the bag or, when isPutting, with the one underfoot.
    virtual Task<ItemActionType> DungeonItemOperation(Player&, ItemRef /*item*/, bool /*isPutting*/,
                                                      std::function<FieldItemRef()> /*footItem*/) {
        return FromResult(ItemActionType::Close);
    }
    // Whether it is to be this one: Use.
    virtual Task<ItemActionType> DungeonItemOperation(DungeonItemOperationMode, Player&, ItemRef /*item*/) {
        return FromResult(ItemActionType::Close);
    }
    // One of these, or none.
    virtual Task<ItemRef> DungeonTargetItemSelection(DungeonItemOperationMode, std::vector<ItemRef> /*items*/,
                                                     std::function<bool(const DungeonItem&)> /*isEquipped*/) {
        return FromResult(ItemRef());
    }
    virtual Task<TrapActionType> DungeonTrapOperation(FieldTrapRef /*trap*/) {
        return FromResult(TrapActionType::Close);
    }

    virtual Task<std::optional<DungeonMenuType>> DungeonMenu(bool /*isTutorial*/, bool /*isPuzzleFloor*/) {
        return FromResult(std::optional<DungeonMenuType>());
    }
    virtual Task<> DungeonCharacterStatus(Player&, int32_t /*elapsedTurns*/, int32_t /*nextExp*/, const PlayTimer&) {
        return CompletedTask();
    }
    virtual Task<> DungeonMessageHistory(std::vector<std::string> /*messages*/) { return CompletedTask(); }
    virtual Task<> DungeonSetting() { return CompletedTask(); }
    virtual Task<> GallerySelection(GalleryMasterType, const DungeonAchievementRecorder&) { return CompletedTask(); }
};

}  // namespace pelmora

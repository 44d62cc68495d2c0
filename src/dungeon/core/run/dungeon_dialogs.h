// What a run asks the player in dialogs, and what can be answered. The dungeon page shows them (src/app/dungeonpage);
// a run without a page has UnattendedDialogs.
#pragma once
#include <functional>

#include "dungeon/fwd.h"
#include "masterdata/expedition.h"
#include "masterdata/gallery.h"
#include "tasks/task.h"

namespace pelmora {

class DungeonAchievementRecorder;
class PlayTimer;
struct GiftMaster;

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
    float ScrollPosition = 0;  // 1 is the top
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

    // The baggage or the crystals, as they were left.
    virtual Task<DungeonItemSelectionDialogResult> DungeonItemSelection(Player& player,
                                                                        DungeonItemSelectionDialogResult last) = 0;
    // The items in a replay, for a moment. Without a used item none is pointed out.
    virtual Task<> DungeonItemSelectionReplay(Player& player, ItemRef used, ItemRef foot) = 0;
    // What to do with an item of the baggage or, when isPutting, with the one underfoot.
    virtual Task<ItemActionType> DungeonItemOperation(Player& player, ItemRef item, bool isPutting,
                                                      std::function<FieldItemRef()> footItem) = 0;
    // Use confirms the item as a crystal's target.
    virtual Task<ItemActionType> DungeonItemOperation(DungeonItemOperationMode mode, Player& player, ItemRef item) = 0;
    // One of these, or none.
    virtual Task<ItemRef> DungeonTargetItemSelection(DungeonItemOperationMode mode, std::vector<ItemRef> items,
                                                     std::function<bool(const DungeonItem&)> isEquipped) = 0;
    virtual Task<TrapActionType> DungeonTrapOperation(FieldTrapRef trap) = 0;

    virtual Task<std::optional<DungeonMenuType>> DungeonMenu(bool isTutorial, bool isPuzzleFloor) = 0;
    virtual Task<> DungeonCharacterStatus(Player& player, int32_t elapsedTurns, int32_t nextExp,
                                          const PlayTimer& playTimer) = 0;
    virtual Task<> CreditTitle(CancellationToken token) = 0;
    virtual Task<> DungeonMessageHistory(std::vector<std::string> messages) = 0;
    virtual Task<> DungeonSetting() = 0;
    virtual Task<> GallerySelection(GalleryMasterType type, const DungeonAchievementRecorder& recorder) = 0;

    // These only show what the player has been given.
    virtual Task<> OneTimeGiftItem(const GiftMaster& gift) = 0;
    virtual Task<> ExpeditionResult(std::vector<ExpeditionReward> rewards) = 0;
};

}  // namespace pelmora

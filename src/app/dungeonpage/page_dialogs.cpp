#include "app/dungeonpage/page_dialogs.h"

#include "app/dungeonpage/item_operation_dialog.h"
#include "app/dungeonpage/item_selection_dialog.h"
#include "app/dungeonpage/menu_dialogs.h"
#include "app/dungeonpage/replay_dialog.h"
#include "app/dungeonpage/status_dialog.h"
#include "app/dungeonpage/target_dialogs.h"
#include "app/home/dialogs/expedition_result_dialog.h"
#include "app/shell/credit_title_dialog.h"
#include "app/shell/current_dialog_group.h"
#include "app/shell/dialog_model_factory.h"
#include "app/storehouse/gift_dialogs.h"
#include "dungeon/core/field_objects.h"
#include "navigation/dialog_group.h"

namespace pelmora {

Task<DungeonItemSelectionDialogResult> PageDialogs::DungeonItemSelection(Player& player,
                                                                         DungeonItemSelectionDialogResult last) {
    return ShowAsync<DungeonItemSelectionDialogResult>(
        GetDialogGroup(), std::make_shared<DungeonItemSelectionDialogModel>(player, std::move(last)));
}

Task<> PageDialogs::DungeonItemSelectionReplay(Player& player, ItemRef used, ItemRef foot) {
    return ShowAsync(GetDialogGroup(), std::make_shared<DungeonItemSelectionReplayDialogModel>(player, used, foot));
}

Task<ItemActionType> PageDialogs::DungeonItemOperation(Player& player, ItemRef item, bool isPutting,
                                                       std::function<FieldItemRef()> footItem) {
    return ShowAsync<ItemActionType>(GetDialogGroup(), std::make_shared<DungeonItemOperationDialogModel>(
                                                           player, std::move(item), isPutting, std::move(footItem)));
}

Task<ItemActionType> PageDialogs::DungeonItemOperation(DungeonItemOperationMode mode, Player& player, ItemRef item) {
    return ShowAsync<ItemActionType>(GetDialogGroup(),
                                     std::make_shared<DungeonItemOperationDialogModel>(mode, player, std::move(item)));
}

Task<ItemRef> PageDialogs::DungeonTargetItemSelection(DungeonItemOperationMode mode, std::vector<ItemRef> items,
                                                      std::function<bool(const DungeonItem&)> isEquipped) {
    return ShowAsync<ItemRef>(GetDialogGroup(),
                              std::make_shared<DungeonTargetItemSelectionDialogModel>(mode, items, isEquipped));
}

Task<TrapActionType> PageDialogs::DungeonTrapOperation(FieldTrapRef trap) {
    return ShowAsync<TrapActionType>(GetDialogGroup(), std::make_shared<DungeonTrapOperationDialogModel>(trap->Master));
}

Task<std::optional<DungeonMenuType>> PageDialogs::DungeonMenu(bool isTutorial, bool isPuzzleFloor) {
    return ShowAsync<std::optional<DungeonMenuType>>(
        GetDialogGroup(), std::make_shared<DungeonMenuDialogModel>(isTutorial, isPuzzleFloor));
}

Task<> PageDialogs::DungeonCharacterStatus(Player& player, int32_t elapsedTurns, int32_t nextExp,
                                           const PlayTimer& playTimer) {
    return ShowAsync(GetDialogGroup(),
                     std::make_shared<DungeonCharacterStatusDialogModel>(player, elapsedTurns, nextExp, playTimer));
}

Task<> PageDialogs::CreditTitle(CancellationToken token) {
    return ShowAsync(GetDialogGroup(), std::make_shared<CreditTitleDialogModel>(true), std::move(token));
}

Task<> PageDialogs::DungeonMessageHistory(std::vector<std::string> messages) {
    return ShowAsync(GetDialogGroup(), std::make_shared<DungeonMessageHistoryDialogModel>(messages));
}

Task<> PageDialogs::DungeonSetting() {
    return ShowAsync(GetDialogGroup(), _models.CreateDungeonSetting());
}

Task<> PageDialogs::OneTimeGiftItem(const GiftMaster& gift) {
    return ShowAsync(GetDialogGroup(), std::make_shared<OneTimeGiftItemDialogModel>(gift));
}

Task<> PageDialogs::ExpeditionResult(std::vector<ExpeditionReward> rewards) {
    return ShowAsync(GetDialogGroup(), std::make_shared<ExpeditionResultDialogModel>(std::move(rewards)));
}

Task<> PageDialogs::GallerySelection(GalleryMasterType type, const DungeonAchievementRecorder& recorder) {
    return ShowAsync(GetDialogGroup(), _models.CreateGallerySelection(type, &recorder));
}

}  // namespace pelmora

#include "app/dungeonpage/page_dialogs.h"

#include "app/dungeonpage/item_operation_dialog.h"
#include "app/dungeonpage/item_selection_dialog.h"
#include "app/dungeonpage/replay_dialog.h"
#include "app/dungeonpage/target_dialogs.h"
#include "dungeon/core/field_objects.h"
#include "navigation/dialog_group.h"

namespace pelmora {

Task<DungeonItemSelectionDialogResult> PageDialogs::DungeonItemSelection(Player& player, bool isCrystal,
                                                                         float scrollPosition) {
    return ShowAsync<DungeonItemSelectionDialogResult>(
        GetDialogGroup(), std::make_shared<DungeonItemSelectionDialogModel>(player, isCrystal, scrollPosition));
}

Task<> PageDialogs::DungeonItemSelectionReplay(Player& player, ItemRef used, ItemRef foot) {
    return ShowAsync(GetDialogGroup(), std::make_shared<DungeonItemSelectionReplayDialogModel>(player, used, foot));
}

Task<ItemActionType> PageDialogs::DungeonItemOperation(Player& player, ItemRef item, bool isPutting,
                                                       std::function<FieldItemRef()> footItem) {
    return ShowAsync<ItemActionType>(GetDialogGroup(), std::make_shared<DungeonItemOperationDialogModel>(
                                                           player, std::move(item), isPutting, std::move(footItem)));
}

Task<ItemRef> PageDialogs::DungeonTargetItemSelection(DungeonItemOperationMode mode, std::vector<ItemRef> items,
                                                      std::function<bool(const DungeonItem&)> isEquipped) {
    return ShowAsync<ItemRef>(GetDialogGroup(),
                              std::make_shared<DungeonTargetItemSelectionDialogModel>(mode, items, isEquipped));
}

Task<TrapActionType> PageDialogs::DungeonTrapOperation(FieldTrapRef trap) {
    return ShowAsync<TrapActionType>(GetDialogGroup(), std::make_shared<DungeonTrapOperationDialogModel>(trap->Master));
}

}  // namespace pelmora

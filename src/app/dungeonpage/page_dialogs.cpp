#include "app/dungeonpage/page_dialogs.h"

#include "app/dungeonpage/item_operation_dialog.h"
#include "app/dungeonpage/item_selection_dialog.h"
#include "navigation/dialog_group.h"

namespace pelmora {

Task<DungeonItemSelectionDialogResult> PageDialogs::DungeonItemSelection(Player& player, bool isCrystal,
                                                                         float scrollPosition) {
    return ShowAsync<DungeonItemSelectionDialogResult>(
        GetDialogGroup(), std::make_shared<DungeonItemSelectionDialogModel>(player, isCrystal, scrollPosition));
}

Task<ItemActionType> PageDialogs::DungeonItemOperation(Player& player, ItemRef item, bool isPutting,
                                                       std::function<FieldItemRef()> footItem) {
    return ShowAsync<ItemActionType>(
        GetDialogGroup(),
        std::make_shared<DungeonItemOperationDialogModel>(player, std::move(item), isPutting, std::move(footItem)));
}

}  // namespace pelmora

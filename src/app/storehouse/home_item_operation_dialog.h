// Shows one owned item and asks what to do with it. OperateItemAsync carries the answer out.
#pragma once
#include "gamemodels/item_storage_type.h"
#include "masterdata/owned_item.h"
#include "tasks/bindable.h"

namespace pelmora {

class ItemModel;

enum class HomeItemOperationResultType : int32_t { Close = 0, Equip = 1, Sell = 2, Move = 3 };

struct HomeItemOperationDialogModel : BindableBase {
    HomeItemOperationDialogModel(const ItemModel& itemModel, const pelmora::Item& item, ItemStorageType place);
    const pelmora::Item Item;
    const ItemStorageType SelectionType;
    const bool CanEquip, IsEquipped;
    std::string ComparisonText;
};

const std::string& GetMoveLabel(ItemStorageType from);  // of the button that moves items to the other place

}  // namespace pelmora

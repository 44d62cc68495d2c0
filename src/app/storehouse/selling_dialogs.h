#pragma once
#include "app/storehouse/item_row.h"

namespace pelmora {

class ItemModel;

// Lists items with their selling prices. Answers true when the player agrees to sell them.
struct HomeItemSellingDialogModel : BindableBase {
    HomeItemSellingDialogModel(const ItemModel& itemModel, const std::vector<Item>& items);
    ItemRows ContentModels;
    bool ContainsEquippedItem = false;
    int64_t TotalPrice = 0;
};

// Lists the items of a selection that can't be sold.
struct HomeFeedItemSellingDialogModel : BindableBase {
    explicit HomeFeedItemSellingDialogModel(const std::vector<Item>& items);
    ItemRows ContentModels;
};

}  // namespace pelmora

// The row of a list of items at home: thumbnail, name, and perhaps a price. Lists find its view by the model's class,
// also for models derived from these two.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "ui/bindable_list.h"
#include "ui/item_thumbnail.h"

namespace pelmora {

struct Item;
struct ItemMaster;
struct RewardItem;

// A row that is only read.
struct ItemRowModel : BindableBase {
    explicit ItemRowModel(const RewardItem& reward);                   // named with its value, without marks
    explicit ItemRowModel(const Item& item, bool isEquipped = false);  // in its colour, with the curse mark
    explicit ItemRowModel(const ItemMaster& master, bool isEquipped = false);

    std::shared_ptr<ItemThumbnailContentModel> Thumbnail;
    std::string DisplayName;
    std::string PriceText;  // at the row's end; empty leaves the room to the name
};

// A row that can be chosen.
struct ItemButtonRowModel : ItemRowModel {
    using ItemRowModel::ItemRowModel;
};

using ItemRows = std::vector<std::shared_ptr<ItemRowModel>>;

template <class Items>
ItemRows CreateItemRows(const Items& items) {
    ItemRows rows;
    for (const auto& item : items) rows.push_back(std::make_shared<ItemRowModel>(item));
    return rows;
}

std::string FormatGold(int64_t gold);                                       // "1,234G"
std::string FormatTabLabel(std::string_view name, std::string_view count);  // how full it is stands below the name

}  // namespace pelmora

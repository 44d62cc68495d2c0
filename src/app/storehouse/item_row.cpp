#include "app/storehouse/item_row.h"

#include "app/storehouse/item_row_view.h"
#include "base/format.h"
#include "texts/item_texts.h"
#include "ui/buttons.h"

namespace pelmora {

ItemRowModel::ItemRowModel(const ItemMaster& master, bool isEquipped)
    : Thumbnail(std::make_shared<ItemThumbnailContentModel>(master.Type, master.ImageId, false, isEquipped)),
      DisplayName(master.Name) {}

ItemRowModel::ItemRowModel(const RewardItem& reward) : ItemRowModel(*reward.ItemMaster()) {
    DisplayName = reward.ItemMaster()->GetDisplayName(reward.Value);
}

ItemRowModel::ItemRowModel(const Item& item, bool isEquipped) : ItemRowModel(*item.ItemMaster(), isEquipped) {
    Thumbnail->IsCursed = item.IsCursed;
    DisplayName = GetDisplayNameWithColor(item);
}

std::string FormatGold(int64_t gold) {
    return Format("{0:N0}G", gold);
}
std::string FormatTabLabel(std::string_view name, std::string_view count) {
    return Format("{0}\n<size=24>({1})</size>", name, count);
}

class ItemRowContent final : public ItemRowView<ItemRowModel, CommonView> {};
REGISTER_VIEW(ItemRowContent, "Contents/ItemRowContent");

class ItemButtonRowContent final : public ItemRowView<ItemButtonRowModel, CommonButton> {};
REGISTER_VIEW(ItemButtonRowContent, "Contents/ItemButtonRowContent");

}  // namespace pelmora

#pragma once
#include "masterdata/item_category.h"
#include "tasks/bindable.h"

namespace pelmora {

// An item's picture with the marks that lists put on it.
struct ItemThumbnailContentModel : BindableBase {
    ItemThumbnailContentModel(ItemCategoryType type, int32_t imageId, bool isCursed = false, bool isEquipped = false)
        : ItemType(type), ImageId(imageId), IsEquipped(isEquipped), IsCursed(isCursed) {}
    // Of an item in a run. An unidentified item does not show its curse.
    template <class DungeonItem>
    ItemThumbnailContentModel(const DungeonItem& item, bool isEquipped)
        : ItemThumbnailContentModel(item.Type(), item.ImageId(), item.IsCursed && !item.IsUnidentified(), isEquipped) {
        IsUnidentified = item.IsUnidentified();
    }
    const ItemCategoryType ItemType;
    const int32_t ImageId;
    Property<bool> IsEquipped, IsCursed, IsUnidentified;
};

}  // namespace pelmora

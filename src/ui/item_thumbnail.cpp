#include "ui/item_thumbnail.h"

#include "ui/images.h"
#include "ui/view.h"

namespace pelmora {

class ItemThumbnailContent final : public View<ItemThumbnailContentModel, CommonTangibleView> {
    Part<engine::Image> _icon{this, "icon"};
    Part<> _equipped{this, "equipped"}, _cursed{this, "cursed"}, _unidentified{this, "unidentified"};

    void Bind(ItemThumbnailContentModel& item) override {
        SetItemIcon(*_icon, item.ItemType, item.ImageId);
        ShowIf(_equipped, item.IsEquipped);
        ShowIf(_cursed, item.IsCursed);
        ShowIf(_unidentified, item.IsUnidentified);
    }
};
REGISTER_VIEW(ItemThumbnailContent, "Contents/ItemThumbnailContent");

}  // namespace pelmora

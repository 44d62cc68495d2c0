#include "ui/item_icons.h"

#include "base/format.h"
#include "masterdata/item.h"

namespace pelmora {

engine::SpriteRef LoadItemIconSprite(engine::Assets& assets, ItemCategoryType category) {
    const auto name = Format("itemset_00_{0}", int32_t(category));
    for (const auto& sprite : assets.Sprites("Images/Floor/itemset_00"))
        if (sprite->name == name) return sprite;
    return assets.Sprite("Images/white");
}

engine::SpriteRef LoadItemIconSprite(engine::Assets& assets, ItemCategoryType category, int32_t imageId) {
    const auto name = GetPictureName(category, imageId);
    return assets.Sprite(name.empty() ? "Images/white" : "Images/Item/" + name);
}

}  // namespace pelmora

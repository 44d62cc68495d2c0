#include "ui/item_icons.h"

#include "base/enum_members.h"
#include "base/format.h"

namespace pelmora {

namespace {
struct Picture {
    std::string_view name;
    bool isShared;
};
constexpr Picture kPictures[] = {{"sword", false}, {"shield", false}, {"arrow", false},     {"bread", true},
                                 {"potion", true}, {"scroll", true},  {"rod", true},        {"gold", false},
                                 {"ring", true},   {"crystal", true}, {"ticket", false},    {"headgear", false},
                                 {"meat", false},  {"medal", false},  {"storehouse", false}};
static_assert(std::size(kPictures) == CountMembers<ItemCategoryType, 1>());
}  // namespace

engine::SpriteRef LoadItemIconSprite(engine::Assets& assets, ItemCategoryType category) {
    const auto name = Format("itemset_00_{0}", int32_t(category));
    for (const auto& sprite : assets.Sprites("Images/Floor/itemset_00"))
        if (sprite->name == name) return sprite;
    return assets.Sprite("Images/white");
}

engine::SpriteRef LoadItemIconSprite(engine::Assets& assets, ItemCategoryType category, int32_t imageId) {
    const auto index = size_t(category) - 1;
    if (index >= std::size(kPictures)) return assets.Sprite("Images/white");
    const auto& picture = kPictures[index];
    return assets.Sprite(Format("Images/Item/{0}_{1:D2}", picture.name, picture.isShared ? 0 : imageId));
}

}  // namespace pelmora

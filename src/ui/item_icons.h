#pragma once
#include "engine/assets.h"
#include "masterdata/item_category.h"

namespace pelmora {

// What stands for a category as long as an item of it is unknown.
engine::SpriteRef LoadItemIconSprite(engine::Assets& assets, ItemCategoryType category);
// The item's own picture. Food, potions, scrolls, wands, accessories and crystals share one each.
engine::SpriteRef LoadItemIconSprite(engine::Assets& assets, ItemCategoryType category, int32_t imageId);

}  // namespace pelmora

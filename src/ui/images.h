// Pictures by the numbers that the game gives them. A picture that there isn't hides its image.
#pragma once
#include <optional>

#include "engine/graphic.h"
#include "masterdata/dungeon.h"
#include "masterdata/item.h"
#include "platform/game_pad.h"

namespace pelmora {

void SetSprite(engine::Image& image, engine::SpriteRef sprite, bool setNativeSize = false);
// The first of this name.
void SetSprite(engine::Image& image, const std::vector<engine::SpriteRef>& sprites, std::string_view name,
               bool setNativeSize = false);

void SetHeaderCharacterImage(engine::Image& image, int32_t imageId);
void SetGalleryThumbnailImage(engine::Image& image, int32_t imageId);
void SetDungeonTypeImage(engine::Image& image, DungeonType type);
void SetExpeditionImage(engine::Image& image, int32_t imageId);
void SetThumbnailImage(engine::Image& image, int32_t imageId);  // at its own size

// Its guide icon; nothing for controls without one. With swapped buttons, confirm and cancel change places, and so do
// their neighbours.
std::optional<int32_t> GetGamePadIconNumber(GamePad::Button button, bool isSwapped);
void SetGamePadIconImage(engine::Image& image, GamePad::Button button, bool isSwapped);  // without one: only a warning

void SetItemIcon(engine::Image& image, ItemCategoryType category, int32_t imageId);
inline void SetItemIcon(engine::Image& image, const ItemMaster& item) {
    SetItemIcon(image, item.Type, item.ImageId);
}
void SetUnidentifiedItemIcon(engine::Image& image, ItemCategoryType category);
// Of an item in a run.
template <class Item>
    requires requires(const Item& item) { item.IsUnidentified(); }
void SetItemIcon(engine::Image& image, const Item& item) {
    item.IsUnidentified() ? SetUnidentifiedItemIcon(image, item.Type())
                          : SetItemIcon(image, item.Type(), item.ImageId());
}

}  // namespace pelmora

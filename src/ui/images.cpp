#include "ui/images.h"

#include <algorithm>
#include <iostream>

#include "base/enum_members.h"
#include "base/format.h"
#include "engine/engine.h"
#include "ui/item_icons.h"

namespace pelmora {

void SetSprite(engine::Image& image, engine::SpriteRef sprite, bool setNativeSize) {
    image.Picture = std::move(sprite);
    image.Object().SetActive(image.Picture != nullptr);
    if (setNativeSize) image.SetNativeSize();
}

void SetSprite(engine::Image& image, const std::vector<engine::SpriteRef>& sprites, std::string_view name,
               bool setNativeSize) {
    const auto found =
        std::find_if(sprites.begin(), sprites.end(), [&](const auto& sprite) { return sprite->name == name; });
    SetSprite(image, found == sprites.end() ? nullptr : *found, setNativeSize);
}

namespace {
void Set(engine::Image& image, const std::string& path, bool setNativeSize = false) {
    SetSprite(image, image.Engine().Assets().Sprite(path), setNativeSize);
}
}  // namespace

void SetHeaderCharacterImage(engine::Image& image, int32_t imageId) {
    Set(image, Format("Images/Character/Header/{0:D2}", imageId));
}

void SetGalleryThumbnailImage(engine::Image& image, int32_t imageId) {
    SetSprite(image, image.Engine().Assets().Sprites("Images/Gallery/GalleryThumbnailAtlas"),
              Format("{0:000}", imageId));
}

void SetDungeonTypeImage(engine::Image& image, DungeonType type) {
    constexpr std::string_view names[] = {"Normal", "Tutorial", "TimeAttack", "Puzzle", "BossRush"};
    static_assert(std::size(names) == CountMembers<DungeonType>());
    Set(image, Format("Images/Dungeon/{0}", names[size_t(type)]));
}

void SetExpeditionImage(engine::Image& image, int32_t imageId) {
    Set(image, Format("Images/Expedition/{0:D5}", imageId));
}

void SetThumbnailImage(engine::Image& image, int32_t imageId) {
    Set(image, Format("Images/Thumbnail/{0:D5}", imageId), true);
}

std::optional<int32_t> GetGamePadIconNumber(GamePad::Button button, bool isSwapped) {
    constexpr int32_t menu[] = {1, 0, 3, 2, 4, 5, 6, 7, 8, 9};  // by ButtonType, which counts B before A and Y before X
    int32_t number = -1;
    if (const auto* b = std::get_if<GamePad::ButtonType>(&button); b && size_t(*b) < std::size(menu))
        number = menu[size_t(*b)];
    if (const auto* b = std::get_if<GamePad::InGameButtonType>(&button)) {
        constexpr auto step = int32_t(GamePad::InGameButtonType::InGameStep);
        constexpr auto crystal = int32_t(GamePad::InGameButtonType::InGameCrystal);
        number = int32_t(*b);  // the triggers are drawn from left to right
        if (number == step || number == crystal) number = step + crystal - number;
    }
    if (const auto* b = std::get_if<GamePad::DPadButtonType>(&button)) return int32_t(*b);
    if (number < 0) return {};
    return isSwapped && number < 4 ? number ^ 1 : number;
}

namespace {
std::string NameOfIconless(GamePad::Button button) {
    constexpr std::string_view names[] = {"StickL", "StickR", "UpDown", "LeftRight"};
    if (const auto* b = std::get_if<GamePad::IconOnlyButtonType>(&button))
        return Format("IconOnlyButton+{0}", names[size_t(*b) - size_t(GamePad::IconOnlyButtonType::StickL)]);
    return button == GamePad::Button(GamePad::ButtonType::LS) ? "MenuButton+LS" : "MenuButton+RS";
}
}  // namespace

void SetGamePadIconImage(engine::Image& image, GamePad::Button button, bool isSwapped) {
    if (const auto number = GetGamePadIconNumber(button, isSwapped))
        SetSprite(image, image.Engine().Assets().Sprites("Images/UI/GamePad/GamePadIconAtlas"),
                  Format("{0:00000}", *number));
    else
        std::clog << "IconImage Key not found! " << NameOfIconless(button) << "\n";
}

void SetItemIcon(engine::Image& image, ItemCategoryType category, int32_t imageId) {
    SetSprite(image, LoadItemIconSprite(image.Engine().Assets(), category, imageId));
    const float scale = category == ItemCategoryType::Shield ? 1.5f : 1;
    image.Object().SetLocalScale({scale, scale});
}

void SetUnidentifiedItemIcon(engine::Image& image, ItemCategoryType category) {
    SetSprite(image, LoadItemIconSprite(image.Engine().Assets(), category));
}

}  // namespace pelmora

// The names of the dungeon's assets.
#pragma once
#include <string>
#include <string_view>

#include "base/format.h"
#include "masterdata/enemy_picture.h"

namespace pelmora::BundlePath {

inline constexpr std::string_view GetMapobjCharShadow = "Kinetra/mapobj/Prefab/mapobj_char_shadow";
inline constexpr std::string_view GetMapobjCursorTurn = "Kinetra/mapobj/Prefab/mapobj_cursor_turn";
inline constexpr std::string_view GetStairsInBottomFloor = "Kinetra/mapobj/Prefab/mapobj_exit";
inline constexpr std::string_view GetCrystalAppear = "Kinetra/mapobj/Prefab/mapobj_exit_appear";
inline constexpr std::string_view GetPopupMiss = "Prefabs/Floor/damage_fig_miss";
inline constexpr std::string_view GetPopupResist = "Prefabs/Floor/damage_fig_resist";
inline constexpr std::string_view GetPopupCritical = "Prefabs/Floor/damage_fig_critical";

inline std::string GetPlayerCharacter(int32_t index) {
    return Format(index < 100 ? "Kinetra/player_{0:D2}/Prefab/player_{0:D2}_player_{0:D2}"
                              : "Kinetra/player_{0:D5}/Prefab/player_{0:D5}_player_{0:D5}",
                  index);
}
inline std::string GetEnemyCharacter(int32_t imageId) {
    const auto trait = FindEnemyPicture(imageId).Trait;
    const bool isChanger = trait == EnemyTrait::FireChanger || trait == EnemyTrait::IceChanger;
    return Format(isChanger ? "Kinetra/enemy_61_62/Prefab/enemy_61_62_enemy_{0:D2}"
                            : "Kinetra/enemy_{0:D2}/Prefab/enemy_{0:D2}_enemy_{0:D2}",
                  imageId);
}
inline std::string GetNpcCharacter(int32_t imageId) {
    return Format("Kinetra/npc_{0:D2}/Prefab/npc_{0:D2}_npc_{0:D2}", imageId);
}
inline std::string GetEquipment(std::string_view kind, int32_t imageId) {
    return Format("Images/Kinetra/Equipment/{0}_{1:D2}", kind, imageId);
}
inline std::string GetMapChipSet(int32_t id) {
    return Format("Images/Floor/mapchipset_{0:D2}", id);
}
inline std::string GetMiniMapFloor(int32_t number) {
    return Format("Prefabs/Minimap/floor{0:D2}", number);
}
inline std::string GetMiniMapWater(int32_t number) {
    return Format("Prefabs/Minimap/water{0:D2}", number);
}
inline std::string GetMiniMapIcon(std::string_view kind) {
    return Format("Prefabs/Minimap/{0}", kind);
}
inline std::string GetTrap(std::string_view name) {
    return Format("Kinetra/mapobj/Prefab/mapobj_trap_{0}", name);
}
inline std::string GetTreasureBox(int32_t imageId) {
    return Format("Kinetra/mapobj/Prefab/mapobj_treasurebox_{0:D2}", imageId);
}
inline std::string GetEffect(std::string_view name) {
    return Format("Kinetra/effect_specials/Prefab/effect_{0}", name);
}

// The colours of popups are letters: white, yellow, green, red, blue.
inline std::string GetPopupDigit(char digit, char color) {
    return "Prefabs/Digits/damage_fig_" + std::string{color, digit};
}
inline std::string GetMenuIconCharacterImagePath(int32_t imageId) {
    return Format("Images/Character/MenuIcon/{0:D2}", imageId);
}

}  // namespace pelmora::BundlePath

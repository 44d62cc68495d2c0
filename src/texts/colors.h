// The colours of texts, as rich text writes them.
#pragma once
#include <string>
#include <string_view>

#include "engine/geometry.h"

namespace pelmora {

namespace ColorConstants {
inline constexpr std::string_view DefaultColor = "#FFFFFF";
inline constexpr std::string_view PositiveColor = "#00E6FF";
inline constexpr std::string_view NegativeColor = "#FF0040";
inline constexpr std::string_view DamageColor = "#FF4040";
inline constexpr std::string_view AttackColor = DamageColor;
inline constexpr std::string_view HealColor = "#80FF00";
inline constexpr std::string_view ExpColor = "#60CCFF";
inline constexpr std::string_view TrapColor = "#FF9900";
inline constexpr std::string_view StatusColor = "#CC60FF";
inline constexpr std::string_view UnidentifiedColor = "#66FF66";
inline constexpr std::string_view CursedColor = "#BB55FF";
inline constexpr std::string_view BonusAbilityColor = PositiveColor;
inline constexpr std::string_view SystemMessageColor = "#E0DD30";
inline constexpr engine::Color SelectedColor = engine::Color::Hex(0x529EE2, 102 / 255.f);
}  // namespace ColorConstants

std::string ToHex(engine::Color color);                                 // "#FF0040", without its alpha
engine::Color ToColor(std::string_view hex);                            // throws FormatException when it is none
std::string ToRichText(std::string_view text, std::string_view color);  // "#FF0040" or a name such as "white"
inline std::string ToRichText(std::string_view text, engine::Color color) {
    return ToRichText(text, ToHex(color));
}

}  // namespace pelmora

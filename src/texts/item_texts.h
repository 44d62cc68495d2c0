// Items and abilities as dialogs describe them.
#pragma once
#include "masterdata/item.h"
#include "masterdata/owned_item.h"

namespace pelmora {

// An ability by its name, or in detail with its strength: "Strong against beasts x1.5". Empty for those that nobody is
// told about.
std::string GetAbilityText(const Ability& ability, bool isDetail);
std::string GetDetailedAbilitiesText(const ItemMaster& master);           // a line each, without a break at the end
std::string Debug_GetAbilityText(const Ability* ability, bool isDetail);  // for debug menus, which offer "none" too

std::string GetDisplayName(const Item& item);
std::string_view GetFontColor(const Item& item);  // a curse shows before a bonus
std::string GetDisplayNameWithColor(const Item& item);
std::string GetDisplayNameWithColor(const RewardItem& item);

// A line for each ability of the kind, and of the very item when there is one.
std::string GetEffectiveText(const ItemMaster& master, const Item* item = nullptr, const Ability* temporary = nullptr,
                             bool isAdditionalIncluded = true);
// The same, and what would change against the weapon or shield that is worn.
std::string GetComparisonText(const Item& item, const Item* equippedWeapon, const Item* equippedShield);

}  // namespace pelmora

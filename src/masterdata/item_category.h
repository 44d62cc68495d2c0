#pragma once
#include "masterdata/seal_type.h"

namespace pelmora {

enum class ItemCategoryType : int32_t {
    Weapon = 1,
    Shield = 2,
    Arrow = 3,
    Food = 4,
    Potion = 5,
    Magic = 6,
    Wand = 7,
    Gold = 8,
    Accessory = 9,
    Crystal = 10,
    ExpeditionTicket = 11,
    Headgear = 12,
    Feed = 13,
    Medal = 14,
    StorehouseExtension = 15
};

// The order of the groups in which lists show items.
enum class ItemSortingOrder : int32_t {
    Medal,
    EquippedWeapon,
    EquippedShield,
    EquippedAccessory,
    EquippedArrow,
    Weapon,
    Shield,
    Accessory,
    Arrow,
    Food,
    Feed,
    Potion,
    Magic,
    Wand,
    Gold
};

bool CanEquip(ItemCategoryType category);
SealType ToSealType(ItemCategoryType category);  // the seal that using such an item breaks
ItemSortingOrder ConvertItemCategorySortingOrder(ItemCategoryType category);
ItemSortingOrder ConvertEquipmentSortingOrder(ItemCategoryType category);  // of an item that is worn

}  // namespace pelmora

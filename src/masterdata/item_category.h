#pragma once
#include <cstdint>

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

}  // namespace pelmora

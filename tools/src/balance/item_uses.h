// What the sensible player makes of an item. The skill decides, so a new item with a known skill needs no row.
#pragma once
#include "dungeon/actors/player.h"
#include "dungeon/skills/items/dungeon_item.h"
#include "masterdata/status_type.h"

namespace pelmora::balance {

enum class Use {
    None,
    Unknown,  // not identified
    Gear,     // weapons, shields, rings and arrows
    Food,
    Heal,
    Grow,   // lasting gains: used at once
    Bless,  // on itself, before a hard fight
    Aim,    // thrown or zapped at one enemy
    Blow,   // used on an enemy beside it
    Room,   // on all enemies around
    Flee,
    Leave,  // the dungeon
    Revive,
    Identify,
    Uncurse,
    Mend,
    Sharpen,
    Polish,
    RestorePower
};

struct ItemUse {
    balance::Use Use = Use::None;
    int32_t Worth = 0;                     // of a place in the bag, up to 100
    StatusType Status = StatusType::None;  // that it gives; no use on somebody who has it
};
ItemUse UseOf(const ItemMaster& item);
ItemUse UseOf(const DungeonItem& item);  // as far as it is identified

// The larger, the better within its category.
int32_t GearScore(const ItemMaster& master, const Item& item);
int32_t GearScore(const DungeonItem& item);  // as far as it is identified

bool CanUse(const Player& player, const DungeonItem& item);  // despite a seal or blindness
// Those of its items and crystals that it can use now, and the first of them.
std::vector<const DungeonItem*> CollectItems(const Player& player, Use use);
const DungeonItem* FindItem(const Player& player, Use use);

}  // namespace pelmora::balance

#pragma once
#include "base/record.h"

namespace pelmora {

// The version of each table.
struct MasterVersion {
    std::string Drama;
    std::string Dungeon;
    std::string EnemyDropItem;
    std::string Enemy;
    std::string FloorEnemy;
    std::string FloorItem;
    std::string Floor;
    std::string FloorSetting;
    std::string FloorTrap;
    std::string GameSetting;
    std::string ItemGuide;
    std::string Item;
    std::string PlayerExp;
    std::string Trap;
    std::string Character;
    std::string TermDefinition;
    std::string Expedition;
    std::string Product;
    std::string Language;
    std::string FixedFloor;
    std::string Alias;
    std::string Shop;
    std::string BonusAbilityLottery;
    std::string Tips;
    std::string Help;
    std::string Gift;
    std::string Gallery;
    FIELDS(Drama, Dungeon, EnemyDropItem, Enemy, FloorEnemy, FloorItem, Floor, FloorSetting, FloorTrap, GameSetting,
           ItemGuide, Item, PlayerExp, Trap, Character, TermDefinition, Expedition, Product, Language, FixedFloor,
           Alias, Shop, BonusAbilityLottery, Tips, Help, Gift, Gallery)
};

}  // namespace pelmora

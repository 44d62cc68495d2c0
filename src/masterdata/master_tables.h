// All tables in the order in which they are loaded. Loading, packing and checking go through this list: a table's key
// is the name of its file in content/tables, and its asset is named after its class.
#pragma once
#include "masterdata/alias.h"
#include "masterdata/character.h"
#include "masterdata/drama.h"
#include "masterdata/dungeon.h"
#include "masterdata/enemy.h"
#include "masterdata/expedition.h"
#include "masterdata/floor.h"
#include "masterdata/gallery.h"
#include "masterdata/game_setting.h"
#include "masterdata/gift.h"
#include "masterdata/help.h"
#include "masterdata/item.h"
#include "masterdata/item_guide.h"
#include "masterdata/language.h"
#include "masterdata/shop.h"
#include "masterdata/trap.h"

namespace pelmora {

struct MasterTables {
    std::vector<AliasMaster> Alias;
    std::vector<BonusAbilityLotteryMaster> BonusAbilityLottery;
    std::vector<CharacterMaster> Character;
    std::vector<DramaMaster> Drama;
    std::vector<DungeonMaster> Dungeon;
    std::vector<EnemyDropItemMaster> EnemyDropItem;
    std::vector<EnemyMaster> Enemy;
    std::vector<ExpeditionMaster> Expedition;
    std::vector<FixedFloorMaster> FixedFloor;
    std::vector<FloorEnemyMaster> FloorEnemy;
    std::vector<FloorItemMaster> FloorItem;
    std::vector<FloorMaster> Floor;
    std::vector<FloorSettingMaster> FloorSetting;
    std::vector<FloorTrapMaster> FloorTrap;
    std::vector<std::shared_ptr<GameSettingMaster>> GameSetting;
    std::vector<GiftMaster> Gift;
    std::vector<HelpMaster> Help;
    std::vector<ItemGuideMaster> ItemGuide;
    std::vector<ItemMaster> Item;
    std::vector<LanguageMaster> Language;
    std::vector<PlayerExpMaster> PlayerExp;
    std::vector<ProductMaster> Product;
    std::vector<TermDefinitionMaster> TermDefinition;
    std::vector<TipsMaster> Tips;
    std::vector<TrapMaster> Trap;
    std::vector<std::shared_ptr<GalleryMaster>> Gallery;
    std::vector<std::shared_ptr<ShopMaster>> Shop;
    FIELDS(Alias, BonusAbilityLottery, Character, Drama, Dungeon, EnemyDropItem, Enemy, Expedition, FixedFloor,
           FloorEnemy, FloorItem, Floor, FloorSetting, FloorTrap, GameSetting, Gift, Help, ItemGuide, Item, Language,
           PlayerExp, Product, TermDefinition, Tips, Trap, Gallery, Shop)
};

// "floor_item" gives "FloorItemMaster.FloorItemMaster".
inline std::string MasterAssetName(std::string_view key) {
    std::string name;
    for (bool capital = true; const char c : key) {
        if (c != '_') name += capital ? char(c - 32) : c;
        capital = c == '_';
    }
    name += "Master";
    return name + '.' + name;
}

}  // namespace pelmora

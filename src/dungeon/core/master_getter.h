#pragma once
#include <functional>
#include <span>

#include "base/random.h"
#include "dungeon/core/player_exp_table.h"
#include "masterdata/alias.h"
#include "masterdata/dungeon.h"
#include "masterdata/enemy.h"
#include "masterdata/floor.h"
#include "masterdata/game_setting.h"
#include "masterdata/help.h"
#include "masterdata/item.h"
#include "masterdata/trap.h"

namespace pelmora {

// The tables that a run reads, whole and in their order; whoever owns the rows fills them in.
struct MasterTables {
    const GameSettingMasterDungeon* Setting = nullptr;
    std::span<const PlayerExpMaster> PlayerExps;
    std::span<const EnemyMaster> Enemies;
    std::span<const ItemMaster> Items;
    std::span<const TrapMaster> Traps;
    std::span<const TipsMaster> Tips;
    std::span<const DungeonMaster> Dungeons;
    std::span<const FloorMaster> Floors;
    std::span<const FloorSettingMaster> FloorSettings;
    std::span<const FloorEnemyMaster> FloorEnemies;
    std::span<const FloorItemMaster> FloorItems;
    std::span<const FloorTrapMaster> FloorTraps;
    std::span<const EnemyDropItemMaster> EnemyDropItems;
    std::span<const AliasMaster> Aliases;
};

class MasterGetter {
public:
    explicit MasterGetter(const MasterTables& tables) : Tables(tables), _playerExpTable(tables.PlayerExps) {}
    const MasterTables Tables;
    const pelmora::PlayerExpTable& PlayerExpTable() const { return _playerExpTable; }

    // Null when there is no such row.
    const EnemyMaster* FindEnemyMaster(int32_t id) const;
    const ItemMaster* FindItemMaster(int32_t id) const;
    const TrapMaster* FindTrapMaster(int32_t id) const;
    const TipsMaster* FindTipsMaster(int32_t id) const;
    const FloorMaster* FindFloorMaster(int32_t id) const;
    const ItemMaster* FindGoldItemMaster() const;
    const ItemMaster* RandomChooseItemMasterForMimic(RandomBase& random) const;
    const FloorSettingMaster& GetFloorSettingMasterOrDefault(int32_t floorId) const;
    std::vector<const FloorItemMaster*> CollectFloorItemMasters(int32_t floorId, bool isExcludeDungeonEscapeItem) const;
    std::vector<const FloorTrapMaster*> CollectFloorTrapMasters(int32_t floorId) const;
    std::vector<const FloorEnemyMaster*> CollectFloorEnemyMasters(std::span<const int32_t> floorIds) const;
    std::vector<const ItemMaster*> CollectItemMasters(std::span<const int32_t> floorIds) const;
    std::vector<const EnemyDropItemMaster*> CollectEnemyDropItemMasters(int32_t enemyId) const;

private:
    pelmora::PlayerExpTable _playerExpTable;
};

// The false names of this run's unidentified kinds.
class AliasMaker {
public:
    AliasMaker(const MasterTables& tables, RandomBase& random);
    std::string GetAlias(const ItemMaster& item) const;
};

}  // namespace pelmora

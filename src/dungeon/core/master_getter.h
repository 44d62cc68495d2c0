#pragma once
#include <map>
#include <span>

#include "base/random.h"
#include "dungeon/core/player_exp_table.h"
#include "masterdata/floor.h"
#include "masterdata/master_repository.h"

namespace pelmora {

// Looks up what a run needs, by floor and by kind.
class MasterGetter {
public:
    explicit MasterGetter(const MasterRepository& masters) : Masters(masters), _playerExpTable(masters.PlayerExps()) {}
    const MasterRepository& Masters;
    const pelmora::PlayerExpTable& PlayerExpTable() const { return _playerExpTable; }

    const EnemyMaster* FindEnemyMaster(int32_t id) const { return Masters.GetEnemy(id); }
    const ItemMaster* FindItemMaster(int32_t id) const { return Masters.GetItem(id); }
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

// The aliases of this run's unidentified item kinds.
class AliasMaker {
public:
    AliasMaker(const MasterRepository& masters, RandomBase& random);
    std::string GetAlias(const ItemMaster& item) const;

private:
    std::map<int32_t, std::string> _aliases;  // by the item's id
};

}  // namespace pelmora

#include "dungeon/core/master_getter.h"

#include <algorithm>

namespace pelmora {

namespace {
template <class Row>
const Row* Find(std::span<const Row> rows, int32_t id) {
    const auto found = std::ranges::find_if(rows, [&](const Row& row) { return row.Id == id; });
    return found == rows.end() ? nullptr : &*found;
}
}  // namespace

const EnemyMaster* MasterGetter::FindEnemyMaster(int32_t id) const { return Find(Tables.Enemies, id); }
const ItemMaster* MasterGetter::FindItemMaster(int32_t id) const { return Find(Tables.Items, id); }
const TrapMaster* MasterGetter::FindTrapMaster(int32_t id) const { return Find(Tables.Traps, id); }
const TipsMaster* MasterGetter::FindTipsMaster(int32_t id) const { return Find(Tables.Tips, id); }
const FloorMaster* MasterGetter::FindFloorMaster(int32_t id) const { return Find(Tables.Floors, id); }

const ItemMaster* MasterGetter::FindGoldItemMaster() const { return nullptr; }
const ItemMaster* MasterGetter::RandomChooseItemMasterForMimic(RandomBase&) const { return nullptr; }
const FloorSettingMaster& MasterGetter::GetFloorSettingMasterOrDefault(int32_t) const {
    static const FloorSettingMaster none;
    return none;
}
std::vector<const FloorItemMaster*> MasterGetter::CollectFloorItemMasters(int32_t, bool) const { return {}; }
std::vector<const FloorTrapMaster*> MasterGetter::CollectFloorTrapMasters(int32_t) const { return {}; }
std::vector<const FloorEnemyMaster*> MasterGetter::CollectFloorEnemyMasters(std::span<const int32_t>) const { return {}; }
std::vector<const ItemMaster*> MasterGetter::CollectItemMasters(std::span<const int32_t>) const { return {}; }
std::vector<const EnemyDropItemMaster*> MasterGetter::CollectEnemyDropItemMasters(int32_t) const { return {}; }

AliasMaker::AliasMaker(const MasterTables&, RandomBase&) {}
std::string AliasMaker::GetAlias(const ItemMaster&) const { return {}; }

}  // namespace pelmora

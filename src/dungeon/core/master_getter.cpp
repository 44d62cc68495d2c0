#include "dungeon/core/master_getter.h"

namespace pelmora {

const ItemMaster* MasterGetter::FindGoldItemMaster() const {
    return nullptr;
}
const ItemMaster* MasterGetter::RandomChooseItemMasterForMimic(RandomBase&) const {
    return nullptr;
}
const FloorSettingMaster& MasterGetter::GetFloorSettingMasterOrDefault(int32_t) const {
    static const FloorSettingMaster none;
    return none;
}
std::vector<const FloorItemMaster*> MasterGetter::CollectFloorItemMasters(int32_t, bool) const {
    return {};
}
std::vector<const FloorTrapMaster*> MasterGetter::CollectFloorTrapMasters(int32_t) const {
    return {};
}
std::vector<const FloorEnemyMaster*> MasterGetter::CollectFloorEnemyMasters(std::span<const int32_t>) const {
    return {};
}
std::vector<const ItemMaster*> MasterGetter::CollectItemMasters(std::span<const int32_t>) const {
    return {};
}
std::vector<const EnemyDropItemMaster*> MasterGetter::CollectEnemyDropItemMasters(int32_t) const {
    return {};
}

AliasMaker::AliasMaker(const MasterRepository&, RandomBase&) {}
std::string AliasMaker::GetAlias(const ItemMaster&) const {
    return {};
}

}  // namespace pelmora

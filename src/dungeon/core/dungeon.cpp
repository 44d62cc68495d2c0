#include "dungeon/core/dungeon.h"

#include "dungeon/core/master_getter.h"
#include "masterdata/item_category.h"

namespace pelmora {

FloorType Dungeon::GetFloorType() const {
    if (FloorNumber == Master.FloorCount) return FloorType::Bottom;
    const bool isBossNext = Master.BossFloor && FloorNumber == *Master.BossFloor - 1;
    return IsBossRush() || isBossNext ? FloorType::BeforeBoss : FloorType::Normal;
}
bool Dungeon::IsFixedFloor(const MasterGetter& masters) const {
    return masters.GetFloorSettingMasterOrDefault(FloorId()).FixedFloorId.has_value();
}
int32_t Dungeon::CurseProbability(ItemCategoryType type) const {
    switch (type) {
        case ItemCategoryType::Weapon:
        case ItemCategoryType::Shield:
            return Master.WeaponAndShieldCurseProbability;
        case ItemCategoryType::Accessory:
            return Master.AccessoryCurseProbability;
        default:
            return 0;
    }
}

}  // namespace pelmora

#include "dungeon/core/dungeon.h"

namespace pelmora {

FloorType Dungeon::GetFloorType() const {
    return FloorNumber == Master.FloorCount ? FloorType::Bottom : FloorType::Normal;
}
bool Dungeon::IsFixedFloor(const MasterGetter&) const {
    return false;
}
int32_t Dungeon::CurseProbability(ItemCategoryType) const {
    return 0;
}

}  // namespace pelmora

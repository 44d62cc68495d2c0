#include "dungeon/skills/item_identification.h"

namespace pelmora {

bool IsIdentified(ItemIdentificationType, ItemCategoryType) {
    return true;
}
void ItemIdentificationManager::Identify(int32_t) {}
bool ItemIdentificationManager::IsIdentified(int32_t) const {
    return false;
}

}  // namespace pelmora

#include "dungeon/skills/items/item_identification.h"

#include <algorithm>

namespace pelmora {

bool IsIdentified(ItemIdentificationType flags, ItemCategoryType type) {
    using enum ItemIdentificationType;
    constexpr ItemIdentificationType kByCategory[] = {None,  Weapon, Shield, Arrow,    Food, Potion,
                                                      Magic, Wand,   Gold,   Accessory};  // others are always known
    const auto category = std::size_t(type);
    return category >= std::size(kByCategory) || HasFlag(flags, kByCategory[category]);
}

void ItemIdentificationManager::Identify(int32_t masterId) {
    if (IsIdentified(masterId)) return;
    _ids.push_back(masterId);
    ObserveIdentify.OnNext(masterId);
}
bool ItemIdentificationManager::IsIdentified(int32_t masterId) const {
    return std::ranges::find(_ids, masterId) != _ids.end();
}

}  // namespace pelmora

#include "masterdata/owned_item.h"

#include "masterdata/item.h"
#include "masterdata/master_repository.h"

namespace pelmora {

namespace {

std::optional<int32_t> Strength(const Item& item, ItemCategoryType type) {
    const auto* master = item.ItemMaster();
    if (master->Type != type) return {};
    return std::max(0, item.Value + master->Strength);
}

}  // namespace

const ItemMaster* Item::ItemMaster() const {
    return _masters->GetItem(ItemMasterId);
}
std::optional<int32_t> Item::Offense() const {
    return Strength(*this, ItemCategoryType::Weapon);
}
std::optional<int32_t> Item::Defense() const {
    return Strength(*this, ItemCategoryType::Shield);
}

}  // namespace pelmora

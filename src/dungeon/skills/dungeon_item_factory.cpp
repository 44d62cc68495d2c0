#include "dungeon/skills/dungeon_item.h"

namespace pelmora {

ItemRef DungeonItemFactory::CreateWithValue(const ItemMaster& master, int32_t value,
                                            std::optional<BonusAbility> bonus) {
    return std::make_shared<DungeonItem>(ItemIdCounter++, master, std::move(bonus), value);
}
ItemRef DungeonItemFactory::Create(const ItemMaster&, const DungeonMaster&, int32_t, RandomBase&) {
    return nullptr;
}
ItemRef DungeonItemFactory::Create(const ItemMaster&, std::optional<BonusAbility>, RandomBase&) {
    return nullptr;
}
ItemRef DungeonItemFactory::CreateFromItem(const Item&, const ItemMaster&) {
    return nullptr;
}
ItemRef DungeonItemFactory::CreateFromInterruptionData(const ItemInterruptionData&, const ItemMaster&) {
    return nullptr;
}

}  // namespace pelmora

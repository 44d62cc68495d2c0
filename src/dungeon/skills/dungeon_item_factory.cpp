#include "dungeon/skills/dungeon_item.h"
#include "masterdata/dungeon.h"

namespace pelmora {

ItemRef DungeonItemFactory::CreateWithValue(const ItemMaster& master, int32_t value,
                                            std::optional<BonusAbility> bonus) {
    return std::make_shared<DungeonItem>(ItemIdCounter++, master, std::move(bonus), value);
}
ItemRef DungeonItemFactory::Create(const ItemMaster& master, const DungeonMaster& dungeon, int32_t floor,
                                   RandomBase& random) {
    return Create(master, dungeon.LotteryAbility(master, floor, random), random);
}
ItemRef DungeonItemFactory::Create(const ItemMaster& master, std::optional<BonusAbility> bonus, RandomBase& random) {
    const int32_t value = master.CalcItemValue(0, random);
    return CreateWithValue(master, value, std::move(bonus));
}
ItemRef DungeonItemFactory::CreateFromItem(const Item&, const ItemMaster&) {
    return nullptr;
}
ItemRef DungeonItemFactory::CreateFromInterruptionData(const ItemInterruptionData&, const ItemMaster&) {
    return nullptr;
}

}  // namespace pelmora

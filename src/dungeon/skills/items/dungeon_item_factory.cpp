#include "dungeon/skills/items/dungeon_item.h"
#include "masterdata/dungeon.h"
#include "masterdata/master_repository.h"
#include "masterdata/skill_type.h"

namespace pelmora {

namespace {
// Escape items are always identified: using one by mistake would end the run.
ItemRef Make(int32_t id, const ItemMaster& master, int32_t value, std::optional<BonusAbility> bonus,
             ItemIdentificationType flags, const AliasMaker* aliases) {
    auto item = std::make_shared<DungeonItem>(id, master, std::move(bonus), value);
    if (!IsIdentified(flags, master.Type) && !item->HasSkill(SkillType::EscapeDungeon))
        item->SetUnidentified(ItemIdentificationState::Unidentified, aliases);
    return item;
}
}  // namespace

ItemRef DungeonItemFactory::CreateWithValue(const ItemMaster& master, int32_t value,
                                            std::optional<BonusAbility> bonus) {
    return Make(ItemIdCounter++, master, value, std::move(bonus), IdentificationFlags, Aliases);
}
ItemRef DungeonItemFactory::CreateWithValue(const DungeonItem& item, int32_t value) {
    return Make(ItemIdCounter++, item.Master(), value, item.BonusAbility, ItemIdentificationType::All, Aliases);
}
ItemRef DungeonItemFactory::Create(const ItemMaster& master, const DungeonMaster& dungeon, int32_t floor,
                                   RandomBase& random) {
    return Create(master, dungeon.LotteryAbility(master, floor, random), random);
}
ItemRef DungeonItemFactory::Create(const ItemMaster& master, std::optional<BonusAbility> bonus, RandomBase& random) {
    const int32_t value = master.CalcItemValue(0, random);
    return CreateWithValue(master, value, std::move(bonus));
}

ItemRef DungeonItemFactory::CreateFromItem(const Item& item, const ItemMaster& master) {
    auto made = Make(item.Id, master, item.Value, item.BonusAbility, IdentificationFlags, Aliases);
    made->IsCursed = item.IsCursed;
    return made;
}
ItemRef DungeonItemFactory::CreateFromInterruptionData(const ItemInterruptionData& data, const ItemMaster& master) {
    auto item = Make(data.Item.Id, master, data.Item.Value, data.Item.BonusAbility, ItemIdentificationType::All, {});
    if (data.ItemIdentificationState != ItemIdentificationState::IdentifiedDirectly)
        item->SetUnidentified(data.ItemIdentificationState, Aliases);
    item->MimicEnemyId = data.MimicEnemyId;
    item->IsCursed = data.Item.IsCursed;
    item->TemporaryAbility = data.TemporaryAbility;
    return item;
}
std::vector<ItemRef> DungeonItemFactory::CreateFromInterruptionData(const std::vector<ItemInterruptionData>& all,
                                                                    const MasterRepository& masters) {
    std::vector<ItemRef> items;
    for (const auto& data : all)
        if (const auto* master = masters.GetItem(data.Item.ItemMasterId))
            items.push_back(CreateFromInterruptionData(data, *master));
    return items;
}

}  // namespace pelmora

#include "dungeon/core/master_getter.h"

#include <algorithm>

#include "base/format.h"
#include "dungeon/core/lists.h"
#include "masterdata/alias.h"
#include "masterdata/enemy.h"
#include "masterdata/item.h"
#include "texts/terms/dungeon_page.h"

namespace pelmora {

const ItemMaster* MasterGetter::FindGoldItemMaster() const {
    const auto gold = std::ranges::find(Masters.Items(), ItemCategoryType::Gold, &ItemMaster::Type);
    return gold == Masters.Items().end() ? nullptr : &*gold;
}
const ItemMaster* MasterGetter::RandomChooseItemMasterForMimic(RandomBase& random) const {
    std::vector<const ItemMaster*> all;
    for (const ItemMaster& item : Masters.Items())
        if (item.Type <= ItemCategoryType::Accessory && item.Type != ItemCategoryType::Arrow &&
            item.Type != ItemCategoryType::Gold)
            all.push_back(&item);
    return Choose(all, random);
}

const FloorSettingMaster& MasterGetter::GetFloorSettingMasterOrDefault(int32_t floorId) const {
    static const FloorSettingMaster kEmptyRoom{
        .FloorRowSize = 6, .FloorColSize = 6, .FloorRoomMinCount = 1, .FloorRoomMaxCount = 1, .IsSpotlight = true};
    const auto* floor = Masters.GetFloor(floorId);
    const auto* setting = floor ? Masters.GetFloorSetting(floor->SettingId) : nullptr;
    return setting ? *setting : kEmptyRoom;
}

namespace {

// The rows of the given settings that can be drawn, in the table's order.
template <class Row>
std::vector<const Row*> Collect(const std::vector<Row>& rows, std::span<const int32_t> settingIds) {
    std::vector<const Row*> found;
    for (const Row& row : rows)
        if (row.Probability > 0 && std::ranges::find(settingIds, row.SettingId) != settingIds.end())
            found.push_back(&row);
    return found;
}

// Of every floor that there is.
std::vector<int32_t> SettingIds(const MasterRepository& masters, std::span<const int32_t> floorIds,
                                std::optional<int32_t> FloorMaster::* own) {
    std::vector<int32_t> ids;
    for (const int32_t id : floorIds)
        if (const auto* floor = masters.GetFloor(id)) ids.push_back((floor->*own).value_or(floor->SettingId));
    return ids;
}

}  // namespace

std::vector<const FloorItemMaster*> MasterGetter::CollectFloorItemMasters(int32_t floorId,
                                                                          bool isExcludeDungeonEscapeItem) const {
    auto rows = Collect(Masters.FloorItems(), SettingIds(Masters, {&floorId, 1}, &FloorMaster::FloorItemSettingId));
    if (isExcludeDungeonEscapeItem)
        std::erase_if(rows, [](const auto* row) { return row->ItemMaster()->HasDungeonEscapeSkill(); });
    return rows;
}
std::vector<const FloorTrapMaster*> MasterGetter::CollectFloorTrapMasters(int32_t floorId) const {
    return Collect(Masters.FloorTraps(), SettingIds(Masters, {&floorId, 1}, &FloorMaster::FloorTrapSettingId));
}
std::vector<const FloorEnemyMaster*> MasterGetter::CollectFloorEnemyMasters(std::span<const int32_t> floorIds) const {
    return Collect(Masters.FloorEnemies(), SettingIds(Masters, floorIds, &FloorMaster::FloorEnemySettingId));
}
std::vector<const ItemMaster*> MasterGetter::CollectItemMasters(std::span<const int32_t> floorIds) const {
    std::vector<const ItemMaster*> items;
    for (const auto* row :
         Collect(Masters.FloorItems(), SettingIds(Masters, floorIds, &FloorMaster::FloorItemSettingId)))
        items.push_back(row->ItemMaster());
    return Distinct(items);
}
std::vector<const EnemyDropItemMaster*> MasterGetter::CollectEnemyDropItemMasters(int32_t enemyId) const {
    std::vector<const EnemyDropItemMaster*> rows;
    for (const auto& row : Masters.EnemyDropItems())
        if (row.EnemyId == enemyId && row.Probability > 0) rows.push_back(&row);
    return rows;
}

// ── false names

namespace {
// The format of an alias; null for categories that are always identified.
const std::string* FindAliasFormat(ItemCategoryType type) {
    using Texts = TermDefinition::DungeonPage;
    switch (type) {
        case ItemCategoryType::Potion:
            return &Texts::AliasOfPotionFormat();
        case ItemCategoryType::Magic:
            return &Texts::AliasOfMagicFormat();
        case ItemCategoryType::Wand:
            return &Texts::AliasOfWandFormat();
        case ItemCategoryType::Accessory:
            return &Texts::AliasOfAccessoryFormat();
        default:
            return nullptr;
    }
}
}  // namespace

AliasMaker::AliasMaker(const MasterRepository& masters, RandomBase& random) {
    if (masters.Aliass().empty()) return;
    auto names = masters.Aliass()[0].Aliases;
    Shuffle(names, random);
    int32_t next = 0;
    const auto count = int32_t(names.size());
    for (const ItemMaster& item : masters.Items()) {
        if (count == 0 || !FindAliasFormat(item.Type)) continue;
        const int32_t round = next / count;  // the names may be fewer than the kinds
        _aliases[item.Id] = names[std::size_t(next++ % count)] + (round > 0 ? std::to_string(round) : "");
    }
}
std::string AliasMaker::GetAlias(const ItemMaster& item) const {
    const auto alias = _aliases.find(item.Id);
    return alias == _aliases.end() ? item.Name : Format(*FindAliasFormat(item.Type), alias->second);
}

}  // namespace pelmora

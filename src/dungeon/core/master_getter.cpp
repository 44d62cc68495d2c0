#include "dungeon/core/master_getter.h"

#include <algorithm>

#include "dungeon/skills/skill_base.h"
#include "masterdata/enemy.h"
#include "masterdata/item.h"
#include "masterdata/trap.h"

namespace pelmora {

const ItemMaster* MasterGetter::FindGoldItemMaster() const {
    return nullptr;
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

// A skill without a row in src/dungeon/skills does nothing yet. What carries one stays out of every lottery until then.
bool IsReady(const std::optional<Skill>& skill) {
    return !skill || SkillFactory::Find(skill->Id).Id == skill->Id;
}

// The rows of the given settings that can be drawn, in the table's order.
template <class Row, class Test>
std::vector<const Row*> Collect(const std::vector<Row>& rows, std::span<const int32_t> settingIds, Test test) {
    std::vector<const Row*> found;
    for (const Row& row : rows)
        if (row.Probability > 0 && std::ranges::find(settingIds, row.SettingId) != settingIds.end() && test(row))
            found.push_back(&row);
    return found;
}

// Of every floor that there is.
std::vector<int32_t> SettingIds(const MasterRepository& masters, std::span<const int32_t> floorIds,
                                std::optional<int32_t> FloorMaster::*own) {
    std::vector<int32_t> ids;
    for (const int32_t id : floorIds)
        if (const auto* floor = masters.GetFloor(id)) ids.push_back((floor->*own).value_or(floor->SettingId));
    return ids;
}

}  // namespace

std::vector<const FloorItemMaster*> MasterGetter::CollectFloorItemMasters(int32_t floorId,
                                                                          bool isExcludeDungeonEscapeItem) const {
    return Collect(Masters.FloorItems(), SettingIds(Masters, {&floorId, 1}, &FloorMaster::FloorItemSettingId),
                   [&](const auto& row) {
                       const auto* item = row.ItemMaster();
                       return item && IsReady(item->Skill) &&
                              !(isExcludeDungeonEscapeItem && item->HasDungeonEscapeSkill());
                   });
}
std::vector<const FloorTrapMaster*> MasterGetter::CollectFloorTrapMasters(int32_t floorId) const {
    return Collect(Masters.FloorTraps(), SettingIds(Masters, {&floorId, 1}, &FloorMaster::FloorTrapSettingId),
                   [&](const auto& row) {
                       const auto* trap = Masters.GetTrap(row.TrapId);
                       return trap && IsReady(trap->Skill);
                   });
}
std::vector<const FloorEnemyMaster*> MasterGetter::CollectFloorEnemyMasters(std::span<const int32_t> floorIds) const {
    return Collect(Masters.FloorEnemies(), SettingIds(Masters, floorIds, &FloorMaster::FloorEnemySettingId),
                   [&](const auto& row) {
                       const auto* enemy = row.EnemyMaster();
                       return enemy && IsReady(enemy->Skill);
                   });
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

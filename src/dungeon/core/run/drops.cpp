#include "dungeon/core/run/drops.h"

#include "dungeon/actors/player.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/run_texts.h"
#include "masterdata/game_setting.h"

namespace pelmora {

void AcquiredItem(const DungeonItem& item, MainSystem& sys) {
    if (!sys.Dungeon().IsPuzzle()) sys.AchievementRecorder.AcquiredItem(item.MasterId());
}
bool AddPlayerItem(ItemRef item, MainSystem& sys) {
    if (!sys.Player().AddItem(item)) return false;
    AcquiredItem(*item, sys);
    return true;
}

// On the free cell nearest to it, at most two away.
bool DropItemToFloor(FieldItemRef item, Loc loc, MainSystem& sys) {
    std::vector<Loc> cells;
    for (int32_t row = -2; row <= 2; row++)
        for (int32_t col = -2; col <= 2; col++) cells.push_back(loc + Loc{row, col});
    std::ranges::stable_sort(cells, {}, [&](Loc cell) { return cell.SquareDistance(loc); });
    const auto free = std::ranges::find_if(cells, [&](Loc cell) { return CanPlaceItem(cell, sys); });
    if (free == cells.end()) {
        sys.Message(RunTexts::LostDropItemFormat, item->Item->DisplayNameWithColor());
        RemoveFieldItem(item, sys);
        return false;
    }
    item->Loc = *free;
    if (std::ranges::find(sys.FieldItems, item) == sys.FieldItems.end()) sys.FieldItems.push_back(std::move(item));
    return true;
}
bool DropItemToFloor(ItemRef item, Loc loc, MainSystem& sys) {
    return DropItemToFloor(
        FieldItemContentModel::CreateWithDiscovered(std::move(item), loc, sys.Player().IsBlindness()), loc, sys);
}
bool DropItemToFloor(int32_t itemMasterId, int32_t value, Loc loc, MainSystem& sys) {
    const auto* master = sys.MasterGetter().FindItemMaster(itemMasterId);
    return master && DropItemToFloor(sys.ItemFactory.CreateWithValue(*master, value), loc, sys);
}

// ── what the fallen leave

ItemRef ChooseDropItemOrNull(const EnemyMaster& enemy, MainSystem& sys) {
    std::optional<int32_t> itemId;
    if (enemy.DropItemTableType == EnemyDropItemTableType::EnemyDropItemMaster) {
        const auto* row = Utils::ChooseRow(sys.MasterGetter().CollectEnemyDropItemMasters(enemy.Id), sys.Random());
        if (row) itemId = row->ItemId;
    } else if (enemy.ItemDropFloorCount > 0) {
        const auto* dungeon = enemy.DropItemTableDungeonMasterId
                                  ? enemy.DropItemTableDungeonMaster()
                                  : sys.DungeonSettingMaster().EnemyDropItemDungeonMaster();
        const auto* floor = dungeon ? dungeon->FloorMaster() : nullptr;
        if (!floor) return nullptr;
        auto rows = sys.MasterGetter().CollectFloorItemMasters(floor->Id + enemy.ItemDropFloorCount - 1,
                                                               sys.Dungeon().IsExcludeDungeonEscapeItemInEnemyDrop());
        std::erase_if(rows, [](const auto* row) { return row->ItemMaster()->Type == ItemCategoryType::Feed; });
        if (const auto* row = Utils::ChooseRow(rows, sys.Random())) itemId = row->ItemId;
    }
    const auto* master = itemId ? sys.MasterGetter().FindItemMaster(*itemId) : nullptr;
    return master ? sys.ItemFactory.Create(*master, sys.Dungeon().Master, sys.Dungeon().FloorNumber, sys.Random())
                  : nullptr;
}

bool DropItemFromProbability(const EnemyMaster& enemy, Loc loc, int32_t bonus, bool isPromised, MainSystem& sys) {
    if (!isPromised && !sys.IsFire(enemy.ItemDropProbability + bonus)) return false;
    const auto item = ChooseDropItemOrNull(enemy, sys);
    if (!item) return false;
    if (sys.Player().ItemIdentificationManager.IsIdentified(item->MasterId())) item->IdentifyIndirectly();
    return DropItemToFloor(item, loc, sys);
}

// The crystal's value is its enemy's picture, which rises out of it when it is used.
bool DropCrystalFromProbability(const EnemyMaster& enemy, Loc loc, bool isPromised, MainSystem& sys) {
    if (!enemy.DropCrystal || !(isPromised || sys.IsFire(enemy.DropCrystal->Probability)) ||
        !DropItemToFloor(enemy.DropCrystal->ItemMasterId, enemy.ImageId, loc, sys))
        return false;
    if (!sys.Dungeon().IsBossRush()) sys.AchievementRecorder.IncreaseCrystalCroppedCount(enemy.Id);
    return true;
}
bool StepEnemyCrystalDropCountdown(MainSystem& sys) {
    const auto& counts = sys.DungeonSettingMaster().EnemyCrystalDropCountdownCounts;
    sys.EnemyCrystalDropCountdownCounter++;
    return !sys.Dungeon().IsPuzzle() && std::ranges::count(counts, sys.EnemyCrystalDropCountdownCounter) > 0;
}

}  // namespace pelmora

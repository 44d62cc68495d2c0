/*
 * Puts items into the player's bag or on the floor and records what was acquired. The
 * DropItemToFloor overloads build on one another: a master id becomes an item, an item becomes a
 * floor item, and the last step looks for a free cell. Their result is false when nothing ended up
 * on the floor.
 */
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/run_texts.h"

namespace pelmora {

void MainSystem::AcquiredItem(const DungeonItem& item) {
    if (!_dungeon->IsPuzzle()) AchievementRecorder.AcquiredItem(item.MasterId());
}
bool MainSystem::AddPlayerItem(ItemRef item) {
    if (!_player->AddItem(item)) return false;
    AcquiredItem(*item);
    return true;
}

// On the free cell nearest to it, at most two away.
bool MainSystem::DropItemToFloor(FieldItemRef item, Loc loc) {
    std::vector<Loc> cells;
    for (int32_t row = -2; row <= 2; row++)
        for (int32_t col = -2; col <= 2; col++) cells.push_back(loc + Loc{row, col});
    // The target cell itself is nearest and comes first. The sort is stable, so equally distant
    // cells stay in row-then-column order and the same floor gives the same cell.
    std::ranges::stable_sort(cells, {}, [&](Loc cell) { return cell.SquareDistance(loc); });
    const auto free = std::ranges::find_if(cells, [&](Loc cell) { return CanPlaceItem(cell); });
    // With none of the 25 cells free the item is lost; one that already lay on the floor leaves
    // FieldItems as well.
    if (free == cells.end()) {
        Message(RunTexts::LostDropItemFormat, item->Item->DisplayNameWithColor());
        RemoveFieldItem(item);
        return false;
    }
    item->Loc = *free;
    // A floor item that is merely being moved is in the list already and must not be entered
    // twice.
    if (std::ranges::find(FieldItems, item) == FieldItems.end()) FieldItems.push_back(std::move(item));
    return true;
}
bool MainSystem::DropItemToFloor(ItemRef item, Loc loc) {
    return DropItemToFloor(FieldItemContentModel::CreateWithDiscovered(std::move(item), loc, _player->IsBlindness()),
                           loc);
}
bool MainSystem::DropItemToFloor(int32_t itemMasterId, int32_t value, Loc loc) {
    const auto* master = _masterGetter->FindItemMaster(itemMasterId);
    return master && DropItemToFloor(ItemFactory.CreateWithValue(*master, value), loc);
}

}  // namespace pelmora

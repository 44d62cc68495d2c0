#pragma once
#include <vector>

#include "dungeon/core/run/dungeon_dialogs.h"
#include "tasks/bindable.h"
#include "tasks/events.h"
#include "ui/bindable_list.h"

namespace pelmora {

// A row of the baggage or of the crystals. The name is the one that the player knows the item by.
struct DungeonItemSelectionContentModel : BindableBase, ILastingRow {
    DungeonItemSelectionContentModel(ItemRef item, bool isEquipped, bool isSelected = false);
    int32_t RowId() const override;
    ItemRef Item;
    bool IsEquipped, IsSelected;        // a selected row blinks
    std::string ItemName, Description;  // only crystals have a description
};

class DungeonItemSelectionDialogModel : public BindableBase {
public:
    DungeonItemSelectionDialogModel(Player& player, DungeonItemSelectionDialogResult last);
    const DungeonItemSelectionDialogResult Last;  // it opens as it was left
    Property<bool> IsCrystal;
    Property<std::vector<std::shared_ptr<DungeonItemSelectionContentModel>>> ContentModels;
    std::string ItemCount, CrystalCount;  // as "carried/capacity"

    void SetIsCrystal(bool isCrystal);
    void SortItems();  // the baggage, whichever tab is shown

private:
    void Invalidate();
    Player& _player;
};

}  // namespace pelmora

#pragma once
#include <vector>

#include "dungeon/core/run/dungeon_dialogs.h"
#include "tasks/bindable.h"
#include "tasks/events.h"

namespace pelmora {

// A row of the bag or of the crystals. The name is the one that the player knows the item by.
struct DungeonItemSelectionContentModel : BindableBase {
    DungeonItemSelectionContentModel(ItemRef item, bool isEquipped, bool isSelected = false);
    ItemRef Item;
    bool IsEquipped, IsSelected;        // pointed out
    std::string ItemName, Description;  // crystals tell what they do
};

class DungeonItemSelectionDialogModel : public BindableBase {
public:
    DungeonItemSelectionDialogModel(Player& player, bool isCrystal, float scrollPosition);
    const float ScrollPosition;  // 1 is the top
    Property<bool> IsCrystal;
    Property<std::vector<std::shared_ptr<DungeonItemSelectionContentModel>>> ContentModels;
    std::string ItemCount, CrystalCount;  // of what can be carried

    void SetIsCrystal(bool isCrystal);
    void SortItems();  // the bag, whichever tab is shown

private:
    void Invalidate();
    Player& _player;
};

}  // namespace pelmora

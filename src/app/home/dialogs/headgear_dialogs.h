#pragma once
#include "app/dungeonpage/render_character_view.h"
#include "app/storehouse/item_row.h"

namespace pelmora {

class MasterRepository;

struct HeadgearSelectionContentModel : ItemButtonRowModel {
    HeadgearSelectionContentModel(const ItemMaster& item, bool isEquipped)
        : ItemButtonRowModel(item, isEquipped), Item(item), IsEquipped(isEquipped) {}
    const ItemMaster& Item;
    const bool IsEquipped;
};

// The headgear that the player owns for one character. Closes once a piece is put on or taken off.
class HeadgearSelectionDialogModel : public BindableBase {
public:
    HeadgearSelectionDialogModel(ItemModel& items, int32_t characterId);
    const int32_t SelectedCharacterMasterId;
    Property<std::vector<std::shared_ptr<HeadgearSelectionContentModel>>> ContentModels;
    void EquipHeadgear(const ItemMaster& item);
    void RemoveHeadgear();

private:
    void Invalidate();
    ItemModel& _items;
};

// One headgear on its character. Answers true to equip it.
struct HeadgearDetailDialogModel : BindableBase {
    HeadgearDetailDialogModel(const MasterRepository& masters, const ItemMaster& item, int32_t characterId);
    const ItemMaster& Item;
    std::string EffectiveText;                                  // a line for each ability
    std::shared_ptr<RenderCharacterViewModel> RenderCharacter;  // null when the item is no headgear
};

}  // namespace pelmora

// The baggage and the storehouse, on two tabs. Gives no result.
#pragma once
#include "app/storehouse/item_row.h"
#include "base/fraction.h"
#include "gamemodels/item_storage_type.h"
#include "masterdata/owned_item.h"

namespace pelmora {

class CharacterModel;
class ItemModel;

struct HomeItemSelectionContentModel : ItemRowModel, ILastingRow {
    HomeItemSelectionContentModel(const pelmora::Item& item, bool isEquipped);
    int32_t RowId() const override { return Item.Id; }
    const pelmora::Item Item;
    Property<bool> Selected;
};

class HomeItemSelectionDialogModel : public BindableBase {
public:
    HomeItemSelectionDialogModel(ItemModel& itemModel, const CharacterModel& characterModel, ItemStorageType place);

    Property<ItemStorageType> SelectionType;
    Property<Fraction<int32_t>> BaggageItemCount, StorehouseItemCount;  // of their capacities
    Property<std::vector<std::shared_ptr<HomeItemSelectionContentModel>>> ContentModels;
    Property<int32_t> SelectedCount;
    Property<bool> IsAllSelected;  // the check box: it sets every row, and doesn't follow them

    void Invalidate();  // new rows, none of them selected
    void UpdateCounts();
    void ChangeSelectionType(ItemStorageType place);
    void SortItems();
    std::vector<Item> GetSelectedItems() const;

private:
    ItemModel& _itemModel;
    const CharacterModel& _characterModel;
    Scope _rowSubscriptions;
};

}  // namespace pelmora

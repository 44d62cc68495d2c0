// The gold shop and the medal shop. Both answer a ShopNavigationType.
#pragma once
#include "app/storehouse/item_row.h"
#include "app/storehouse/shop_navigation_type.h"
#include "masterdata/shop.h"
#include "savedata/inventory.h"

namespace pelmora {

class ItemModel;
class ShopModel;

struct ShopContentModel : ItemRowModel, ILastingRow {
    ShopContentModel(const ShopModel& shop, const ShopMaster& row);
    int32_t RowId() const override { return Master.Id; }
    const ShopMaster& Master;
    const bool IsNew;
    bool IsLimited = false;
};

// Keeps the rows and the balance current while it is shown, and records the lineup as seen afterwards.
class ShopDialogModelBase : public DisposeOnDetachingBindableBase {
public:
    Property<std::vector<std::shared_ptr<ShopContentModel>>> ContentModels;
    Property<int32_t> Balance;  // of the shop's currency

protected:
    ShopDialogModelBase(ShopModel& shop, ShopMasterType type, const ItemHolder<int32_t>& purse)
        : _shop(shop), _type(type), _purse(purse) {}
    void OnFirstAttaching() override;
    void OnLastDetaching() override;

private:
    void CreateContentModels();
    ShopModel& _shop;
    const ShopMasterType _type;
    const ItemHolder<int32_t>& _purse;
};

struct ShopDialogModel final : ShopDialogModelBase {
    ShopDialogModel(ShopModel& shop, const ItemModel& items);
};

struct MedalShopDialogModel final : ShopDialogModelBase {
    MedalShopDialogModel(ShopModel& shop, const ItemModel& items);
};

}  // namespace pelmora

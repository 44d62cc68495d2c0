#pragma once
#include <vector>

#include "base/inventory.h"
#include "gamemodels/child_model_base.h"
#include "savedata/item.h"

namespace pelmora {

struct ItemMaster;
struct ShopMaster;
struct UnlockConditionDungeon;

// What the shops sell.
class ShopModel final : public ChildModelBase {
public:
    using ChildModelBase::ChildModelBase;

    const DictionaryInventory<Item>& BaggageItems() const;
    const ItemHolder<int32_t>& Gold() const;
    const ItemHolder<int32_t>& Medal() const;
    int32_t GetBaggageCapacity(int32_t characterMasterId) const;

    std::vector<const ShopMaster*> GetSellingItems() const;
    const Subject<const std::vector<const ShopMaster*>&>& SellingItemChanged() const { return _sellingItemChanged; }
    bool IsUnlocked(const UnlockConditionDungeon* condition) const;  // null: always
    bool IsAvailablePurchase(const ShopMaster& master) const;
    bool IsNew(const ShopMaster& master) const;  // since the player last left a shop
    bool CanEquipShopItem(const ShopMaster& master) const;
    void UpdateLineup();  // the player has seen what there is

    bool CanBuyItem(int32_t characterMasterId, const ItemMaster& itemMaster) const;  // there is room for it
    bool BuyItem(const ShopMaster& master);                                          // false: it costs too much
    void AddPurchasedShopMasterId(int32_t shopMasterId);

private:
    Subject<const std::vector<const ShopMaster*>&> _sellingItemChanged;
};

}  // namespace pelmora

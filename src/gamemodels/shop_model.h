#pragma once
#include <vector>

#include "gamemodels/child_model_base.h"
#include "tasks/events.h"

namespace pelmora {

struct ItemMaster;
struct ShopMaster;

// What the two shops sell.
class ShopModel final : public ChildModelBase {
public:
    explicit ShopModel(GameModel& parent);

    std::vector<const ShopMaster*> SellingItems() const;
    const Subject<>& SellingItemChanged() const { return _sellingItemChanged; }  // what is sold, or what of it is new
    bool IsAvailablePurchase(const ShopMaster& master) const;                    // not yet bought, if there is but one
    bool IsNew(const ShopMaster& master) const;                                  // since the player last left a shop
    void UpdateLineup();                                                         // marks the current lineup as seen

    bool CanEquipShopItem(const ShopMaster& master) const;                           // somebody can wear this headgear
    bool CanBuyItem(int32_t characterMasterId, const ItemMaster& itemMaster) const;  // there is room for it
    bool BuyItem(const ShopMaster& master);                                          // false: it costs too much
    void Purchase(const ShopMaster& master);                                         // without paying

private:
    Subject<> _sellingItemChanged;
    Scope _scope;
};

}  // namespace pelmora

// Shows what a shop row sells. Answers true when the player wants to buy it.
#pragma once
#include <memory>
#include <string>

#include "tasks/bindable.h"

namespace pelmora {

class GameModel;
class ItemModel;
struct ItemThumbnailContentModel;
struct Price;
struct RenderCharacterViewModel;
struct ShopMaster;

// A price beside what the player has of its currency.
struct Bill {
    Bill(const Price& price, const ItemModel& items);
    bool IsGold;  // else medals
    int32_t Value, Balance;

    int32_t Rest() const { return Balance - Value; }
    std::string PriceText() const;    // in the colour of prices
    std::string BalanceText() const;  // in the negative colour when it is too low
};

struct ShopPurchaseDialogModel : BindableBase {
    ShopPurchaseDialogModel(const GameModel& game, const ShopMaster& row);
    const ShopMaster& Master;
    const pelmora::Bill Bill;
    std::shared_ptr<RenderCharacterViewModel> RenderCharacter;  // wears a weapon, shield or headgear; else null
    std::shared_ptr<ItemThumbnailContentModel> Thumbnail;       // of anything else
    std::string AbilityValueText;
    bool IsWearerLocked = false;  // headgear is sold for medals only once its character is unlocked
};

}  // namespace pelmora

#include "gamemodels/product_model.h"

#include "gamemodels/character_model.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/expedition_model.h"
#include "gamemodels/game_model.h"
#include "gamemodels/item_model.h"
#include "gamemodels/shop_model.h"
#include "masterdata/character.h"
#include "masterdata/dungeon.h"
#include "masterdata/expedition.h"
#include "masterdata/shop.h"

namespace pelmora {

bool ProductModel::BuyItem(const ProductMaster& master) {
    return Payment(master.Price.get(), [&] { Purchase(master); });
}
void ProductModel::Purchase(const ProductMaster& master) {
    if (master.CharacterMaster)
        Parent.CharacterModel->UnlockCharacter(master.CharacterMaster->Id);
    else if (master.DungeonMaster)
        Parent.DungeonModel->UnlockDungeon(master.DungeonMaster->Id);
    else if (master.ExpeditionMaster)
        Parent.ExpeditionModel->UnlockExpedition(master.ExpeditionMaster->Id);
    else if (master.ShopMaster)
        Parent.ShopModel->Purchase(*master.ShopMaster);
}
bool ProductModel::Payment(const Price* price, const std::function<void()>& deliver) {
    if (!price) return false;
    auto& items = *Parent.ItemModel;
    const bool isGold = dynamic_cast<const PriceGold*>(price);
    if ((isGold ? items.Gold() : items.Medal()).Item() < price->Value()) return false;
    Parent.ChangeTogether([&] {
        isGold ? items.AddGold(-price->Value()) : items.AddMedal(-price->Value());
        deliver();
    });
    return true;
}

}  // namespace pelmora

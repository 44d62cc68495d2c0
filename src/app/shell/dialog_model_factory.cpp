#include "app/shell/dialog_model_factory.h"

#include "app/shell/sound_setting_dialog.h"
#include "app/storehouse/home_item_operation_dialog.h"
#include "app/storehouse/home_item_selection_dialog.h"
#include "app/storehouse/selling_dialogs.h"
#include "app/storehouse/shop_dialogs.h"
#include "app/storehouse/shop_purchase_dialog.h"
#include "gamemodels/game_model.h"

namespace pelmora {

// ── title and options

AnyModel DialogModelFactory::CreateSoundSetting() const {
    return std::make_shared<SoundSettingDialogModel>(Game.OptionModel);
}

// ── a run

// ── choosing a dungeon, a character, an expedition

// ── storehouse and shops

AnyModel DialogModelFactory::CreateHomeItemSelection(ItemStorageType place) const {
    return std::make_shared<HomeItemSelectionDialogModel>(*Game.ItemModel, *Game.CharacterModel, place);
}
AnyModel DialogModelFactory::CreateHomeItemOperation(const Item& item, ItemStorageType place) const {
    return std::make_shared<HomeItemOperationDialogModel>(*Game.ItemModel, item, place);
}
AnyModel DialogModelFactory::CreateHomeItemSelling(const std::vector<Item>& items) const {
    return std::make_shared<HomeItemSellingDialogModel>(*Game.ItemModel, items);
}
AnyModel DialogModelFactory::CreateShop() const {
    return std::make_shared<ShopDialogModel>(*Game.ShopModel, *Game.ItemModel);
}
AnyModel DialogModelFactory::CreateMedalShop() const {
    return std::make_shared<MedalShopDialogModel>(*Game.ShopModel, *Game.ItemModel);
}
AnyModel DialogModelFactory::CreateShopPurchase(const ShopMaster& row) const {
    return std::make_shared<ShopPurchaseDialogModel>(Game, row);
}

// ── memories and galleries

// ── ranch

}  // namespace pelmora

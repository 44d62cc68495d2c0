#include "app/storehouse/item_actions.h"

#include "app/storehouse/home_item_operation_dialog.h"
#include "app/storehouse/purchase.h"
#include "app/storehouse/selling_dialogs.h"
#include "gamemodels/character_model.h"
#include "gamemodels/game_model.h"
#include "gamemodels/item_model.h"
#include "masterdata/item.h"
#include "storage/sound_effects.h"
#include "texts/terms/common.h"
#include "texts/terms/extend_storehouse_capacity_dialog.h"
#include "texts/terms/home_item_selection_dialog.h"
#include "texts/terms/home_page.h"

namespace pelmora {

namespace {

std::vector<int32_t> ItemIdsOf(const std::vector<Item>& items) {
    std::vector<int32_t> ids;
    for (const auto& item : items) ids.push_back(item.Id);
    return ids;
}

Task<bool> EquipItemAsync(DialogUser user, Item item, PlayListRef sound) {
    if (item.IsCursed) {
        co_await ShowAsync(user.Group, TermDefinition::HomePage::CursedItemsCanNotBeEquipped());
        co_return false;
    }
    Play(user, sound);
    user.Models.Game.ItemModel->Equip(item);
    co_return true;
}

Task<bool> MoveItemToStorehouseAsync(DialogUser user, std::vector<int32_t> ids) {
    using Texts = TermDefinition::HomeItemSelectionDialog;
    auto& items = *user.Models.Game.ItemModel;
    if (items.MoveToStorehouse(ids)) co_return true;
    const bool extends = co_await ShowAsync(user.Group, Texts::ConfirmStorehouseExtension(), CommonDialogMode::OkCancel,
                                            {TermDefinition::Common::Close(), Texts::ExpandStorehouse()});
    if (!extends) co_return false;
    const bool isExtended = co_await ExtensionStorehouseAsync(user);
    if (!isExtended) co_return false;
    co_return items.MoveToStorehouse(ids);
}

Task<bool> MoveItemToBaggageAsync(DialogUser user, std::vector<int32_t> ids) {
    const auto& game = user.Models.Game;
    if (game.ItemModel->MoveToBaggage(game.CharacterModel->LatestSelectedCharacterId(), ids)) co_return true;
    co_await ShowAsync(user.Group, TermDefinition::Common::CanNotMoveItem());
    co_return false;
}

}  // namespace

Task<bool> OperateItemAsync(DialogUser user, Item item, ItemStorageType place, PlayListRef equipSound) {
    using enum HomeItemOperationResultType;
    const auto answer =
        co_await ShowAsync<HomeItemOperationResultType>(user.Group, user.Models.CreateHomeItemOperation(item, place));
    if (answer == Equip) co_return co_await EquipItemAsync(user, item, equipSound);
    if (answer == Sell) co_return co_await SellItemsAsync(user, {item});
    if (answer == Move) co_return co_await MoveItemsAsync(user, {item}, place);
    co_return false;
}

Task<bool> SellItemsAsync(DialogUser user, std::vector<Item> items) {
    auto unsellable = items;
    std::erase_if(unsellable, [](const Item& item) { return !item.ItemMaster()->IsDisableSale(); });
    if (!unsellable.empty()) {
        co_await ShowAsync(user.Group, std::make_shared<HomeFeedItemSellingDialogModel>(unsellable));
        co_return false;
    }
    const bool sells = co_await ShowAsync<bool>(user.Group, user.Models.CreateHomeItemSelling(items));
    if (!sells) co_return false;
    Play(user, GetPlayList(SoundEffects::EffectMoneyCheckOut));
    user.Models.Game.ItemModel->SellItem(ItemIdsOf(items));
    co_return true;
}

Task<bool> MoveItemsAsync(DialogUser user, std::vector<Item> items, ItemStorageType from) {
    const auto move = from == ItemStorageType::Baggage ? MoveItemToStorehouseAsync : MoveItemToBaggageAsync;
    const bool isMoved = co_await move(user, ItemIdsOf(items));
    if (isMoved) Play(user, GetPlayList(SoundEffects::SystemMoveItem));
    co_return isMoved;
}

Task<bool> ExtensionStorehouseAsync(DialogUser user) {
    if (const auto* extension = user.Models.Game.ItemModel->GetExtendStorehouseItem()) {
        const auto navigation = co_await Purchase::BuyAsync(user, *extension);
        co_return !navigation;
    }
    co_await ShowAsync(user.Group, TermDefinition::ExtendStorehouseCapacityDialog::StorehouseCapacityMaxErrorMessage());
    co_return false;
}

}  // namespace pelmora

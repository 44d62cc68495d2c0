#include "app/storehouse/purchase.h"

#include "app/storehouse/shop_purchase_dialog.h"
#include "base/format.h"
#include "gamemodels/character_model.h"
#include "gamemodels/game_model.h"
#include "gamemodels/product_model.h"
#include "gamemodels/shop_model.h"
#include "masterdata/item.h"
#include "masterdata/shop.h"
#include "storage/sound_effects.h"
#include "texts/terms/character_selection_dialog.h"
#include "texts/terms/common.h"
#include "texts/terms/purchase_dialog.h"
#include "texts/terms/shop_dialog.h"

namespace pelmora::Purchase {

namespace {

Task<bool> ShowLackAsync(DialogUser user, Bill bill) {
    return ShowAsync(user.Group, bill.IsGold ? TermDefinition::Common::NotEnoughGoldMessage()
                                             : TermDefinition::PurchaseDialog::NotEnoughMedalMessage());
}

Task<bool> ConfirmPurchaseAsync(DialogUser user, Bill bill) {
    using Texts = TermDefinition::PurchaseDialog;
    const auto question = Format(bill.IsGold ? Texts::BuyGoldMessageFormat() : Texts::BuyMedalMessageFormat(),
                                 bill.PriceText(), ToSeparateString(bill.Balance), ToSeparateString(bill.Rest()));
    return ShowAsync(user.Group, question, CommonDialogMode::OkCancel);
}

Task<> CheckOutAsync(DialogUser user, std::string message, std::string analyticsEvent, int32_t id) {
    Play(user, GetPlayList(SoundEffects::EffectMoneyCheckOut));
    co_await ShowAsync(user.Group, message);
    user.Analytics.CustomEvent(analyticsEvent, id);
}

}  // namespace

Task<std::optional<ShopNavigationType>> BuyAsync(DialogUser user, const ShopMaster& row) {
    using enum ShopNavigationType;
    using Texts = TermDefinition::ShopDialog;
    const auto& game = user.Models.Game;
    const auto& item = *row.Item.ItemMaster();

    const bool isWanted = co_await ShowAsync<bool>(user.Group, user.Models.CreateShopPurchase(row));
    if (!isWanted) co_return Back;
    const Bill bill(*row.GetPrice(), *game.ItemModel);
    if (bill.Rest() < 0) {
        co_await ShowLackAsync(user, bill);
        co_return Back;
    }
    if (!game.ShopModel->CanBuyItem(game.CharacterModel->LatestSelectedCharacterId(), item)) {
        const bool sorts = co_await ShowAsync(user.Group, Texts::BaggageIsFull(), CommonDialogMode::OkCancel,
                                              {TermDefinition::Common::Close(), Texts::SortItems()});
        co_return sorts ? MyBag : Back;
    }
    const bool isConfirmed = co_await ConfirmPurchaseAsync(user, bill);
    if (!isConfirmed) co_return Back;
    if (!game.ShopModel->BuyItem(row)) {
        co_await ShowLackAsync(user, bill);
        co_return Back;
    }
    const auto& format =
        row.SellingType == SellingType::JustOnce ? Texts::BuyMessageForJustOnceItemFormat() : Texts::BuyMessageFormat();
    co_await CheckOutAsync(user, Format(format, item.GetDisplayName(row.Item.Value)), "Purchase", row.Id);
    co_return std::nullopt;
}

Task<bool> BuyAsync(DialogUser user, const ProductMaster& product, std::string resultTextFormat) {
    if (!product.Price) co_return false;  // it is not for sale
    const auto& game = user.Models.Game;
    const Bill bill(*product.Price, *game.ItemModel);
    if (!bill.IsGold && bill.Rest() < 0) {  // who lacks gold learns the price from the question
        co_await ShowAsync(user.Group, Format(TermDefinition::CharacterSelectionDialog::MedalLackFormat(),
                                              bill.PriceText(), bill.Balance));
        co_return false;
    }
    const bool isConfirmed = co_await ConfirmPurchaseAsync(user, bill);
    if (!isConfirmed) co_return false;
    if (!game.ProductModel->BuyItem(product)) {
        co_await ShowLackAsync(user, bill);
        co_return false;
    }
    co_await CheckOutAsync(user, Format(resultTextFormat, product.Name), "PurchaseProduct", product.Id);
    co_return true;
}

}  // namespace pelmora::Purchase

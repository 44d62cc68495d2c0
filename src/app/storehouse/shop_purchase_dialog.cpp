#include "app/storehouse/shop_purchase_dialog.h"

#include "app/dungeonpage/render_character_view.h"
#include "app/shell/current_dialog_group.h"
#include "app/storehouse/item_row.h"
#include "base/format.h"
#include "gamemodels/character_model.h"
#include "gamemodels/game_model.h"
#include "gamemodels/item_model.h"
#include "gamemodels/shop_model.h"
#include "masterdata/character.h"
#include "masterdata/shop.h"
#include "texts/colors.h"
#include "texts/item_texts.h"
#include "texts/terms/shop_purchase_dialog.h"
#include "ui/content_control.h"

namespace pelmora {

Bill::Bill(const Price& price, const ItemModel& items)
    : IsGold(price.Discriminator() == PriceType::Gold),
      Value(price.Value()),
      Balance((IsGold ? items.Gold() : items.Medal()).Item()) {}

std::string Bill::PriceText() const {
    return ToRichText(ToSeparateString(Value), ColorConstants::SystemMessageColor);
}

std::string Bill::BalanceText() const {
    return ToRichText(ToSeparateString(Balance),
                      Rest() < 0 ? ColorConstants::NegativeColor : ColorConstants::DefaultColor);
}

ShopPurchaseDialogModel::ShopPurchaseDialogModel(const GameModel& game, const ShopMaster& row)
    : Master(row), Bill(*row.GetPrice(), *game.ItemModel) {
    const auto& item = *row.Item.ItemMaster();
    AbilityValueText = GetDetailedAbilitiesText(item);
    const auto* wearer = game.ItemModel->TryGetCharacterMaster(item.Id);
    IsWearerLocked = wearer && !Bill.IsGold && !game.ShopModel->CanEquipShopItem(row);

    // A headgear is shown on its own character, a weapon or shield on the selected one.
    using enum ItemCategoryType;
    if (item.Type != Weapon && item.Type != Shield && item.Type != Headgear)
        Thumbnail = ItemRowModel(row.Item).Thumbnail;
    if (item.Type == Weapon || item.Type == Shield)
        wearer = game.Masters()->GetCharacter(game.CharacterModel->LatestSelectedCharacterId());
    const auto wornAs = [&](ItemCategoryType category) { return item.Type == category ? &item : nullptr; };
    if (wearer)
        RenderCharacter = std::make_shared<RenderCharacterViewModel>(
            wearer->ImageId, wornAs(Weapon), wornAs(Shield), wornAs(Headgear), InitialRenderCharacterState::None);
}

class ShopPurchaseDialog final : public Dialog<ShopPurchaseDialogModel, bool> {
    using Texts = TermDefinition::ShopPurchaseDialog;
    Part<engine::Text> _title{this, "title"}, _offer{this, "offer"}, _description{this, "description"},
        _ability{this, "ability"}, _currency{this, "currency"}, _balance{this, "balance"};
    Part<ContentControl> _thumbnail{this, "thumbnail"};
    Part<RenderCharacterView> _preview{this, "preview"};
    Part<> _alcove{this, "alcove"}, _picture{this, "picture"}, _abilities{this, "abilities"};
    Part<CommonButton> _purchase{this, "purchase"};

    void Bind(ShopPurchaseDialogModel& model) override {
        const ItemRowModel item(model.Master.Item);
        const bool isGold = model.Bill.IsGold;
        Show(_title, item.DisplayName);
        Show(_thumbnail, model.Thumbnail);
        ShowIf(_picture, model.Thumbnail != nullptr);
        _preview->TurnEnabled = true;
        Show(_preview, model.RenderCharacter);
        ShowIf(_alcove, model.RenderCharacter != nullptr);
        Show(_description, model.Master.Item.ItemMaster()->Description);
        Show(_ability, model.AbilityValueText);
        ShowIf(_abilities, !model.AbilityValueText.empty());
        Show(_offer, Format(isGold ? Texts::ConfirmPurchaseWithGoldFormat() : Texts::ConfirmPurchaseWithMedalFormat(),
                            model.Bill.PriceText(), item.DisplayName));
        Show(_currency, isGold ? Texts::Gold() : Texts::PossessionMedal());
        Show(_balance, model.Bill.BalanceText());
        Show(_purchase, isGold ? Texts::Purchase() : Texts::PurchaseWithCharge());
        OnClick(_purchase, [this, &model] {
            if (!model.IsWearerLocked) return Close(true);
            pelmora::ShowAsync(GetDialogGroup(), Texts::UnlockedCharacter()).FireAndForget();
        });
    }
};
REGISTER_VIEW(ShopPurchaseDialog, "Dialogs/ShopPurchaseDialog");

}  // namespace pelmora

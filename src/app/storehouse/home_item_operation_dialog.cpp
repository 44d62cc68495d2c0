#include "app/storehouse/home_item_operation_dialog.h"

#include "app/shell/current_dialog_group.h"
#include "app/storehouse/item_row.h"
#include "base/format.h"
#include "gamemodels/item_model.h"
#include "texts/item_texts.h"
#include "texts/terms/common.h"
#include "texts/terms/home_item_operation_dialog.h"
#include "texts/terms/home_item_selection_dialog.h"
#include "ui/content_control.h"

namespace pelmora {

HomeItemOperationDialogModel::HomeItemOperationDialogModel(const ItemModel& itemModel, const pelmora::Item& item,
                                                           ItemStorageType place)
    : Item(item),
      SelectionType(place),
      CanEquip(place == ItemStorageType::Baggage && pelmora::CanEquip(item.ItemMaster()->Type)),
      IsEquipped(itemModel.EquippedItemIds().TryGetItem(item.Id)) {
    const auto weapon = itemModel.EquippedWeapon(), shield = itemModel.EquippedShield();
    ComparisonText = GetComparisonText(item, weapon ? &*weapon : nullptr, shield ? &*shield : nullptr);
}

const std::string& GetMoveLabel(ItemStorageType from) {
    using Texts = TermDefinition::HomeItemSelectionDialog;
    return from == ItemStorageType::Baggage ? Texts::MoveToStorehouse() : Texts::MoveToBaggage();
}

class HomeItemOperationDialog final : public Dialog<HomeItemOperationDialogModel, HomeItemOperationResultType> {
    using Answer = HomeItemOperationResultType;
    Part<engine::Text> _title{this, "title"}, _description{this, "description"}, _comparison{this, "comparison"};
    Part<ContentControl> _thumbnail{this, "thumbnail"};
    Part<> _cursed{this, "curse"}, _effects{this, "effects"};
    Part<CommonButton> _sell{this, "sell"}, _move{this, "move"}, _equip{this, "equip"};

    void AwakeInternal() override {
        Dialog::AwakeInternal();
        OpeningSound = nullptr;
    }
    void Bind(HomeItemOperationDialogModel& model) override {
        const auto& master = *model.Item.ItemMaster();
        Show(_title, GetDisplayName(model.Item));
        Show(_thumbnail, ItemRowModel(model.Item, model.IsEquipped).Thumbnail);
        ShowIf(_cursed, model.Item.IsCursed);
        Show(_description, master.Description);
        Show(_comparison, model.ComparisonText);
        ShowIf(_effects, !model.ComparisonText.empty());
        Show(_move, GetMoveLabel(model.SelectionType));
        ShowIf(_equip, model.CanEquip);
        Show(_equip,
             model.IsEquipped ? TermDefinition::Common::RemoveEquipment() : TermDefinition::Common::Equipment());
        CloseOn(_move, Answer::Move);
        CloseOn(_equip, Answer::Equip);
        OnClick(_sell, [this, &master] {
            if (!master.IsDisableSale()) return Close(Answer::Sell);
            const auto refusal = Format(TermDefinition::HomeItemOperationDialog::CannotSellFormat(), master.Name);
            pelmora::ShowAsync(GetDialogGroup(), refusal).FireAndForget();
        });
    }
};
REGISTER_VIEW(HomeItemOperationDialog, "Dialogs/HomeItemOperationDialog");

}  // namespace pelmora

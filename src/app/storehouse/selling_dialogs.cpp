#include "app/storehouse/selling_dialogs.h"

#include "app/shell/current_dialog_group.h"
#include "gamemodels/item_model.h"
#include "masterdata/item.h"
#include "navigation/list_dialog.h"
#include "texts/terms/confirm_sell_items_dialog.h"

namespace pelmora {

HomeItemSellingDialogModel::HomeItemSellingDialogModel(const ItemModel& itemModel, const std::vector<Item>& items) {
    for (const auto& item : items) {
        const bool isEquipped = itemModel.EquippedItemIds().TryGetItem(item.Id);
        const int32_t price = item.ItemMaster()->GetSellingPrice(item.Value);
        ContentModels.emplace_back(std::make_shared<ItemRowModel>(item, isEquipped))->PriceText = FormatGold(price);
        ContainsEquippedItem |= isEquipped;
        TotalPrice += price;
    }
}

HomeFeedItemSellingDialogModel::HomeFeedItemSellingDialogModel(const std::vector<Item>& items)
    : ContentModels(CreateItemRows(items)) {}

class HomeItemSellingDialog final : public ListDialog<HomeItemSellingDialogModel, ItemRowModel, bool> {
    Part<engine::Text> _total{this, "total"};
    Part<CommonButton> _ok{this, "ok"};

    void AwakeInternal() override {
        ListDialog::AwakeInternal();
        OpeningSound = nullptr;
    }
    void Bind(HomeItemSellingDialogModel& model) override {
        ShowRows(model.ContentModels);
        ShrinkToRows(model.ContentModels.size());
        Show(_total, FormatGold(model.TotalPrice));
        OnClick(_ok, [this, &model] { model.ContainsEquippedItem ? RunFlow(ConfirmEquippedAsync()) : Close(true); });
    }
    Task<> ConfirmEquippedAsync() {
        const engine::Handle self(*this);
        const bool sells =
            co_await pelmora::ShowAsync(GetDialogGroup(), TermDefinition::ConfirmSellItemsDialog::ConfirmEquipped(),
                                        CommonDialogMode::DangerCancel);
        if (self) Close(sells);
    }
};
REGISTER_VIEW(HomeItemSellingDialog, "Dialogs/HomeItemSellingDialog");

class HomeFeedItemSellingDialog final : public ListDialog<HomeFeedItemSellingDialogModel, ItemRowModel> {
    void Bind(HomeFeedItemSellingDialogModel& model) override {
        ShowRows(model.ContentModels);
        ShrinkToRows(model.ContentModels.size());
    }
};
REGISTER_VIEW(HomeFeedItemSellingDialog, "Dialogs/HomeFeedItemSellingDialog");

}  // namespace pelmora

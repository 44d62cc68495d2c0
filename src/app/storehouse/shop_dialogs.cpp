#include "app/storehouse/shop_dialogs.h"

#include <algorithm>

#include "app/storehouse/item_row_view.h"
#include "app/storehouse/purchase.h"
#include "base/format.h"
#include "drama/help_ids.h"
#include "drama/help_manager.h"
#include "gamemodels/item_model.h"
#include "gamemodels/shop_model.h"
#include "navigation/list_dialog.h"
#include "texts/terms/charge_shop_dialog.h"

namespace pelmora {

ShopContentModel::ShopContentModel(const ShopModel& shop, const ShopMaster& row)
    : ItemRowModel(row.Item), Master(row), IsNew(shop.IsNew(row)) {
    const auto price = row.GetPrice();
    if (row.Discriminator() == ShopMasterType::Gold) {
        PriceText = FormatGold(price->Value());
        IsLimited = row.SellingType == SellingType::JustOnce;
    } else if (price->Discriminator() == PriceType::Medal) {
        PriceText = Format(TermDefinition::ChargeShopDialog::MedalCountFormat(), ToSeparateString(price->Value()));
    }
}

ShopDialogModel::ShopDialogModel(ShopModel& shop, const ItemModel& items)
    : ShopDialogModelBase(shop, ShopMasterType::Gold, items.Gold()) {}

MedalShopDialogModel::MedalShopDialogModel(ShopModel& shop, const ItemModel& items)
    : ShopDialogModelBase(shop, ShopMasterType::Medal, items.Medal()) {}

void ShopDialogModelBase::OnFirstAttaching() {
    DisposeOnDetachingBindableBase::OnFirstAttaching();
    CreateContentModels();
    Balance = _purse.Item();
    Disposables() += _shop.SellingItemChanged().Subscribe([this] { CreateContentModels(); });
    Disposables() += _purse.Changed().Subscribe([this](const auto&) { Balance = _purse.Item(); });
}

void ShopDialogModelBase::OnLastDetaching() {
    DisposeOnDetachingBindableBase::OnLastDetaching();
    _shop.UpdateLineup();
}

void ShopDialogModelBase::CreateContentModels() {
    auto masters = _shop.SellingItems();
    std::ranges::stable_sort(masters, {}, &ShopMaster::Order);
    std::vector<std::shared_ptr<ShopContentModel>> rows;
    for (const auto* master : masters)
        if (master->Discriminator() == _type) rows.push_back(std::make_shared<ShopContentModel>(_shop, *master));
    ContentModels = std::move(rows);
}

// ── views

class ShopContent final : public ItemRowView<ShopContentModel, CommonButton> {
    Part<> _new{this, "new"}, _limited{this, "limited"};

    void Bind(ShopContentModel& row) override {
        ItemRowView::Bind(row);
        ShowIf(_new, row.IsNew);
        ShowIf(_limited, row.IsLimited);
    }
};
REGISTER_VIEW(ShopContent, "Contents/ShopContent");

template <class Model>
class ShopDialogBase : public ListDialog<Model, ShopContentModel, ShopNavigationType> {
protected:
    void ShowShop(Model& model, std::string (*formatBalance)(int64_t)) {
        this->ShowRows(model.ContentModels);
        this->Follow(model.Balance, [=, this](int32_t balance) { Put(*_balance, formatBalance(balance)); });
    }

private:
    void OnChosen(ShopContentModel& row) override { this->RunFlow(BuyAsync(&row.Master)); }
    Task<> BuyAsync(const ShopMaster* row) {
        const engine::Handle<ShopDialogBase> self = *this;
        const auto navigation = co_await Purchase::BuyAsync(*this, *row);
        if (self && navigation == ShopNavigationType::MyBag) self->Close(*navigation);
    }
    Part<engine::Text> _balance{this, "balance"};
};

class ShopDialog final : public ShopDialogBase<ShopDialogModel> {
    Part<CommonButton> _myBag{this, "bag"}, _openMedalShop{this, "medals"};

    void Bind(ShopDialogModel& model) override {
        ShowShop(model, FormatGold);
        CloseOn(_myBag, ShopNavigationType::MyBag);
        CloseOn(_openMedalShop, ShopNavigationType::MedalShop);
        GetDataBagValue<HelpManager>(*this)->PlayHelpAsync(HelpIdGetter::HomePageShopDialogOpened).FireAndForget();
    }
};
REGISTER_VIEW(ShopDialog, "Dialogs/ShopDialog");

class MedalShopDialog final : public ShopDialogBase<MedalShopDialogModel> {
    void Bind(MedalShopDialogModel& model) override { ShowShop(model, ToSeparateString); }
};
REGISTER_VIEW(MedalShopDialog, "Dialogs/MedalShopDialog");

}  // namespace pelmora

#include "app/storehouse/home_item_selection_dialog.h"

#include "app/storehouse/home_item_operation_dialog.h"
#include "app/storehouse/item_actions.h"
#include "app/storehouse/item_row_view.h"
#include "drama/help_ids.h"
#include "drama/help_manager.h"
#include "gamemodels/character_model.h"
#include "gamemodels/item_model.h"
#include "masterdata/item.h"
#include "navigation/list_dialog.h"
#include "storage/sound_effects.h"
#include "texts/terms/home_item_selection_dialog.h"
#include "texts/value_texts.h"

namespace pelmora {

HomeItemSelectionContentModel::HomeItemSelectionContentModel(const pelmora::Item& item, bool isEquipped)
    : ItemRowModel(item, isEquipped), Item(item) {
    PriceText = FormatGold(item.ItemMaster()->GetSellingPrice(item.Value));
}

HomeItemSelectionDialogModel::HomeItemSelectionDialogModel(ItemModel& itemModel, const CharacterModel& characterModel,
                                                           ItemStorageType place)
    : SelectionType(place), _itemModel(itemModel), _characterModel(characterModel) {
    Invalidate();
}

void HomeItemSelectionDialogModel::Invalidate() {
    _rowSubscriptions.Clear();
    IsAllSelected = false;
    SelectedCount = 0;
    const auto& place =
        SelectionType == ItemStorageType::Storehouse ? _itemModel.StorehouseItems() : _itemModel.BaggageItems();
    std::vector<std::shared_ptr<HomeItemSelectionContentModel>> rows;
    for (const auto& item : place.Items()) {
        const bool isEquipped = _itemModel.EquippedItemIds().TryGetItem(item.Id);
        auto& row = *rows.emplace_back(std::make_shared<HomeItemSelectionContentModel>(item, isEquipped));
        _rowSubscriptions += IsAllSelected.Changed().Subscribe([&row](bool isOn) { row.Selected = isOn; });
        _rowSubscriptions +=
            row.Selected.Changed().Subscribe([this](bool isOn) { SelectedCount = SelectedCount + (isOn ? 1 : -1); });
    }
    ContentModels = std::move(rows);
    UpdateCounts();
}

void HomeItemSelectionDialogModel::UpdateCounts() {
    BaggageItemCount = {int32_t(_itemModel.BaggageItems().Count()),
                        _characterModel.GetBaggageCapacity(_characterModel.LatestSelectedCharacterId())};
    StorehouseItemCount = {int32_t(_itemModel.StorehouseItems().Count()), _itemModel.StorehouseCapacity()};
}

void HomeItemSelectionDialogModel::ChangeSelectionType(ItemStorageType place) {
    SelectionType = place;
    Invalidate();
}

void HomeItemSelectionDialogModel::SortItems() {
    _itemModel.Sort(SelectionType);
    Invalidate();
}

std::vector<Item> HomeItemSelectionDialogModel::GetSelectedItems() const {
    std::vector<Item> items;
    for (const auto& row : ContentModels.Value())
        if (row->Selected) items.push_back(row->Item);
    return items;
}

// ── views

class HomeItemSelectionContent final : public ItemRowView<HomeItemSelectionContentModel, CommonButton> {
    Part<CommonToggle> _check{this, "check"};

    void Bind(HomeItemSelectionContentModel& row) override {
        ItemRowView::Bind(row);
        _check->Sound = GetPlayList(SoundEffects::SystemSelect);
        Edit(_check, row.Selected);
    }
};
REGISTER_VIEW(HomeItemSelectionContent, "Contents/HomeItemSelectionContent");

class HomeItemSelectionDialog final : public ListDialog<HomeItemSelectionDialogModel, HomeItemSelectionContentModel> {
    using Texts = TermDefinition::HomeItemSelectionDialog;
    Part<> _header{this, "header"};
    Part<CommonToggle> _baggage{this, "baggage"}, _storehouse{this, "storehouse"}, _all{this, "all"};
    Part<CommonButton> _extension{this, "extension"}, _sell{this, "sell"}, _move{this, "move"}, _sort{this, "sort"};

    void AwakeInternal() override {
        ListDialog::AwakeInternal();
        _all->Sound = nullptr;  // it sounds with every change, not only with a touch
        _sell->SetInteractable(false);
        _move->SetInteractable(false);
    }

    void Bind(HomeItemSelectionDialogModel& model) override {
        (model.SelectionType == ItemStorageType::Baggage ? _baggage : _storehouse)->SetIsOn(true);
        BindTab(_baggage, ItemStorageType::Baggage, Texts::BaggageTab(), model.BaggageItemCount);
        BindTab(_storehouse, ItemStorageType::Storehouse, Texts::StorehouseTab(), model.StorehouseItemCount);
        Follow(model.SelectionType, [this](ItemStorageType place) {
            _extension->SetIsVisible(place == ItemStorageType::Storehouse);
            _move->SetLabel(GetMoveLabel(place));
        });
        ShowRows(model.ContentModels);
        auto& rows = *List().ScrollView()->ViewRect();
        const auto align = [this, &rows] {  // the columns' names stand over the columns
            _header->Rect()->SetSize({rows.Size().x, _header->Rect()->Size().y});
        };
        DataContextDisposables() += rows.SizeChanged().Subscribe(align);
        align();
        Edit(_all, model.IsAllSelected);
        DataContextDisposables() += model.IsAllSelected.Changed().Subscribe(
            [this](bool) { Play(*this, GetPlayList(SoundEffects::SystemSelect)); });
        Follow(model.SelectedCount, [this](int32_t count) {
            _sell->SetInteractable(count > 0);
            _move->SetInteractable(count > 0);
        });

        OnClick(_sort, [this, &model] {
            model.SortItems();
            SetCursor(0);
        });
        OnClick(_extension, [this] { Change(ExtensionStorehouseAsync(*this)); });
        OnClick(_sell, [this, &model] { Change(SellItemsAsync(*this, model.GetSelectedItems())); });
        OnClick(_move,
                [this, &model] { Change(MoveItemsAsync(*this, model.GetSelectedItems(), model.SelectionType)); });
        GetDataBagValue<HelpManager>(*this)
            ->PlayHelpAsync(HelpIdGetter::HomePageItemSelectionDialogOpened)
            .FireAndForget();
    }

    void BindTab(const Part<CommonToggle>& tab, ItemStorageType place, const std::string& name,
                 const Property<Fraction<int32_t>>& count) {
        Follow(count, [&tab, name](Fraction<int32_t> now) {
            tab->SetLabel(FormatTabLabel(name, TermExtensions::Format(now)));
        });
        OnTab(tab, [this, place] {
            ViewModel()->ChangeSelectionType(place);
            SetCursor(0);
        });
    }

    void OnChosen(HomeItemSelectionContentModel& row) override {
        Change(
            OperateItemAsync(*this, row.Item, ViewModel()->SelectionType, GetPlayList(SoundEffects::PlayerEquipment)));
    }

    // A flow that changes no item leaves the selection as it is, but it may have bought an extension.
    void Change(Task<bool> flow) { RunFlow(InvalidateAfterAsync(std::move(flow))); }
    Task<> InvalidateAfterAsync(Task<bool> flow) {
        const engine::Handle self(*this);
        const bool hasChanged = co_await flow;
        if (self) hasChanged ? ViewModel()->Invalidate() : ViewModel()->UpdateCounts();
    }
};
REGISTER_VIEW(HomeItemSelectionDialog, "Dialogs/HomeItemSelectionDialog");

}  // namespace pelmora

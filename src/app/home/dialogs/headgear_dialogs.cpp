#include "app/home/dialogs/headgear_dialogs.h"

#include "app/shell/current_dialog_group.h"
#include "app/shell/dialog_model_factory.h"
#include "base/format.h"
#include "gamemodels/item_model.h"
#include "masterdata/character.h"
#include "masterdata/master_repository.h"
#include "navigation/list_dialog.h"
#include "texts/item_texts.h"
#include "texts/terms/common.h"
#include "texts/terms/headgear_selection_dialog.h"

namespace pelmora {

// ── selection

HeadgearSelectionDialogModel::HeadgearSelectionDialogModel(ItemModel& items, int32_t characterId)
    : SelectedCharacterMasterId(characterId), _items(items) {
    Invalidate();
}

void HeadgearSelectionDialogModel::EquipHeadgear(const ItemMaster& item) {
    _items.EquipHeadgear(SelectedCharacterMasterId, item.Id);
    Invalidate();
}

void HeadgearSelectionDialogModel::RemoveHeadgear() {
    _items.EquipHeadgear(SelectedCharacterMasterId, {});
    Invalidate();
}

void HeadgearSelectionDialogModel::Invalidate() {
    const auto* worn = _items.GetEquippedHeadgear(SelectedCharacterMasterId);
    std::vector<std::shared_ptr<HeadgearSelectionContentModel>> rows;
    for (const auto* item : _items.GetHeadgearItems(SelectedCharacterMasterId))
        rows.push_back(std::make_shared<HeadgearSelectionContentModel>(*item, worn && worn->Id == item->Id));
    ContentModels = std::move(rows);
}

class HeadgearSelectionDialog final : public ListDialog<HeadgearSelectionDialogModel, HeadgearSelectionContentModel> {
    void Bind(HeadgearSelectionDialogModel& model) override { ShowRows(model.ContentModels); }
    void OnChosen(HeadgearSelectionContentModel& row) override {
        RunFlow(row.IsEquipped ? RemoveAsync(row.Item) : EquipAsync(row.Item));
    }

    Task<> RemoveAsync(const ItemMaster& item) {
        const auto question =
            Format(TermDefinition::HeadgearSelectionDialog::ConfirmRemoveFormat(), item.GetDisplayName(0));
        if (!co_await pelmora::ShowAsync(GetDialogGroup(), question, CommonDialogMode::OkCancel)) co_return;
        ViewModel()->RemoveHeadgear();
        Close();
    }
    Task<> EquipAsync(const ItemMaster& item) {
        const auto detail = GetDialogModels(*this).CreateHeadgearDetail(item, ViewModel()->SelectedCharacterMasterId);
        if (!co_await pelmora::ShowAsync<bool>(GetDialogGroup(), detail)) co_return;
        ViewModel()->EquipHeadgear(item);
        Close();
    }
};
REGISTER_VIEW(HeadgearSelectionDialog, "Dialogs/HeadgearSelectionDialog");

// ── detail

HeadgearDetailDialogModel::HeadgearDetailDialogModel(const MasterRepository& masters, const ItemMaster& item,
                                                     int32_t characterId)
    : Item(item), EffectiveText(GetDetailedAbilitiesText(item)) {
    if (item.Type == ItemCategoryType::Headgear)
        RenderCharacter = std::make_shared<RenderCharacterViewModel>(
            masters.GetCharacter(characterId)->ImageId, nullptr, nullptr, &item, InitialRenderCharacterState::None);
}

class HeadgearDetailDialog final : public Dialog<HeadgearDetailDialogModel, bool> {
    Part<engine::Text> _title{this, "title"}, _description{this, "description"}, _ability{this, "ability"};
    Part<RenderCharacterView> _preview{this, "preview"};
    Part<CommonButton> _equip{this, "equip"};

    void Bind(HeadgearDetailDialogModel& model) override {
        Show(_title, model.Item.GetDisplayName(0));
        Show(_description, model.Item.Description);
        Show(_ability, model.EffectiveText.empty() ? TermDefinition::Common::None() : model.EffectiveText);
        _preview->TurnEnabled = true;
        Show(_preview, model.RenderCharacter);
        CloseOn(_equip, true);
    }
};
REGISTER_VIEW(HeadgearDetailDialog, "Dialogs/HeadgearDetailDialog");

}  // namespace pelmora

#include "app/home/dialogs/dungeon_confirmation_dialog.h"

#include "app/home/dialogs/baggage_clearing.h"
#include "app/home/dialogs/selection_results.h"
#include "app/storehouse/item_actions.h"
#include "base/format.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/item_model.h"
#include "masterdata/character.h"
#include "masterdata/master_repository.h"
#include "navigation/list_dialog.h"
#include "texts/terms/common.h"
#include "texts/terms/dungeon_confirmation_dialog.h"

namespace pelmora {

DungeonConfirmationDialogModel::DungeonConfirmationDialogModel(int32_t dungeonId, int32_t characterId,
                                                               const MasterRepository& masters,
                                                               pelmora::ItemModel& items, const DungeonModel& dungeons)
    : ItemModel(items),
      Dungeon(*masters.GetDungeon(dungeonId)),
      Character(*masters.GetCharacter(characterId)),
      Checkpoint(dungeons.TryStartFromCheckpoint(dungeonId)),
      RenderCharacter(std::make_shared<RenderCharacterViewModel>(Character, items, InitialRenderCharacterState::Move)) {
    Invalidate();
}

int32_t DungeonConfirmationDialogModel::BringingItemMaxCount() const {
    return Dungeon.CanBringItem ? Character.ItemMaxCount : 0;
}
int32_t DungeonConfirmationDialogModel::StorehouseFreeSpace() const {
    return ItemModel.StorehouseCapacity() - int32_t(ItemModel.StorehouseItems().Count());
}

void DungeonConfirmationDialogModel::Invalidate() {
    std::vector<std::shared_ptr<DungeonConfirmationItemContentModel>> rows;
    for (const auto& item : ItemModel.BaggageItems().Items()) {
        const bool isEquipped = ItemModel.EquippedItemIds().TryGetItem(item.Id) != nullptr;
        rows.push_back(std::make_shared<DungeonConfirmationItemContentModel>(item, isEquipped));
    }
    BringingItemCountText = Format(TermDefinition::DungeonConfirmationDialog::HoldingItemsInventoryFormat(),
                                   rows.size(), BringingItemMaxCount());
    ContentModels = std::move(rows);
    RenderCharacter->UpdateEquipment(Character, ItemModel);
}

class DungeonConfirmationDialog final
    : public ListDialog<DungeonConfirmationDialogModel, DungeonConfirmationItemContentModel, DungeonSelectionResult> {
    using Navigation = SelectDungeonNavigationType;
    Part<engine::Text> _title{this, "title"}, _character{this, "character"}, _count{this, "count"};
    Part<RenderCharacterView> _preview{this, "preview"};
    Part<CommonButton> _change{this, "change"}, _storehouse{this, "storehouse"}, _back{this, "back"}, _ok{this, "ok"};

    void Bind(DungeonConfirmationDialogModel& model) override {
        Show(_title, model.Dungeon.DungeonName);
        Show(_character, model.Character.Name);
        Show(_preview, model.RenderCharacter);
        Show(_count, model.BringingItemCountText);
        ShowRows(model.ContentModels);
        Show(_ok, model.Checkpoint ? TermDefinition::Common::Confirmation() : TermDefinition::Common::Decide());
        CloseOn(_change, {Navigation::CharacterSelection, 1, 1});
        CloseOn(_storehouse, {Navigation::StoreHouse, 1, 1});
        CloseOn(_back, {Navigation::Back, 1, 1});
        OnClick(_ok, [this, &model] { RunFlow(ConfirmAsync(model)); });
    }

    void OnChosen(DungeonConfirmationItemContentModel& row) override { RunFlow(OperateAsync(row.Item)); }
    Task<> OperateAsync(Item item) {
        if (co_await OperateItemAsync(*this, std::move(item), ItemStorageType::Baggage)) ViewModel()->Invalidate();
    }

    Task<> ConfirmAsync(DungeonConfirmationDialogModel& model) {
        const auto count = int32_t(model.ContentModels.Value().size()), limit = model.BringingItemMaxCount();
        auto answer = BaggageAnswer::Go;
        if (count > limit && limit == 0 && count <= model.StorehouseFreeSpace())
            answer = co_await SendBaggageToStorehouseAsync(model.ItemModel, [&model] { model.Invalidate(); });
        else if (count > limit)
            answer = co_await OverCapacityAsync();
        if (answer == BaggageAnswer::Sort) Close({Navigation::MyBag, 1, 1});
        if (answer == BaggageAnswer::Go) co_await GoForwardAsync(model);
    }

    Task<> GoForwardAsync(DungeonConfirmationDialogModel& model) {
        const auto* checkpoint = model.Checkpoint;
        if (!checkpoint) co_return Close({Navigation::GoForward, 1, DungeonModel::PlayerInitialLevel(model.Dungeon)});
        const auto fromCheckpoint = co_await pelmora::ShowAsync<std::optional<bool>>(
            GetDialogGroup(), GetDialogModels(*this).CreateDungeonCheckpoint(model.Dungeon.Id, *checkpoint));
        if (fromCheckpoint == true)
            Close({Navigation::GoForward, checkpoint->FloorNumber, checkpoint->StartPlayerLevel});
        if (fromCheckpoint == false) Close({Navigation::GoForward, 1, 1});
    }
};
REGISTER_VIEW(DungeonConfirmationDialog, "Dialogs/DungeonConfirmationDialog");

}  // namespace pelmora

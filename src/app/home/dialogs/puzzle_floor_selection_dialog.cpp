#include "app/home/dialogs/puzzle_floor_selection_dialog.h"

#include "app/home/dialogs/baggage_clearing.h"
#include "app/home/dialogs/selection_results.h"
#include "app/shell/current_dialog_group.h"
#include "base/format.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/item_model.h"
#include "navigation/list_dialog.h"
#include "texts/terms/puzzle_floor_selection_content.h"
#include "texts/terms/puzzle_floor_selection_dialog.h"

namespace pelmora {

PuzzleFloorSelectionDialogModel::PuzzleFloorSelectionDialogModel(const DungeonMaster& dungeon,
                                                                 const DungeonModel& dungeons,
                                                                 pelmora::ItemModel& items)
    : ItemModel(items) {
    const int32_t completed = dungeons.GetCompletedFloorNumber(dungeon.Id);
    for (int32_t floor = 1; floor <= dungeon.FloorCount; floor++)
        ContentModels.push_back(std::make_shared<PuzzleFloorSelectionContentModel>(floor, floor > completed + 1));
}

class PuzzleFloorSelectionContent final : public View<PuzzleFloorSelectionContentModel, CommonButton> {
    Part<engine::Text> _name{this, "name"};
    Part<> _lock{this, "lock"};

    void Bind(PuzzleFloorSelectionContentModel& row) override {
        Show(_name, Format(TermDefinition::PuzzleFloorSelectionContent::FloorNumberFormat(), row.FloorNumber));
        ShowIf(_lock, row.IsLocked);
    }
};
REGISTER_VIEW(PuzzleFloorSelectionContent, "Contents/PuzzleFloorSelectionContent");

class PuzzleFloorSelectionDialog final
    : public ListDialog<PuzzleFloorSelectionDialogModel, PuzzleFloorSelectionContentModel, DungeonSelectionResult> {
    using Texts = TermDefinition::PuzzleFloorSelectionDialog;
    Part<CommonButton> _back{this, "back"};

    void Bind(PuzzleFloorSelectionDialogModel& model) override {
        ShowRows(model.ContentModels);
        CloseOn(_back, {SelectDungeonNavigationType::Back, 1, 1});
    }
    void OnChosen(PuzzleFloorSelectionContentModel& row) override { RunFlow(FloorAsync(row)); }

    Task<> FloorAsync(PuzzleFloorSelectionContentModel& row) {
        if (row.IsLocked) {
            co_await pelmora::ShowAsync(GetDialogGroup(), Texts::Locked());
            co_return;
        }
        const auto question = Format(Texts::StartConfirmationFormat(), row.FloorNumber);
        if (!co_await pelmora::ShowAsync(GetDialogGroup(), question, CommonDialogMode::OkCancel)) co_return;
        auto& items = ViewModel()->ItemModel;
        auto answer = BaggageAnswer::Go;
        if (items.BaggageItems().Count() > 0) answer = co_await SendBaggageToStorehouseAsync(items);
        if (answer == BaggageAnswer::Go) Close({SelectDungeonNavigationType::GoForward, row.FloorNumber, 1});
        if (answer == BaggageAnswer::Sort) Close({SelectDungeonNavigationType::MyBag, 1, 1});
    }
};
REGISTER_VIEW(PuzzleFloorSelectionDialog, "Dialogs/PuzzleFloorSelectionDialog");

}  // namespace pelmora

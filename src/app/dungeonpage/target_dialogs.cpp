#include "app/dungeonpage/target_dialogs.h"

#include "base/enum_members.h"
#include "dungeon/skills/items/dungeon_item.h"
#include "masterdata/trap.h"
#include "navigation/list_dialog.h"
#include "texts/terms/dungeon_item_identification_dialog.h"
#include "texts/terms/dungeon_item_swap_dialog.h"
#include "texts/terms/dungeon_target_item_selection_dialog.h"
#include "ui/images.h"

namespace pelmora {

DungeonTargetItemSelectionDialogModel::DungeonTargetItemSelectionDialogModel(
    DungeonItemOperationMode mode, const std::vector<ItemRef>& items,
    const std::function<bool(const DungeonItem&)>& isEquipped)
    : Mode(mode) {
    for (const auto& item : items)
        ContentModels.push_back(
            std::make_shared<DungeonItemSelectionContentModel>(item, isEquipped && isEquipped(*item)));
}

class DungeonTargetItemSelectionDialog final
    : public ListDialog<DungeonTargetItemSelectionDialogModel, DungeonItemSelectionContentModel, ItemRef> {
    Part<engine::Text> _title{this, "title"}, _description{this, "description"};

    void Bind(DungeonTargetItemSelectionDialogModel& model) override {
        using Target = TermDefinition::DungeonTargetItemSelectionDialog;
        using Identification = TermDefinition::DungeonItemIdentificationDialog;
        using Swap = TermDefinition::DungeonItemSwapDialog;
        const std::pair<const std::string&, const std::string&> texts[] = {
            {Swap::Title(), Swap::Description()},  // by DungeonItemOperationMode
            {Target::Title(), Target::RedrawBonusAbility()},
            {Target::Title(), Target::IncreaseUsageCountForWand()},
            {Identification::Title(), Identification::Description()},
            {Target::Title(), Target::RemoveCurse()},
            {Target::Title(), Target::RepairEquipment()}};
        static_assert(std::size(texts) == CountMembers<DungeonItemOperationMode>());
        const auto& [title, description] = texts[int(model.Mode)];
        Show(_title, title);
        Show(_description, description);
        ShowRows(model.ContentModels);
        ShrinkToRows(model.ContentModels.size());
    }
    void OnChosen(DungeonItemSelectionContentModel& row) override { Close(row.Item); }
};
REGISTER_VIEW(DungeonTargetItemSelectionDialog, "Dialogs/DungeonTargetItemSelectionDialog");

class DungeonTrapOperationDialog final : public Dialog<DungeonTrapOperationDialogModel, TrapActionType> {
    Part<engine::Image> _icon{this, "icon"};
    Part<engine::Text> _title{this, "title"}, _description{this, "description"};
    Part<CommonButton> _use{this, "use"};

    void Bind(DungeonTrapOperationDialogModel& model) override {
        SetSprite(*_icon, Engine().Assets().Sprite("Images/Trap/trap_" + model.Trap.ImageName));
        Show(_title, model.Trap.Name);
        Show(_description, model.Trap.Description);
        CloseOn(_use, TrapActionType::Fire);
    }
};
REGISTER_VIEW(DungeonTrapOperationDialog, "Dialogs/DungeonTrapOperationDialog");

}  // namespace pelmora

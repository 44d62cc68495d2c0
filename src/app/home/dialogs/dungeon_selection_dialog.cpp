#include "app/home/dialogs/dungeon_selection_dialog.h"

#include "app/shell/current_dialog_group.h"
#include "app/shell/dialog_model_factory.h"
#include "drama/help_ids.h"
#include "drama/help_manager.h"
#include "gamemodels/dungeon_model.h"
#include "navigation/list_dialog.h"
#include "ui/images.h"

namespace pelmora {

DungeonSelectionContentModel::DungeonSelectionContentModel(const DungeonModel& dungeons, const DungeonMaster& master,
                                                           bool isRanking)
    : Master(master), IsNew(dungeons.IsNew(master.Id)) {
    if (isRanking) return;
    Achievement = dungeons.GetDungeonClearStatus(master.Id);
    Sealed = dungeons.GetSealed(master);
}

DungeonSelectionDialogModel::DungeonSelectionDialogModel(const DungeonModel& dungeons) {
    for (const auto* master : dungeons.GetDungeonItems())
        if (dungeons.IsUnlocked(master->Id))
            ContentModels.push_back(std::make_shared<DungeonSelectionContentModel>(dungeons, *master, false));
}

class DungeonSelectionContent final : public View<DungeonSelectionContentModel, CommonButton> {
    Part<engine::Text> _name{this, "name"};
    Part<engine::Image> _type{this, "type"};
    Part<ClearIcons> _stars{this, "stars"};
    Part<> _new{this, "new"};

    void Bind(DungeonSelectionContentModel& row) override {
        Show(_name, row.Master.DungeonName);
        SetDungeonTypeImage(*_type, row.Master.DungeonType);
        _stars->Show(row.Achievement, row.Sealed);
        ShowIf(_new, row.IsNew);
    }
};
REGISTER_VIEW(DungeonSelectionContent, "Contents/DungeonSelectionContent");

class DungeonSelectionDialog final
    : public ListDialog<DungeonSelectionDialogModel, DungeonSelectionContentModel, const DungeonMaster*> {
    void Bind(DungeonSelectionDialogModel& model) override {
        ShowRows(model.ContentModels);
        // A beginner's few dungeons stay within reach of the thumb.
        ShrinkToRows(model.ContentModels.size());

        std::vector helpIds{HelpIdGetter::HomePageDungeonSelectionDialogOpened};
        for (const auto& row : model.ContentModels)
            if (row->IsNew && row->Master.NewAdditionHelpId) helpIds.push_back(*row->Master.NewAdditionHelpId);
        PlayHelpsAsync(*GetDataBagValue<HelpManager>(*this), std::move(helpIds), CancelOnDestroy()).FireAndForget();
    }
    static Task<> PlayHelpsAsync(HelpManager& helps, std::vector<int32_t> helpIds, CancellationToken token) {
        for (const int32_t id : helpIds)
            if (!token.IsCancellationRequested()) co_await helps.PlayHelpAsync(id);
    }

    void OnChosen(DungeonSelectionContentModel& row) override { RunFlow(SelectAsync(row.Master)); }
    Task<> SelectAsync(const DungeonMaster& dungeon) {
        if (co_await pelmora::ShowAsync<bool>(GetDialogGroup(), GetDialogModels(*this).CreateDungeonDetail(dungeon)))
            Close(&dungeon);
    }
};
REGISTER_VIEW(DungeonSelectionDialog, "Dialogs/DungeonSelectionDialog");

}  // namespace pelmora

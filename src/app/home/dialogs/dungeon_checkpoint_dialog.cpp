#include "app/home/dialogs/dungeon_checkpoint_dialog.h"

#include "base/format.h"
#include "drama/help_ids.h"
#include "drama/help_manager.h"
#include "navigation/dialog.h"
#include "texts/terms/dungeon_checkpoint_dialog.h"

namespace pelmora {

class DungeonCheckpointDialog final : public Dialog<DungeonCheckpointDialogModel, std::optional<bool>> {
    using Texts = TermDefinition::DungeonCheckpointDialog;
    Part<engine::Text> _title{this, "title"}, _startLevel{this, "start-level"};
    Part<CommonButton> _firstFloor{this, "first-floor"}, _checkpoint{this, "checkpoint"};

    void Bind(DungeonCheckpointDialogModel& model) override {
        Show(_title, model.Title);
        Show(_checkpoint, Format(Texts::CheckpointStartFormat(), model.Checkpoint.FloorNumber));
        Show(_startLevel, Format(Texts::StartLevelFormat(), model.Checkpoint.StartPlayerLevel));
        CloseOn(_firstFloor, false);
        OnClick(_checkpoint, [this] { RunFlow(CheckpointAsync()); });
    }
    Task<> CheckpointAsync() {
        auto& helps = *GetDataBagValue<HelpManager>(*this);
        const engine::Handle<DungeonCheckpointDialog> self = *this;  // the tips are not closed with the page
        const bool isAccepted =
            co_await helps.PlaySuppressibleTipsAsync(HelpIdGetter::NotesOnStartDungeonFromCheckpoint, true);
        if (self && isAccepted) Close(true);
    }
};
REGISTER_VIEW(DungeonCheckpointDialog, "Dialogs/DungeonCheckpointDialog");

}  // namespace pelmora

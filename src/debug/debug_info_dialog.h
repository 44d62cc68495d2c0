#pragma once
#include "debug/debug_list_view.h"
#include "debug/debug_overlay.h"
#include "navigation/dialog_group.h"

namespace pelmora {

struct DebugInfoDialogModel : BindableBase {
    DebugInfoDialogModel(DebugInfoViewModel& overlay, DialogGroupRef group) : Overlay(overlay), Group(group) {}
    DebugInfoViewModel& Overlay;
    const DialogGroupRef Group;  // for the test dialogs that it opens
};

// The developers' menu for everything outside a run: the overlay's switches, the progress, test dialogs.
class DebugInfoDialog final : public Dialog<DebugInfoDialogModel> {
    void Bind(DebugInfoDialogModel& model) override;
    void BindSwitch(std::string_view name, Property<bool>& value);
    std::vector<DebugMenuEntry> Entries(DebugInfoDialogModel& model);
    void Step() override;

    Part<engine::Text> _description{this, "description"}, _gamePad{this, "game-pad"};
    Part<DebugListView> _list{this, "list"};
    Part<CommonButton> _exit{this, "exit"};
};

}  // namespace pelmora

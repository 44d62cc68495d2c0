#pragma once
#include "gamemodels/option_model.h"
#include "tasks/bindable.h"

namespace pelmora {

class DialogBase;

// How loud music and effects are. Heard at once.
struct SoundSettingDialogModel : BindableBase {
    explicit SoundSettingDialogModel(OptionModel& options) : Options(options) {}
    OptionModel& Options;
};

// For dialogs that change options: they are stored when it closes, and when the program goes to the background.
void SaveOnLeaving(DialogBase& dialog, const OptionModel& options);

}  // namespace pelmora

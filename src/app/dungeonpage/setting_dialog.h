#pragma once
#include "tasks/bindable.h"

namespace pelmora {

class OptionModel;

// What can be set during a run. The run follows the options, so all of it counts at once.
struct DungeonSettingDialogModel : BindableBase {
    explicit DungeonSettingDialogModel(OptionModel& options) : Options(options) {}
    OptionModel& Options;
};

}  // namespace pelmora

// The player's progress goes to the slot for a copy, and comes back from there.
#pragma once
#include <memory>
#include <optional>

#include "base/date_time.h"
#include "tasks/bindable.h"
#include "tasks/task.h"

namespace pelmora {

struct TitleSettingDialogModel;

Task<> SaveToCloudAsync(std::shared_ptr<TitleSettingDialogModel> model);
Task<> RestoreFromCloudAsync(std::shared_ptr<TitleSettingDialogModel> model);

// The copy beside what is on the device. It answers whether the one is to replace the other.
struct CloudSaveAndRestoreDialogModel : BindableBase {
    bool IsSaveToCloud = false;
    std::optional<TimeSpan> CloudPlayTime;  // none: there is no copy that can be read
    std::optional<DateTime> CloudModifiedTime;
    TimeSpan LocalPlayTime;
};

}  // namespace pelmora

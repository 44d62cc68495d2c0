// Saves a backup of the progress to the cloud slot, and restores it from there.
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

// Compares the backup with the progress on the device. Answers whether one is to replace the other.
struct CloudSaveAndRestoreDialogModel : BindableBase {
    bool IsSaveToCloud = false;
    std::optional<TimeSpan> CloudPlayTime;  // none: there is no copy that can be read
    std::optional<DateTime> CloudModifiedTime;
    TimeSpan LocalPlayTime;
};

}  // namespace pelmora

#pragma once
#include <string>
#include <string_view>

#include "gamemodels/child_model_base.h"
#include "savedata/backup.h"
#include "savedata/save_data_storage.h"

namespace pelmora {

// The backup for the cloud: the progress, the rankings and their replays.
class BackupModel final : public ChildModelBase {
public:
    static constexpr const char* kCloudFolder = "CloudStorage";  // in the data folder, in place of a cloud

    explicit BackupModel(GameModel& parent);
    int32_t TotalDungeonPlayTimeSeconds() const;
    Backup GetBackup() const;
    std::string Serialize(const Backup& backup) const;
    Backup Deserialize(std::string_view bytes) const;  // throws when it is none
    void ResetFromBackup(const Backup& backup);        // replaces progress and rankings, and adds their replays

    // A reset spans several files. One that was cut short is finished when the progress is loaded.
    bool IsResetUnfinished() const { return _reset.Exists(); }
    void FinishReset();

private:
    const SingleFileStorage<Backup> _reset;  // the progress and the rankings to come, until both are in place
};

}  // namespace pelmora

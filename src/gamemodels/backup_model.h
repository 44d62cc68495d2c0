#pragma once
#include <string>
#include <string_view>

#include "gamemodels/child_model_base.h"
#include "savedata/backup.h"

namespace pelmora {

// Everything that the player would miss, as one piece for the cloud: the progress, the rankings and their replays.
class BackupModel final : public ChildModelBase {
public:
    using ChildModelBase::ChildModelBase;
    int32_t TotalDungeonPlayTimeSeconds() const;
    Backup GetBackup() const;
    std::string Serialize(const Backup& backup) const;
    Backup Deserialize(std::string_view bytes) const;  // throws when it is none
    void ResetFromBackup(const Backup& backup);        // takes the place of all there is
};

}  // namespace pelmora

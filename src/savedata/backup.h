/*
 * Bundles progress, rankings and replays with the date of saving.
 */
#pragma once
#include "base/date_time.h"
#include "base/record.h"
#include "savedata/progress.h"
#include "savedata/ranking.h"
#include "savedata/replay.h"

namespace pelmora {

struct BackupReplayData {
    std::string FileNamePrefix;
    // The type is qualified because the member bears the same name, which would otherwise change
    // its meaning inside the struct.
    std::optional<pelmora::DungeonReplayData> DungeonReplayData;
    FIELDS(FileNamePrefix, DungeonReplayData)
};

// Everything that goes to the cloud.
struct Backup {
    std::optional<pelmora::SyncResult> SyncResult;
    std::optional<pelmora::Ranking> Ranking;
    std::vector<BackupReplayData> ReplayData;
    std::optional<DateTime> SavedDate;
    FIELDS(SyncResult, Ranking, ReplayData, SavedDate)
};

}  // namespace pelmora

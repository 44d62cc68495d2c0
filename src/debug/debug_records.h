#pragma once
#include "base/record.h"
#include "debug/master_version.h"
#include "savedata/interruption.h"

namespace pelmora {

struct DebugInfo {
    std::string ClientVersion;
    std::string BuildNumber;
    std::string DeviceName;
    std::string OsVersion;
    std::optional<pelmora::MasterVersion> MasterVersion;
    FIELDS(ClientVersion, BuildNumber, DeviceName, OsVersion, MasterVersion)
};

struct DebugDungeonInterruptionData {
    std::optional<pelmora::DebugInfo> DebugInfo;
    std::optional<DungeonInterruptionData> Data;
    FIELDS(DebugInfo, Data)
};

}  // namespace pelmora

// The files that runs leave behind.
#pragma once
#include "savedata/replay.h"
#include "savedata/result.h"
#include "savedata/save_data_storage.h"

namespace pelmora {

struct PackedInterruptionDataStorage : SingleFileStorage<PackedInterruptionData> {
    static constexpr const char* kFileName = "adventure-interruptiondata.dat";
    PackedInterruptionDataStorage(std::shared_ptr<IStorage> storage, std::string_view aesKey)
        : SingleFileStorage(std::move(storage), aesKey, kFileName) {}
};

struct DungeonResultStorage : SingleFileStorage<DungeonResultData> {
    DungeonResultStorage(std::shared_ptr<IStorage> storage, std::string_view aesKey)
        : SingleFileStorage(std::move(storage), aesKey, "resulting_data.dat") {}
};

// A file for each ranked run, named by its result (AdventureResult::ReplayDataFileNamePrefix).
class DungeonReplayStorage : SaveDataStorage<DungeonReplayData> {
public:
    using SaveDataStorage::SaveDataStorage;
    void Save(const std::string& prefix, const DungeonReplayData& data) const {
        SaveStorage(GetReplayDataFileName(prefix), data);
    }
    std::optional<DungeonReplayData> Read(const std::string& prefix) const {
        return LoadStorage(GetReplayDataFileName(prefix));
    }
    bool Exists(const std::string& prefix) const { return SaveDataFiles::Exists(GetReplayDataFileName(prefix)); }
    void Delete(const std::string& prefix) const { SaveDataFiles::Delete(GetReplayDataFileName(prefix)); }
    void DeleteAll() const {
        for (const auto& file : GetStorageFiles())
            if (file.ends_with(GetReplayDataFileName({}))) SaveDataFiles::Delete(file);
    }

private:
    static std::string GetReplayDataFileName(const std::string& prefix) { return prefix + "-replaydata.dat"; }
};

}  // namespace pelmora

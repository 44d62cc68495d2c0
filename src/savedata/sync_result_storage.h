#pragma once
#include "savedata/progress.h"
#include "savedata/save_data_storage.h"

namespace pelmora {

// The file of the player's progress, the only one that keeps its previous version.
class SyncResultStorage : SaveDataStorage<SyncResult> {
public:
    static constexpr const char* kFolder = "SyncResult";
    SyncResultStorage(IStorage& storage, std::string_view aesKey)
        : SaveDataStorage(storage.OpenFolder(kFolder), aesKey, true) {}
    std::optional<SyncResult> Load() const { return LoadStorage(kFilePath); }
    void Save(const SyncResult& result) const { SaveStorage(kFilePath, result); }
    void Clear() const { Delete(kFilePath); }
    // For when Load has failed by an I/O error. Nothing when this one cannot be read either.
    std::optional<SyncResult> TryLoadBackup() const {
        std::optional<SyncResult> result;
        try {
            Read(kFilePath + std::string(".bak"),
                 [&](auto content) { result = DeserializeStorage<SyncResult>(content); });
        } catch (const std::exception&) {
        }
        return result;
    }

private:
    static constexpr const char* kFilePath = "SyncResult.dat1";
};

}  // namespace pelmora

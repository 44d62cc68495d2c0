#pragma once
#include "savedata/progress.h"
#include "savedata/save_data_storage.h"

namespace pelmora {

// The file of the player's progress, the only one that keeps its previous version.
class SyncResultStorage : SaveDataStorage<SyncResult> {
public:
    SyncResultStorage(IStorage& storage, std::string_view aesKey)
        : SaveDataStorage(storage.OpenFolder("SyncResult"), aesKey, true) {}
    std::optional<SyncResult> Load() const { return LoadStorage(kFilePath); }
    void Save(const SyncResult& result) const { SaveStorage(kFilePath, result); }
    void Clear() const { Delete(kFilePath); }
    void SetAside() const { SaveDataFiles::SetAside(kFilePath); }

private:
    static constexpr const char* kFilePath = "SyncResult.dat1";
};

}  // namespace pelmora

#include "gamemodels/backup_model.h"

#include <algorithm>

#include "engine/engine.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/game_model.h"
#include "savedata/sync_repository.h"

namespace pelmora {

BackupModel::BackupModel(GameModel& parent)
    : ChildModelBase(parent), _reset(parent.UncachedStorage, parent.AesKey, "restoring.dat") {}

int32_t BackupModel::TotalDungeonPlayTimeSeconds() const {
    return Repository().TotalDungeonPlayTimeSeconds.Item();
}

Backup BackupModel::GetBackup() const {
    const auto& runs = *Parent.DungeonModel;
    Backup backup{Repository().ToSyncResult(), runs.RankingStorage.GetRanking(), {}, engine::Engine::Current().Date()};
    if (backup.Ranking)
        for (const auto& ranking : backup.Ranking->Items)
            for (const auto& result : ranking.Items) {
                const auto prefix = result.ReplayDataFileNamePrefix();
                try {
                    if (const auto replay = runs.DungeonReplayStorage.Read(prefix))
                        backup.ReplayData.push_back({prefix, replay});
                } catch (const FormatException&) {  // a damaged replay is left out
                }
            }
    return backup;
}

std::string BackupModel::Serialize(const Backup& backup) const {
    const auto bytes = SerializeToBytes(MessagePackSerializerFactory(), backup);
    return Parent.AesKey.empty() ? bytes : AesCryptography(Parent.AesKey).Encrypt(bytes);
}
Backup BackupModel::Deserialize(std::string_view bytes) const {
    const auto plain = Parent.AesKey.empty() ? std::string(bytes) : AesCryptography(Parent.AesKey).Decrypt(bytes);
    auto backup = DeserializeStorage<Backup>(plain);
    if (!backup.SyncResult) throw FormatException("there is no progress in it");
    return backup;
}

void BackupModel::ResetFromBackup(const Backup& backup) {
    const auto& runs = *Parent.DungeonModel;
    if (!Parent.IsLoaded()) Parent.LoadSyncResult();  // nothing is saved over a file that cannot be read
    for (const auto& [prefix, replay] : backup.ReplayData) {
        // The name comes from outside and becomes a file name.
        const bool isDate =
            prefix.size() == 14 && std::ranges::all_of(prefix, [](char c) { return c >= '0' && c <= '9'; });
        if (isDate && replay) runs.DungeonReplayStorage.Save(prefix, *replay);
    }
    _reset.Save({backup.SyncResult.value(), backup.Ranking});
    FinishReset();
}

void BackupModel::FinishReset() {
    const auto backup = _reset.Read();
    if (backup && backup->SyncResult) {
        Parent.DungeonModel->RankingStorage.ResetRanking(backup->Ranking.value_or(Ranking()));
        Parent.ResetSyncResult(*backup->SyncResult);
    }
    if (backup) _reset.Delete();
}

}  // namespace pelmora

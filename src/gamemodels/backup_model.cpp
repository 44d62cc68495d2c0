#include "gamemodels/backup_model.h"

#include <algorithm>

#include "engine/engine.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/game_model.h"
#include "savedata/sync_repository.h"

namespace pelmora {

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
                if (const auto replay = runs.DungeonReplayStorage.Read(prefix))
                    backup.ReplayData.push_back({prefix, replay});
            }
    return backup;
}

std::string BackupModel::Serialize(const Backup& backup) const {
    const auto bytes = SerializeToBytes(MessagePackSerializerFactory(), backup);
    return Parent.AesKey.empty() ? bytes : AesCryptography(Parent.AesKey).Encrypt(bytes);
}
Backup BackupModel::Deserialize(std::string_view bytes) const {
    const auto plain = Parent.AesKey.empty() ? std::string(bytes) : AesCryptography(Parent.AesKey).Decrypt(bytes);
    const auto backup = DeserializeFromBytes<Backup>(MessagePackSerializerFactory(), plain);
    if (!backup || !backup->SyncResult) throw FormatException("there is no progress in it");
    return *backup;
}

void BackupModel::ResetFromBackup(const Backup& backup) {
    const auto& runs = *Parent.DungeonModel;
    Parent.ResetSyncResult(backup.SyncResult.value());
    Parent.DungeonModel->RankingStorage.ResetRanking(backup.Ranking.value_or(Ranking()));
    for (const auto& [prefix, replay] : backup.ReplayData) {
        // It becomes a file's name, and comes from outside.
        const bool isDate =
            prefix.size() == 14 && std::ranges::all_of(prefix, [](char c) { return c >= '0' && c <= '9'; });
        if (isDate && replay) runs.DungeonReplayStorage.Save(prefix, *replay);
    }
}

}  // namespace pelmora

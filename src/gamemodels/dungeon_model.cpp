#include "gamemodels/dungeon_model.h"

#include "gamemodels/game_model.h"
#include "masterdata/dungeon.h"
#include "masterdata/master_repository.h"

namespace pelmora {

DungeonModel::DungeonModel(GameModel& parent)
    : ChildModelBase(parent),
      InterruptionManager(parent.CachedStorage, parent.AesKey),
      DungeonResultManager(parent.UncachedStorage, parent.AesKey),
      DungeonReplayStorage(parent.UncachedStorage, parent.AesKey),
      RankingStorage([this]() -> const MasterRepository& { return Masters(); }, parent.UncachedStorage, parent.AesKey,
                     DungeonReplayStorage) {}

bool DungeonModel::AddAdventureResult(const AdventureResult& result) {
    const auto* dungeon = Masters().GetDungeon(result.DungeonMasterId);
    if (!dungeon || dungeon->IsOneTime || dungeon->IsTutorial() || dungeon->IsPuzzle() ||
        !IsNormalResult(result.ResultType))
        return false;
    RankingStorage.Add(result);
    return true;
}
std::vector<int32_t> DungeonModel::GetBestLapRecordsSeconds(int32_t dungeonMasterId) {
    const auto ranking = RankingStorage.GetRanking(dungeonMasterId);
    return ranking.empty() ? std::vector<int32_t>() : ranking.front().LapRecordsSeconds;
}

}  // namespace pelmora

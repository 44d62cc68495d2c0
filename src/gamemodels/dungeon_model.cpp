#include "gamemodels/dungeon_model.h"

#include "masterdata/dungeon.h"
#include "masterdata/master_repository.h"

namespace pelmora {

bool DungeonModel::AddAdventureResult(const AdventureResult& result) {
    const auto* dungeon = _getMasters().GetDungeon(result.DungeonMasterId);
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

#include "dungeon/core/run/run_records.h"

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/main_system.h"
#include "gamemodels/dungeon_model.h"

namespace pelmora {

namespace {
template <class Things>
auto ToRecords(const Things& things) {
    std::vector<std::decay_t<decltype(things.front()->ToInterruptionData())>> records;
    records.reserve(things.size());
    for (const auto& thing : things) records.push_back(thing->ToInterruptionData());
    return records;
}
}  // namespace

DungeonInterruptionData ToInterruptionData(const MainSystem& sys) {
    const auto* house = sys.Floor().GetEnemyHouseRoom();
    return {
        .Version = kRecordVersion,
        .DungeonId = sys.Dungeon().Master.Id,
        .GameLogicRandomState = sys.Dungeon().Random.SaveState(),
        .FloorGenerationRandomSeed = sys.Dungeon().FloorGenerationRandomSeed,
        .DungeonTurnCount = sys.Dungeon().DungeonTurnCount,
        .FloorTurnCount = sys.Dungeon().FloorTurnCount,
        .FloorNumber = sys.Dungeon().FloorNumber,
        .ElapsedTime = sys.PlayTimer.ElapsedSeconds(),
        .LapRecordsSeconds = sys.Dungeon().LapRecordsSeconds,
        .IsStartFromCheckpoint = sys.Dungeon().IsStartFromCheckpoint,
        .EnemyHouseRoomNo = house ? std::optional(house->Id) : std::nullopt,
        .EnemyHouseVisited = house && house->IsEntered,
        .Minimap = sys.Floor().MappingModel->ToInterruptionData(),
        .InitialItemIdCounter = sys.Dungeon().InitialItemIdCounter,
        .ItemIdCounter = sys.ItemFactory.ItemIdCounter,
        .ItemInterruptionDataArray = ToRecords(sys.FieldItems),
        .TrapInterruptionDataArray = ToRecords(sys.FieldTraps),
        .TipsInterruptionDataArray = ToRecords(sys.FieldTips),
        .PlayerCharacterMasterId = sys.Dungeon().CharacterMaster.Id,
        .PlayerInterruptionData = sys.Player().ToInterruptionData(),
        .EnemyInterruptionDataArray = ToRecords(sys.GetEnemies()),
        .EnemyAchievements = sys.AchievementRecorder.ToEnemyAchievementInterruptionData(),
        .ItemAchievements = sys.AchievementRecorder.ToItemAchievementInterruptionData(),
        .EnemyCrystalDropCountdownCounter = sys.EnemyCrystalDropCountdownCounter,
    };
}
void SaveInterruptionData(const DungeonInterruptionData& data, MainSystem& sys) {
    if (sys.Model->DungeonModel && !sys.IsReplaying() && sys.Dungeon().FloorNumber > 0)
        sys.Model->DungeonModel->InterruptionManager.Save(data, sys.ReplayManager);
}

void SaveSnapshot(MainSystem& sys, std::optional<int32_t> replayTurnsOnFloorMoved) {
    const auto data = ToInterruptionData(sys);
    sys.ReplayManager.Snapshot(data, SnapshotType::FloorMoved, replayTurnsOnFloorMoved);
    SaveInterruptionData(data, sys);
}

}  // namespace pelmora

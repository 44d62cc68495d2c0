// Suspending: all that RunEntries needs to go on.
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
    // The record type is deduced from ToInterruptionData. The call inside decltype is not carried
    // out, so an empty list is fine. Shared pointers and plain enemy pointers both work.
    std::vector<std::decay_t<decltype(things.front()->ToInterruptionData())>> records;
    records.reserve(things.size());
    for (const auto& thing : things) records.push_back(thing->ToInterruptionData());
    return records;
}
}  // namespace

DungeonInterruptionData MainSystem::ToInterruptionData() const {
    const auto* house = _floor->GetEnemyHouseRoom();
    // Designated initialisers have to follow the order in which the struct declares its fields.
    // Masters are stored by id and looked up again later. A floor without an enemy house stores no
    // room number and counts as not visited.
    return {
        .Version = kRecordVersion,
        .DungeonId = _dungeon->Master.Id,
        .GameLogicRandomState = _dungeon->Random.SaveState(),
        .FloorGenerationRandomSeed = _dungeon->FloorGenerationRandomSeed,
        .DungeonTurnCount = _dungeon->DungeonTurnCount,
        .FloorTurnCount = _dungeon->FloorTurnCount,
        .FloorNumber = _dungeon->FloorNumber,
        .ElapsedTime = PlayTimer.ElapsedSeconds(),
        .LapRecordsSeconds = _dungeon->LapRecordsSeconds,
        .IsStartFromCheckpoint = _dungeon->IsStartFromCheckpoint,
        .EnemyHouseRoomNo = house ? std::optional(house->Id) : std::nullopt,
        .EnemyHouseVisited = house && house->IsEntered,
        .Minimap = _floor->MappingModel->ToInterruptionData(),
        .InitialItemIdCounter = _dungeon->InitialItemIdCounter,
        .ItemIdCounter = ItemFactory.ItemIdCounter,
        .ItemInterruptionDataArray = ToRecords(FieldItems),
        .TrapInterruptionDataArray = ToRecords(FieldTraps),
        .TipsInterruptionDataArray = ToRecords(FieldTips),
        .PlayerCharacterMasterId = _dungeon->CharacterMaster.Id,
        .PlayerInterruptionData = _player->ToInterruptionData(),
        .EnemyInterruptionDataArray = ToRecords(_enemies),
        .EnemyAchievements = AchievementRecorder.ToEnemyAchievementInterruptionData(),
        .ItemAchievements = AchievementRecorder.ToItemAchievementInterruptionData(),
        .EnemyCrystalDropCountdownCounter = EnemyCrystalDropCountdownCounter,
    };
}
// Nothing is written without a dungeon model, during a replay, or while the floor number is still
// 0. A replay would otherwise overwrite the player's own suspended run.
void MainSystem::SaveInterruptionData(const DungeonInterruptionData& data) {
    if (Model->DungeonModel && !IsReplaying() && _dungeon->FloorNumber > 0)
        Model->DungeonModel->InterruptionManager.Save(data, ReplayManager);
}

void MainSystem::SaveSnapshot(std::optional<int32_t> replayTurnsOnFloorMoved) {
    // Snapshot and save share one set of data, so they describe the same moment. The snapshot is
    // taken first because Save is handed the ReplayManager too. During a replay the snapshot is
    // still made and the save is skipped.
    const auto data = ToInterruptionData();
    ReplayManager.Snapshot(data, SnapshotType::FloorMoved, replayTurnsOnFloorMoved);
    SaveInterruptionData(data);
}

}  // namespace pelmora

#pragma once
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/run_records.h"

namespace pelmora {

// What developers may do to a run. A friend of MainSystem, so that the players' program holds none of it.
struct DungeonDebugHooks {
    void Debug_MoveNextFloor() const;
    void Debug_MoveDebugFloor(int32_t floorNumber) const;  // only while the run waits for input
    void Debug_CompleteDungeon() const;
    void Debug_GoBackTitle() const { Sys.QuitDungeon(false); }

    void Debug_ApplyStatusEnemyAll(StatusType type, int32_t turns) const;
    void Debug_RemoveStatusAllEnemyAll() const;
    void Debug_ApplyStatusPlayer(StatusType type, int32_t turns) const;
    void Debug_RemoveStatusAllPlayer() const;

    // The items' values are drawn from the run's generator; what does not fit into the baggage is lost.
    void Debug_GiveEquipItemToPlayer() const;
    void Debug_GiveItems(const std::vector<int32_t>& itemMasterIds) const;

    void Debug_ShowWarningLog() const { (void)Sys.ShowBox(Sys.Logger.GetWarnings()); }
    void Debug_ShowErrorLog() const { (void)Sys.ShowBox(Sys.Logger.GetErrors()); }

    void ApplyConfig(const DebugConfig& config) const;  // with the camera
    bool ToggleMinimap() const;                         // returns whether it shows now
    void SaveSnapshot() const { pelmora::SaveSnapshot(Sys); }
    std::string CreateDebugDungeonInterruptionDataJson() const;

    MainSystem& Sys;

private:
    void SetLapRecord() const;
};

}  // namespace pelmora

#pragma once
#include <functional>
#include <optional>

#include "dungeon/fwd.h"
#include "tasks/routine.h"

namespace pelmora {

enum class DungeonBgmType : int32_t;
enum class DungeonMapChipType : int32_t;
enum class GameState : int32_t;
struct ExpeditionResult;
struct FloorChange;

// From one floor to the next, behind a curtain: the old one goes, the new one is built, and the player arrives.
class FloorChanges {
public:
    explicit FloorChanges(MainSystem& sys) : _sys(sys) {}
    void MoveNextFloor(int32_t floorNumber, FloorChange how);
    Routine ConfirmDownStairsIterator(GameState cancelState);
    Routine DownStairsIterator();
    Routine SysFloorEnteredIterator();  // what greets the player there
    std::optional<DungeonBgmType> FindDungeonBgmType(int32_t floorNumber) const;

    // The floors of scenes.
    Routine MoveExpeditionFloor(ExpeditionResult result);
    Routine MoveOpeningFloor();

private:
    Routine MoveNextFloorInternal(int32_t floorNumber, FloorChange how);
    Routine Arrive(int32_t floorNumber);
    bool BuildFloor();  // and places its enemies; true when a boss is among them
    void PutFloorToSleep(bool isBossFloor);
    Routine MoveSceneFloor(int32_t floorNumber, DungeonMapChipType mapChip, std::function<void()> prepare);

    MainSystem& _sys;
};

}  // namespace pelmora

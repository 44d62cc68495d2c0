#pragma once
#include "base/date_time.h"
#include "base/random.h"
#include "dungeon/mapgen/map_model.h"
#include "dungeon/skills/items/item_identification.h"
#include "masterdata/character.h"
#include "masterdata/dungeon.h"

namespace pelmora {

class DungeonItemFactory;
class MasterGetter;
class Player;
struct FloorBuildResult;

// Which run this is: its dungeon, its seeds and its counters.
class Dungeon {
public:
    Dungeon(const DungeonMaster& master, const CharacterMaster& character, int32_t floorSeed, XorshiftRandom random);

    const DungeonMaster& Master;
    const pelmora::CharacterMaster& CharacterMaster;
    int32_t FloorGenerationRandomSeed;  // of every floor's map, and of the aliases
    XorshiftRandom Random;              // of the rules; saved with the run
    Property<int32_t> FloorNumber{1};
    int32_t DungeonTurnCount = 1, FloorTurnCount = 1;
    int32_t InitialItemIdCounter = 1;        // smaller item ids came from home
    std::vector<int32_t> LapRecordsSeconds;  // the run's time at each floor's stairs; only in a time attack
    bool IsStartFromCheckpoint = false;
    // Makes the floors below 1, which only the developers' menu leads to.
    FloorBuildResult (*CreateTestFloor)(int32_t floorNumber, Player*, const MasterGetter&, DungeonItemFactory&,
                                        RandomBase&) = nullptr;

    bool IsType(DungeonType type) const { return Master.DungeonType == type; }
    bool IsTutorial() const { return IsType(DungeonType::Tutorial); }
    bool IsTimeAttack() const { return IsType(DungeonType::TimeAttack); }
    bool IsPuzzle() const { return IsType(DungeonType::Puzzle); }
    bool IsBossRush() const { return IsType(DungeonType::BossRush); }

    // Floors count from 1. On those of scenes FloorNumber stays as it is.
    int32_t CalcFloorId(int32_t floorNumber) const { return Master.FloorId + floorNumber - 1; }
    int32_t FloorId() const { return CalcFloorId(FloorNumber); }
    FloorType GetFloorType() const;
    bool IsBottomFloor() const { return GetFloorType() == FloorType::Bottom; }
    bool IsFixedFloor(const MasterGetter& masters) const;

    ItemIdentificationType GetItemIdentificationFlags() const;  // the kinds that are known from the start
    int32_t CurseProbability(ItemCategoryType type) const;      // per ten thousand
    bool IsExcludeDungeonEscapeItemInFloorPlacement() const { return IsTimeAttack() || IsStartFromCheckpoint; }
    bool IsExcludeDungeonEscapeItemInEnemyDrop() const { return IsTimeAttack(); }

    void IncreaseTurnCount() { DungeonTurnCount++, FloorTurnCount++; }
    void SetLapRecordSeconds(int32_t floorNumber, int32_t seconds);
    std::optional<TimeSpan> GetLapRecordSeconds(int32_t floorNumber) const;
};

}  // namespace pelmora

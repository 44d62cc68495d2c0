// Makes the floor that a run enters. Its map follows from the run's floor seed alone, so that a suspended run gets the
// same one again; whatever is on it is drawn from the run's generator, in a fixed order.
#pragma once
#include <functional>

#include "dungeon/core/floor.h"
#include "dungeon/fwd.h"
#include "masterdata/floor.h"

namespace pelmora {

enum class StatusType : int32_t;
class DungeonItemFactory;
class FixedFloorReader;
struct TipsMaster;
struct TrapMaster;

template <class Row>
struct Placed {
    const Row* Master;
    pelmora::Loc Loc;
};

struct PlacedEnemy : Placed<EnemyMaster> {
    std::optional<StatusType> Status{};                              // that the enemy starts with
    std::function<std::unique_ptr<Enemy>(MainSystem&)> CreateNpc{};  // somebody else in its place
};

// What a new floor holds, each kind in the order in which it was placed. Enemies and traps are still only rows; the run
// that enters the floor puts them there.
struct FloorBuildResult {
    std::unique_ptr<pelmora::Floor> Floor;
    Loc PlayerLoc;
    std::vector<PlacedEnemy> Enemies;
    std::vector<FieldItemRef> FieldItems;
    std::vector<Placed<TrapMaster>> FieldTraps;
    std::vector<Placed<TipsMaster>> FieldTips;
    bool AreTrapsDiscovered = false;
};

class FloorBuilder {
public:
    FloorBuilder(Dungeon& dungeon, const MasterGetter& masters, DungeonItemFactory& items);
    FloorBuildResult Build(Player* player = nullptr);                           // built-in floors heal the given player
    std::unique_ptr<Floor> Restore(const std::vector<int32_t>& minimap) const;  // the map alone; draws nothing

private:
    struct Counts {
        int32_t Enemies, Items, Traps;
    };
    Counts DrawCounts();
    void BuildRandom();
    void BuildFixed(const FixedFloorMaster& master);
    MapData CreateRandomMap() const;
    MapData CreateFixedMap(const FixedFloorReader& reader) const;
    std::unique_ptr<Floor> CreateFloor(MapData map, const std::vector<int32_t>& minimap = {}) const;
    Loc RandomPlayerPlaceLoc();
    std::vector<Loc> PlaceEnemyHouseIfNeeded(const std::vector<Loc>& candidates);  // the cells that are left
    void Place(Counts counts, bool isEnemyHouse, const std::vector<Loc>& enemyCandidates,
               std::vector<Loc> objectCandidates);
    std::vector<int32_t> PlaceEnemies(const std::vector<int32_t>& ids, bool isEnemyHouse,
                                      const std::vector<Loc>& candidates);
    void PlaceItems(int32_t count, const std::vector<int32_t>& mimicEnemyIds, const std::vector<Loc>& candidates);
    DungeonItem* AddItem(const ItemMaster* master, Loc loc);  // null when there is none
    void CurseWithProbability(DungeonItem& item);

    Dungeon& _dungeon;
    const MasterGetter& _masters;
    DungeonItemFactory& _items;
    const FloorSettingMaster& _setting;
    RandomBase& _random;
    FloorBuildResult _result;
};

}  // namespace pelmora

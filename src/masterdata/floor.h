#pragma once
#include "base/record.h"
#include "masterdata/masters.h"

namespace pelmora {

struct EnemyMaster;
struct FixedFloorMaster;
struct ItemMaster;

enum class DungeonBgmType : int32_t {
    Normal = 0,
    Ice = 1,
    Volcano = 2,
    Forest = 3,
    SatanCastle1 = 4,
    SatanCastle2 = 5,
    EnemyHouse = 6,
    BraveStage01 = 7,
    BraveStage02 = 8,
    BraveStage03 = 9,
    BraveStage04 = 10,
    BraveStage05 = 11,
    BraveBoss01 = 12,
    BraveBoss02 = 13,
    BraveBoss03 = 14,
    Remains = 15,
    Boss = 16
};

enum class DungeonMapChipType : int32_t {
    Normal = 0,
    Ice = 1,
    Temple = 2,
    SatanCastle = 3,
    Forest = 4,
    Volcano = 5,
    Remains = 6
};

// One floor of one dungeon.
struct FloorMaster {
    int32_t Id = 0;
    int32_t SettingId = 0;  // also of the lotteries that name none
    std::optional<int32_t> FloorItemSettingId;
    std::optional<int32_t> FloorEnemySettingId;
    std::optional<int32_t> FloorTrapSettingId;
    std::optional<int32_t> FloorPopupEnemySettingId;
    std::string Memo;
    FIELDS(Id, SettingId, FloorItemSettingId, FloorEnemySettingId, FloorTrapSettingId, FloorPopupEnemySettingId, Memo)
};

// An enemy placed besides the drawn ones.
struct FloorPrearrangedEnemy {
    int32_t EnemyMasterId = 0;
    int32_t Probability = 0;  // percent
    FIELDS(EnemyMasterId, Probability)
};

// How a floor is built; "m_h" is its enemy house.
struct FloorSettingMaster {
    int32_t Id = 0;
    DungeonBgmType Bgm{};
    DungeonMapChipType MapChipId{};
    std::optional<int32_t> FixedFloorId;
    int32_t FloorRowSize = 0;
    int32_t FloorColSize = 0;
    int32_t FloorRoomMinCount = 0;
    int32_t FloorRoomMaxCount = 0;
    int32_t DiggingRate = 0;  // attempts at an extra passage
    int32_t WaterRate = 0;    // percent
    bool IsSpotlight = false;
    int32_t PlaceItemMinCount = 0;
    int32_t PlaceItemMaxCount = 0;
    int32_t PlaceEnemyMinCount = 0;
    int32_t PlaceEnemyMaxCount = 0;
    int32_t PlaceTrapMinCount = 0;
    int32_t PlaceTrapMaxCount = 0;
    int32_t MHProbability = 0;  // percent
    int32_t MHPlaceItemMinCount = 0;
    int32_t MHPlaceItemMaxCount = 0;
    int32_t MHPlaceEnemyMinCount = 0;
    int32_t MHPlaceEnemyMaxCount = 0;
    int32_t MHPlaceTrapMinCount = 0;
    int32_t MHPlaceTrapMaxCount = 0;
    std::optional<int32_t> EnteredHelpId;
    std::vector<int32_t> ItemMasterIds;  // placed besides the drawn ones
    std::vector<FloorPrearrangedEnemy> FloorPrearrangedEnemies;
    std::optional<int32_t> EnemyPopupTurns;
    std::string Memo;
    FIELDS(Id, Bgm, MapChipId, FixedFloorId, FloorRowSize, FloorColSize, FloorRoomMinCount, FloorRoomMaxCount,
           DiggingRate, WaterRate, IsSpotlight, PlaceItemMinCount, PlaceItemMaxCount, PlaceEnemyMinCount,
           PlaceEnemyMaxCount, PlaceTrapMinCount, PlaceTrapMaxCount, MHProbability, MHPlaceItemMinCount,
           MHPlaceItemMaxCount, MHPlaceEnemyMinCount, MHPlaceEnemyMaxCount, MHPlaceTrapMinCount, MHPlaceTrapMaxCount,
           EnteredHelpId, ItemMasterIds, FloorPrearrangedEnemies, EnemyPopupTurns, Memo)
    MASTERS
    const pelmora::FixedFloorMaster* FixedFloorMaster() const;
    std::vector<const ItemMaster*> ItemMasters() const;
};

// A row of a floor's enemy lottery.
struct FloorEnemyMaster {
    int32_t Id = 0;
    int32_t SettingId = 0;
    int32_t EnemyId = 0;
    int32_t Probability = 0;  // weight
    std::string Memo;
    FIELDS(Id, SettingId, EnemyId, Probability, Memo)
    MASTERS
    const pelmora::EnemyMaster* EnemyMaster() const;
};

// A row of a floor's item lottery.
struct FloorItemMaster {
    int32_t Id = 0;
    int32_t SettingId = 0;
    int32_t ItemId = 0;
    int32_t Probability = 0;  // weight
    std::string Memo;
    FIELDS(Id, SettingId, ItemId, Probability, Memo)
    MASTERS
    const pelmora::ItemMaster* ItemMaster() const;
};

// A row of a floor's trap lottery.
struct FloorTrapMaster {
    int32_t Id = 0;
    int32_t SettingId = 0;
    int32_t TrapId = 0;
    int32_t Probability = 0;  // weight
    std::string Memo;
    FIELDS(Id, SettingId, TrapId, Probability, Memo)
};

// A floor drawn by hand, layer by layer. An absent layer is left to the lottery, an empty one places nothing.
struct FixedFloorMaster {
    int32_t Id = 0;
    std::string Name;
    std::string MapData;
    std::optional<std::string> EnemyData;
    std::optional<std::string> ItemData;
    std::optional<std::string> TrapData;
    std::optional<std::string> TipsData;
    std::string Memo;
    FIELDS(Id, Name, MapData, EnemyData, ItemData, TrapData, TipsData, Memo)
    REQUIRED(MapData)
};

}  // namespace pelmora

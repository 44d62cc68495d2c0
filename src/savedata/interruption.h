/*
 * Describes an interrupted run as plain nested values, with no behaviour of its own.
 * DungeonInterruptionData is the root: it holds the counters and random state, the things lying on
 * the floor, one player and any number of enemies. The same item record serves for the floor, the
 * player's belongings and an enemy's loot.
 */
#pragma once
#include "base/record.h"
#include "masterdata/ability.h"
#include "masterdata/dir.h"
#include "masterdata/enemy.h"
#include "masterdata/owned_item.h"
#include "masterdata/seal_type.h"

namespace pelmora {

// The numbers are written out, so that reordering the names does not change them.
enum class ItemIdentificationState : int32_t { IdentifiedDirectly = 0, IdentifiedIndirectly = 1, Unidentified = 2 };

// An item on the floor, or held when its cell is 0.
struct ItemInterruptionData {
    pelmora::Item Item;
    int32_t Loc = 0;
    bool IsDiscovered = false;
    // Empty means no such enemy, which an id of 0 could not express unambiguously.
    std::optional<int32_t> MimicEnemyId;
    // Value-initialised to 0, which is IdentifiedDirectly: an unidentified item has to be marked
    // as such.
    pelmora::ItemIdentificationState ItemIdentificationState{};
    std::optional<Ability> TemporaryAbility;
    FIELDS(Item, Loc, IsDiscovered, MimicEnemyId, ItemIdentificationState, TemporaryAbility)
    REQUIRED(Item)
};

struct TrapInterruptionData {
    int32_t TrapId = 0;
    int32_t Loc = 0;
    bool IsDiscovered = false;
    FIELDS(TrapId, Loc, IsDiscovered)
};

struct TipsInterruptionData {
    int32_t TipsId = 0;
    int32_t Loc = 0;
    FIELDS(TipsId, Loc)
};

// Holds what the player and the enemies have in common. The number given to MemberOf tells the
// kinds apart, 1 for the player and 2 for an enemy, so each kind needs its own.
struct CharacterInterruptionData : Family<int32_t, struct PlayerInterruptionData, struct EnemyInterruptionData> {
    int32_t Loc = 0;  // cell, packed
    pelmora::Dir Dir{};
    int32_t Hp = 0;
    int32_t MaxHp = 0;
    std::vector<int32_t> StatusData;
    FIELDS(Loc, Dir, Hp, MaxHp, StatusData)
};

struct PlayerInterruptionData : MemberOf<CharacterInterruptionData, 1> {
    int32_t Satiety = 0;
    int32_t MaxSatiety = 0;
    int32_t SatietyInternal = 0;
    int32_t Power = 0;
    int32_t MaxPower = 0;
    int32_t Exp = 0;
    int32_t Gold = 0;
    bool IsSkinDiving = false;
    // The order is part of the data, so the list must not be sorted on the way.
    std::vector<ItemInterruptionData> Items;  // baggage, then crystals
    std::vector<int32_t> EquipmentItemIds;
    std::vector<int32_t> IdentifiedItemMasterIds;
    int32_t HpNaturalHealingFraction = 0;
    // Empty and 0 are different states here.
    std::optional<int32_t> DoubleSpeedStep;
    bool ItemSortedOnTurn = false;
    std::optional<int32_t> EquippedHeadgearMasterId;
    SealType Sealing{};  // what is still sealed
    int32_t ContinueCount = 0;
    std::optional<int32_t> DeathReason;
    // Lists only the player's own members; the common ones stand in the base's list.
    FIELDS(Satiety, MaxSatiety, SatietyInternal, Power, MaxPower, Exp, Gold, IsSkinDiving, Items, EquipmentItemIds,
           IdentifiedItemMasterIds, HpNaturalHealingFraction, DoubleSpeedStep, ItemSortedOnTurn,
           EquippedHeadgearMasterId, Sealing, ContinueCount, DeathReason)
};

struct EnemyInterruptionData : MemberOf<CharacterInterruptionData, 2> {
    int32_t EnemyId = 0;
    int32_t OffenseCorrection = 0;
    int32_t FollowLoc = 0;
    pelmora::StrategyType StrategyType{};
    // Stored whole rather than as an id, so the enemy's record carries everything about the item.
    std::optional<ItemInterruptionData> StolenItem;
    bool IsLooted = false;
    int32_t ExpBonus = 0;
    FIELDS(EnemyId, OffenseCorrection, FollowLoc, StrategyType, StolenItem, IsLooted, ExpBonus)
};

// A run as it stood at the end of a turn.
struct DungeonInterruptionData {
    int32_t Version = 0;
    int32_t DungeonId = 0;
    // The vector itself accepts any length; the 16 bytes are a rule for whoever fills or reads it.
    std::vector<uint8_t> GameLogicRandomState;  // 16 bytes
    int32_t FloorGenerationRandomSeed = 0;
    int32_t DungeonTurnCount = 0;
    int32_t FloorTurnCount = 0;
    int32_t FloorNumber = 0;
    int32_t ElapsedTime = 0;  // seconds
    std::vector<int32_t> LapRecordsSeconds;
    bool IsStartFromCheckpoint = false;
    std::optional<int32_t> EnemyHouseRoomNo;
    bool EnemyHouseVisited = false;
    std::vector<int32_t> Minimap;
    // With a value of 40, item 12 was brought from home, while 40 and 45 were not.
    int32_t InitialItemIdCounter = 0;  // smaller ids came from home
    int32_t ItemIdCounter = 0;
    std::vector<ItemInterruptionData> ItemInterruptionDataArray;
    std::vector<TrapInterruptionData> TrapInterruptionDataArray;
    std::vector<TipsInterruptionData> TipsInterruptionDataArray;
    int32_t PlayerCharacterMasterId = 0;
    pelmora::PlayerInterruptionData PlayerInterruptionData;
    // Holds complete enemy records by value, not the common base, so no enemy field is cut off.
    std::vector<EnemyInterruptionData> EnemyInterruptionDataArray;
    std::vector<int32_t> EnemyAchievements;
    std::vector<int32_t> ItemAchievements;
    std::optional<int32_t> EnemyCrystalDropCountdownCounter;
    // The macro sees only the names it is given, so a new member has to be added here too.
    FIELDS(Version, DungeonId, GameLogicRandomState, FloorGenerationRandomSeed, DungeonTurnCount, FloorTurnCount,
           FloorNumber, ElapsedTime, LapRecordsSeconds, IsStartFromCheckpoint, EnemyHouseRoomNo, EnemyHouseVisited,
           Minimap, InitialItemIdCounter, ItemIdCounter, ItemInterruptionDataArray, TrapInterruptionDataArray,
           TipsInterruptionDataArray, PlayerCharacterMasterId, PlayerInterruptionData, EnemyInterruptionDataArray,
           EnemyAchievements, ItemAchievements, EnemyCrystalDropCountdownCounter)
    REQUIRED(GameLogicRandomState, PlayerInterruptionData)
};

}  // namespace pelmora

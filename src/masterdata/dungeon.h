#pragma once
#include "base/record.h"
#include "masterdata/ability.h"
#include "masterdata/condition.h"
#include "masterdata/gift.h"
#include "masterdata/language.h"

namespace pelmora {

class RandomBase;
struct BonusAbility;
struct FloorMaster;
struct HelpMaster;

enum class DungeonType : int32_t { Normal = 0, Tutorial = 1, TimeAttack = 2, Puzzle = 3, BossRush = 4 };

// The categories whose items start a run unidentified.
enum class DungeonUnidentifiableItemType : int32_t {
    None = 0,
    Wand = 1,
    Wand_Potion = 2,
    Wand_Potion_Accessory = 3,
    Wand_Potion_Weapon_Shield = 4,
    Wand_Potion_Weapon_Shield_Accessory = 5,
    Wand_Potion_Weapon_Shield_Accessory_Magic = 6,
    Wand_Accessory = 7
};

// The marks that a dungeon can earn.
enum class DungeonClearType : int32_t {
    Clear = 0,
    SpecialClear = 1,
    SpecialClearFromCheckpoint = 2,
    TargetTimeCleared = 3
};

struct TimeAttackInfo {
    int32_t TargetSeconds = 0;
    int32_t GiftMasterId = 0;
    FIELDS(TargetSeconds, GiftMasterId)
    MASTERS
    const pelmora::GiftMaster* GiftMaster() const;
};

// A deeper floor on which a run may start.
struct Checkpoint {
    int32_t FloorNumber = 0;
    int32_t StartPlayerLevel = 0;
    FIELDS(FloorNumber, StartPlayerLevel)
};

// For reaching a floor.
struct DungeonReward {
    std::optional<int32_t> FloorNumber;   // none: the last
    std::optional<int32_t> GiftMasterId;  // none: the character's own
    std::vector<GiftForEachCharacter> GiftForEachCharacters;
    FIELDS(FloorNumber, GiftMasterId, GiftForEachCharacters)
    MASTERS
    const pelmora::GiftMaster* GiftMaster() const;
};

enum class DungeonAchievementType : int32_t { ClearDungeon = 1, StarCompletion = 2 };

// What the games service is told after a cleared run.
struct DungeonAchievement
    : Family<DungeonAchievementType, struct DungeonAchievementClearDungeon, struct DungeonAchievementStarCompletion> {
    std::vector<PlatformId> Ids;
    FIELDS(Ids)
};

struct DungeonAchievementClearDungeon : MemberOf<DungeonAchievement, DungeonAchievementType::ClearDungeon> {};
struct DungeonAchievementStarCompletion : MemberOf<DungeonAchievement, DungeonAchievementType::StarCompletion> {};

struct DungeonMaster {
    int32_t Id = 0;
    int32_t FloorId = 0;  // of the first floor; the others follow it
    int32_t Order = 0;
    std::string DungeonName;
    std::string Description;
    int32_t FloorCount = 0;
    std::optional<int32_t> BossFloor;
    pelmora::DungeonType DungeonType{};
    std::optional<pelmora::TimeAttackInfo> TimeAttackInfo;
    std::optional<pelmora::Checkpoint> Checkpoint;
    std::string UnlockMessage;
    std::shared_ptr<pelmora::UnlockCondition> UnlockCondition;
    DungeonUnidentifiableItemType UnidentifiableItemType{};
    int32_t WeaponAndShieldCurseProbability = 0;  // per ten thousand
    int32_t AccessoryCurseProbability = 0;        // per ten thousand
    bool CanBringItem = false;
    std::optional<bool> CanCaptureEnemy;
    bool IsOneTime = false;  // leaves the list once it has been cleared
    std::optional<bool> IsReviewRequest;
    std::optional<bool> CanAcquireTrophy;
    std::optional<bool> IsPlayEnding;
    std::optional<int32_t> DungeonEnteredHelpId;
    std::optional<int32_t> DungeonClearedHelpId;
    std::optional<std::vector<int32_t>> ApprovedCharacterIds;  // none: everybody
    std::vector<BonusAbilityRankLotteryTable> BonusAbilityRankLotteryTables;
    std::vector<PlatformId> LeaderboardIds;
    std::vector<std::shared_ptr<DungeonAchievement>> Achievements;
    std::vector<DungeonReward> DungeonRewards;
    std::optional<int32_t> InitialLevel;  // in a boss rush
    std::optional<int32_t> NewAdditionHelpId;
    std::optional<int32_t> MaxContinueCountInternal;
    std::optional<bool> SuppressBossDrama;
    std::string Memo;
    FIELDS(Id, FloorId, Order, DungeonName, Description, FloorCount, BossFloor, DungeonType, TimeAttackInfo, Checkpoint,
           UnlockMessage, UnlockCondition, UnidentifiableItemType, WeaponAndShieldCurseProbability,
           AccessoryCurseProbability, CanBringItem, CanCaptureEnemy, IsOneTime, IsReviewRequest, CanAcquireTrophy,
           IsPlayEnding, DungeonEnteredHelpId, DungeonClearedHelpId, ApprovedCharacterIds,
           BonusAbilityRankLotteryTables, LeaderboardIds, Achievements, DungeonRewards, InitialLevel, NewAdditionHelpId,
           MaxContinueCountInternal, SuppressBossDrama, Memo)
    MASTERS

    bool IsNormal() const { return DungeonType == pelmora::DungeonType::Normal; }
    bool IsTutorial() const { return DungeonType == pelmora::DungeonType::Tutorial; }
    bool IsTimeAttack() const { return DungeonType == pelmora::DungeonType::TimeAttack; }
    bool IsPuzzle() const { return DungeonType == pelmora::DungeonType::Puzzle; }
    bool IsBossRush() const { return DungeonType == pelmora::DungeonType::BossRush; }
    int32_t MaxContinueCount() const { return MaxContinueCountInternal.value_or(0); }
    const pelmora::FloorMaster* FloorMaster() const;  // the first floor
    const HelpMaster* NewAdditionHelpMaster() const;

    // For an item that is made on a floor; before its value is drawn.
    std::optional<BonusAbility> LotteryAbility(const ItemMaster& item, int32_t floorNumber, RandomBase& random) const;
};

// The crystal that a defeated enemy may leave.
struct DropCrystal {
    int32_t Probability = 0;  // percent
    int32_t ItemMasterId = 0;
    FIELDS(Probability, ItemMasterId)
    MASTERS
    const pelmora::ItemMaster* ItemMaster() const;
};

// What happens when the player stays on a floor for too long.
struct GuardianEvent {
    int32_t OccurrenceTurn = 0;  // counted on the floor
    std::string Message;
    std::optional<int32_t> GuardianEnemyMasterId;  // comes from then on
    FIELDS(OccurrenceTurn, Message, GuardianEnemyMasterId)
};

}  // namespace pelmora

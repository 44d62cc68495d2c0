#pragma once
#include "base/record.h"
#include "masterdata/dungeon.h"
#include "masterdata/gallery.h"

namespace pelmora {

struct EnemyMaster;
struct OptionMenu;

// What the player is told when the turns on a floor run out.
struct ActionLimitInfo {
    int32_t ActionCount = 0;
    std::string Message;
    bool IsMoveNextFloor = false;
    FIELDS(ActionCount, Message, IsMoveNextFloor)
};

// The game's constants, a record a topic; the id is the discriminator.
struct GameSettingMaster : Family<int32_t, struct GameSettingMasterDungeon, struct GameSettingMasterDrama,
                                  struct GameSettingMasterStorehouse, struct GameSettingMasterGifts,
                                  struct GameSettingMasterOptionMenu, struct GameSettingMasterGallerySetting> {
    int32_t Id = 0;
    FIELDS(Id)
};

struct GameSettingMasterDungeon : MemberOf<GameSettingMaster, 0> {
    int32_t EnemyPopupTurns = 0;
    int32_t EnemyPopupCountThreshold = 0;
    int32_t EnemyFloorMaxCount = 0;
    int32_t EnemyAttackHitProbability = 0;
    int32_t EnemyArrowHitProbability = 0;
    int32_t EnemyArrowItemId = 0;
    int32_t EnemyWakeUpProbabilityOnRoomEntered = 0;
    int32_t EnemyWakeUpProbabilityOnAdjacency = 0;
    int32_t PlayerArrowRange = 0;
    int32_t PlayerWandRange = 0;
    int32_t PlayerThrowItemRange = 0;
    int32_t PlayerAttackHitProbability = 0;
    int32_t PlayerItemHitProbability = 0;
    int32_t PlayerArrowHitProbability = 0;
    int32_t PlayerCriticalHitProbability = 0;
    int32_t PlayerCriticalDamageCoefficient = 0;
    int32_t PlayerMaxHp = 0;
    int32_t PlayerMaxPower = 0;
    int32_t PlayerSatietyDecTurns = 0;
    int32_t PlayerHpAlertThreshold = 0;
    int32_t PlayerSatietyAlertThreshold = 0;
    int32_t PlayerHpNaturalHealing = 0;
    int32_t PlayerSatietyIncreaseValueByPotion = 0;
    int32_t TrapArrowHitProbability = 0;
    int32_t DamageMinCoefficient = 0;
    int32_t DamageMaxCoefficient = 0;
    int32_t DeepSleepWakeUpProbability = 0;
    int32_t EquipmentCorrectionValueLowerLimit = 0;
    int32_t IncreaseUpperLimit = 0;
    int32_t ScoreRankingMaxCount = 0;
    int32_t HistoryMaxCount = 0;
    int32_t ProtectionMaxCount = 0;
    int32_t FloorReachingBonusScore = 0;
    int32_t FloorAchievementBonusScore = 0;
    int32_t FloorReplayTurns = 0;
    std::optional<int32_t> FloorReplayTurnsInBossFloor;
    int32_t TutorialCharacterMasterId = 0;
    std::optional<int32_t> BreadMasterId;
    int32_t RottenFoodItemMasterId = 0;
    std::vector<ActionLimitInfo> ActionLimitInfos;
    int32_t MessageHistoryCount = 0;
    std::vector<GuardianEvent> GuardianEvents;
    std::vector<int32_t> EnemyCrystalDropCountdownCounts;
    std::vector<int32_t> ExtraEnemyMasterIdsForDevilWand;
    int32_t EnemyDropItemDungeonMasterId = 0;
    FIELDS(EnemyPopupTurns, EnemyPopupCountThreshold, EnemyFloorMaxCount, EnemyAttackHitProbability,
           EnemyArrowHitProbability, EnemyArrowItemId, EnemyWakeUpProbabilityOnRoomEntered,
           EnemyWakeUpProbabilityOnAdjacency, PlayerArrowRange, PlayerWandRange, PlayerThrowItemRange,
           PlayerAttackHitProbability, PlayerItemHitProbability, PlayerArrowHitProbability,
           PlayerCriticalHitProbability, PlayerCriticalDamageCoefficient, PlayerMaxHp, PlayerMaxPower,
           PlayerSatietyDecTurns, PlayerHpAlertThreshold, PlayerSatietyAlertThreshold, PlayerHpNaturalHealing,
           PlayerSatietyIncreaseValueByPotion, TrapArrowHitProbability, DamageMinCoefficient, DamageMaxCoefficient,
           DeepSleepWakeUpProbability, EquipmentCorrectionValueLowerLimit, IncreaseUpperLimit, ScoreRankingMaxCount,
           HistoryMaxCount, ProtectionMaxCount, FloorReachingBonusScore, FloorAchievementBonusScore, FloorReplayTurns,
           FloorReplayTurnsInBossFloor, TutorialCharacterMasterId, BreadMasterId, RottenFoodItemMasterId,
           ActionLimitInfos, MessageHistoryCount, GuardianEvents, EnemyCrystalDropCountdownCounts,
           ExtraEnemyMasterIdsForDevilWand, EnemyDropItemDungeonMasterId)
    MASTERS
    const ItemMaster* BreadItemMaster() const;
    const ItemMaster* RottenFoodItemMaster() const;
    std::vector<const EnemyMaster*> ExtraEnemyMaster() const;
    const DungeonMaster* EnemyDropItemDungeonMaster() const;
};

struct GameSettingMasterStorehouse : MemberOf<GameSettingMaster, 2> {
    int32_t DefaultStorehouseCapacity = 0;
    FIELDS(DefaultStorehouseCapacity)
};

struct GameSettingMasterGifts : MemberOf<GameSettingMaster, 6> {
    std::vector<int32_t> OneTimeGiftMasterIds;
    std::optional<int32_t> DailyGiftMasterId;
    FIELDS(OneTimeGiftMasterIds, DailyGiftMasterId)
    MASTERS
    std::vector<const GiftMaster*> StartingGiftMaster() const;
    const GiftMaster* DailyGiftMaster() const;
};

struct GameSettingMasterOptionMenu : MemberOf<GameSettingMaster, 7> {
    std::vector<std::shared_ptr<OptionMenu>> Items;
    FIELDS(Items)
};

struct GameSettingMasterGallerySetting : MemberOf<GameSettingMaster, 8> {
    std::vector<GalleryReward> GalleryRewards;
    std::vector<GalleryReward> RanchRewards;
    int32_t FavoriteMaxCount = 0;
    std::vector<HomeAchievementEnemyCollectionBookAchievement> Achievements;
    FIELDS(GalleryRewards, RanchRewards, FavoriteMaxCount, Achievements)
};

}  // namespace pelmora

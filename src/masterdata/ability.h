#pragma once
#include "base/record.h"
#include "masterdata/item_category.h"

namespace pelmora {

enum class AbilityType : int32_t {
    None = 0,
    BeastKiller = 1000,
    InorganicKiller = 1001,
    DemiHumanKiller = 1002,
    DragonKiller = 1003,
    SlimeKiller = 1004,
    PlantKiller = 1005,
    DevilKiller = 1006,
    BeastProtector = 1007,
    InorganicProtector = 1008,
    DemiHumanProtector = 1009,
    DragonProtector = 1010,
    SlimeProtector = 1011,
    PlantProtector = 1012,
    DevilProtector = 1013,
    FireReduction = 2000,
    DefenseUp = 2001,
    BlastReduction = 2002,
    OffenseUp = 2003,
    ThunderReduction = 2004,
    IceReduction = 2005,
    NoEffectStatusBlindness = 3000,
    NoEffectStatusDeepSleep = 3001,
    NoEffectStatusConfusion = 3002,
    NoEffectStatusDoubleSpeed = 3003,
    NoEffectStatusHalfSpeed = 3004,
    NoEffectStatusShadowbind = 3005,
    NoEffectStatusTimeBomb = 3006,
    NoEffectPoison = 4000,
    NoEffectDowngradeEquippedWeapon = 4001,
    NoEffectDowngradeEquippedShield = 4002,
    NoEffectSwapLoc = 4003,
    NoEffectWarp = 4004,
    NoEffectEnemyTransformation = 4005,
    NoEffectEnemyDivision = 4006,
    MaintainSatiety = 4008,
    NoEffectTrap = 4009,
    SatietySpeedChange = 4011,
    ExpUp = 4013,
    AccuracyUp = 4015,
    CriticalHitUp = 4016,
    SureHitArrow = 4017,
    EvasionUp = 4018,
    NoEffectStatusSeal = 4019,
    DisallowEnemyDivision = 4020,
    ThroughArrow = 4021,
    NoEffectHalveHp = 4022,
    NoEffectSwapHp = 4023,
    EnemyNormalAttackAlwaysHit = 4024,
    NoEffectPercentageDamage = 4025,
    NoEffectDowngradeSwordAndShield = 4026,
    CriticalHitUpDuringAlertSatiety = 4027,
    MagicReflection = 4028,
    MaxHpUp = 4029,
    NoEffectTrip = 4030,
    NoEffectCurse = 4031,
    RandomEffect = 4032,
    BreadSkillSuppression = 4033,
    NoEffectEnemyCaptureSuccessRateUp = 4034
};

struct Ability {
    AbilityType Id{};
    int32_t Value = 0;
    FIELDS(Id, Value)
};

struct BonusAbilityLotteryItem {
    pelmora::Ability Ability;
    int32_t Probability = 0;  // per ten thousand; what is missing is the chance of none
    FIELDS(Ability, Probability)
    REQUIRED(Ability)
};

struct BonusAbilityLotteryTable {
    int32_t Rank = 0;
    std::vector<BonusAbilityLotteryItem> Items;
    FIELDS(Rank, Items)
    REQUIRED(Items)
};

// The bonus abilities that items of a category can carry, by rank.
struct BonusAbilityLotteryMaster {
    ItemCategoryType Type{};
    std::vector<BonusAbilityLotteryTable> LotteryTables;
    FIELDS(Type, LotteryTables)
    REQUIRED(LotteryTables)
};
inline ItemCategoryType IdentityOf(const BonusAbilityLotteryMaster& lottery) {
    return lottery.Type;
}

struct BonusAbilityRankLotteryItem {
    int32_t Value = 0;        // added to the item's rank
    int32_t Probability = 0;  // percent; what is missing is the chance of 0
    FIELDS(Value, Probability)
};

// How far above its rank an item's bonus ability may lie on a band of floors.
struct BonusAbilityRankLotteryTable {
    int32_t MaxFloor = 0;  // how many floors the band covers
    std::vector<BonusAbilityRankLotteryItem> Items;
    FIELDS(MaxFloor, Items)
    REQUIRED(Items)
};

}  // namespace pelmora

#pragma once
#include "base/record.h"
#include "masterdata/ability.h"
#include "masterdata/dungeon.h"
#include "masterdata/skill.h"

namespace pelmora {

enum class StrategyType : int32_t;        // strategy_type.h
enum class SkillConditionType : int32_t;  // strategy_type.h

enum class EnemyType : int32_t {
    None = 0,
    Beast = 1,
    Inorganic = 2,
    DemiHuman = 3,
    Dragon = 4,
    Slime = 5,
    Plant = 6,
    Devil = 7
};

// The abilities that hurt a race more and guard against it; nothing for None.
std::optional<AbilityType> GetEnemyKillerAbilityType(EnemyType race);
std::optional<AbilityType> GetEnemyProtectorAbilityType(EnemyType race);

// Where a defeated enemy's item is drawn from.
enum class EnemyDropItemTableType : int32_t { EnemyDropItemMaster = 0, FloorItemMaster = 1 };

enum class EnemyAttackMotionType : int32_t {
    Goblin_Knight = 0,
    Slime_Fairy = 1,
    Succuba = 2,
    DarkElf = 3,
    Mimic = 4,
    Dragon = 5,
    Samurai = 6,
    Boss = 7,
    BlizzardKnight = 8,
    Plant = 9,
    UnionSlime = 10
};

// How the use of an enemy's skill is shown.
enum class SkillMotionType : int32_t { OnlyPlay = 0, Attack = 1, Delegated = 2 };

struct EnemyMaster {
    int32_t Id = 0;
    std::string Name;
    std::string Description;
    EnemyType Type{};
    int32_t Hp = 0;
    int32_t Exp = 0;
    int32_t Atk = 0;
    int32_t Def = 0;
    StrategyType StrategyId{};
    int32_t StrategyValue1 = 0;  // what the values mean is up to the strategy
    int32_t StrategyValue2 = 0;
    std::vector<int32_t> StrategyRestValues;
    std::optional<pelmora::Skill> Skill;
    pelmora::SkillConditionType SkillConditionType{};
    int32_t SkillConditionValue = 0;
    int32_t SkillInvokeProbability = 0;  // percent
    std::string SkillInvokeMessage;
    int32_t InitialLightSleepProbability = 0;  // percent
    int32_t PopupLightSleepProbability = 0;    // percent
    std::vector<Ability> Abilities;
    bool CanMoveWater = false;
    bool IsBoss = false;
    bool IsQuad = false;              // fills four cells; its own is the upper left one
    int32_t ItemDropProbability = 0;  // percent
    EnemyDropItemTableType DropItemTableType{};
    int32_t ItemDropFloorCount = 0;
    std::optional<int32_t> DropItemTableDungeonMasterId;
    std::optional<pelmora::DropCrystal> DropCrystal;
    int32_t GoldDropProbability = 0;  // per ten thousand
    int32_t GoldBaseValue = 0;
    int32_t GoldCorrectionRate = 0;  // percent, up or down
    int32_t CaptureSuccessRate = 0;  // per ten thousand
    std::optional<int32_t> SecondFormEnemyMasterId;
    int32_t ImageId = 0;
    EnemyAttackMotionType AttackMotionId{};
    SkillMotionType SkillMotionId{};
    std::optional<int32_t> BossEncounterDramaId;
    std::optional<int32_t> BossDeathDramaId;
    std::string Memo;
    FIELDS(Id, Name, Description, Type, Hp, Exp, Atk, Def, StrategyId, StrategyValue1, StrategyValue2,
           StrategyRestValues, Skill, SkillConditionType, SkillConditionValue, SkillInvokeProbability,
           SkillInvokeMessage, InitialLightSleepProbability, PopupLightSleepProbability, Abilities, CanMoveWater,
           IsBoss, IsQuad, ItemDropProbability, DropItemTableType, ItemDropFloorCount, DropItemTableDungeonMasterId,
           DropCrystal, GoldDropProbability, GoldBaseValue, GoldCorrectionRate, CaptureSuccessRate,
           SecondFormEnemyMasterId, ImageId, AttackMotionId, SkillMotionId, BossEncounterDramaId, BossDeathDramaId,
           Memo)
    MASTERS

    SkillType SkillId() const { return Skill ? Skill->Id : SkillType{}; }
    bool IsDropCrystal() const { return DropCrystal && DropCrystal->Probability > 0; }
    bool CanCapture() const { return CaptureSuccessRate > 0; }
    const DungeonMaster* DropItemTableDungeonMaster() const;
};

// A row of an enemy's item lottery.
struct EnemyDropItemMaster {
    int32_t Id = 0;
    int32_t EnemyId = 0;
    int32_t ItemId = 0;
    int32_t Probability = 0;  // weight
    std::string Memo;
    FIELDS(Id, EnemyId, ItemId, Probability, Memo)
};

}  // namespace pelmora

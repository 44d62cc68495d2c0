#pragma once
#include "dungeon/actors/character_base.h"
#include "dungeon/core/lists.h"
#include "dungeon/skills/skill_base.h"
#include "masterdata/enemy.h"
#include "savedata/interruption.h"

namespace pelmora {

// What a blow has provoked; the run turns it into acts after the player's act.
enum class EnemyPassiveAct : int32_t { None = 0, Blast = 1, Division = 2, Warp = 3, ChangeAttribute = 4 };

// enemy.cpp: itself and its turns; enemy_drops.cpp: what it leaves; enemy_passive.cpp: how it reacts.
class Enemy : public CharacterBase {
public:
    Enemy(MainSystem& sys, const EnemyMaster& master, pelmora::Loc loc, pelmora::HpData hp,
          std::optional<int32_t> npcImageId = {});  // only for an Npc

    const EnemyMaster& Master() const { return _master; }
    int32_t Id() const { return _master.Id; }
    int32_t ImageId() const { return _master.ImageId; }
    EnemyType Type() const { return _master.Type; }
    int32_t GetStrategyRestValue(int32_t index, int32_t otherwise = 0) const {
        return SafeGet(_master.StrategyRestValues, index, otherwise);
    }
    bool IsBoss() const { return _master.IsBoss; }
    bool IsQuad() const override { return _master.IsQuad; }
    bool CanMoveWater() const override { return _master.CanMoveWater; }
    std::string Name() const override { return _master.Name; }
    std::string ToString() const override { return "E:" + Loc().ToString() + " " + Name(); }
    int32_t Exp() const override { return _master.Exp + ExpBonus; }
    int32_t Offense() const override;
    int32_t Defense() const override { return _master.Def + Statuses().AwakeningStatusBonus().Def; }
    std::vector<int32_t> GetAbilityValues(AbilityType type) const override;
    bool IsUseless() const override { return !IsBoss() && Hp() < 1; }
    float WalkingMotionSpeed() const override { return IsMetalSlime() ? 1 : CharacterBase::WalkingMotionSpeed(); }

    bool IsMetalBody() const override { return IsMetalSlime() || IsMetalKingSlime(); }
    bool IsMetalSlime() const { return ImageId() == 11; }
    bool IsBomberSeries() const { return ImageId() == 15 || ImageId() == 34; }
    bool IsSuccubusSeries() const { return ImageId() == 2 || ImageId() == 35; }
    bool IsFairySeries() const { return ImageId() == 3 || ImageId() == 31; }
    bool IsDevil() const { return ImageId() == 18; }
    bool IsDevilDragon() const { return ImageId() == 19; }
    bool IsDarkDragon() const { return ImageId() == 28; }
    bool IsRoadBear() const { return ImageId() == 32; }
    bool IsMetalKingSlime() const { return ImageId() == 40; }
    bool IsGeneralKnight() const { return ImageId() == 58; }
    bool IsKingSlime() const { return ImageId() == 69; }
    bool IsFireChanger() const { return ImageId() == 61; }  // now fire, now ice
    bool IsIceChanger() const { return ImageId() == 62; }
    bool IsStairsKeeper() const { return ImageId() == 51; }
    bool IsHealSlime() const { return ImageId() == 72; }
    bool IsGhostFamily() const { return IsGhostFamily(ImageId()); }
    static bool IsGhostFamily(int32_t imageId) { return imageId == 42 || imageId == 43; }

    SkillBase Skill;
    pelmora::StrategyType StrategyType;
    EnemyPassiveAct PassiveAct{};
    std::optional<pelmora::Loc> FollowLoc;  // the exit that it heads for
    pelmora::Loc NextLoc;                   // where it will stand at the end of the turn
    int32_t OffenseCorrection = 0, ExpBonus = 0;
    bool IsLooted = false;
    bool IsPseudoBoss = false;  // dies like an ordinary enemy

    bool IsOnFloor() const override;
    bool DirectAttackEnabled() const;
    bool CanInvokeSkill() const;
    bool InSight(pelmora::Loc target) const;
    std::vector<pelmora::Loc> Neighbors() const;  // the cells that touch it
    int32_t ChebyshevDistance(pelmora::Loc loc) const;
    bool WakeUpLightSleepIf(int32_t percent, RandomBase& random);
    StatusType GetInitialStatusType(RandomBase& random) const;
    void OnInitialFloorPlaced();
    bool IsLiveBomb() const { return StrategyType == StrategyType::Blast && !IsStatus(StatusType::Seal); }
    void SpendCharge();  // ends PowerCharged

    // Draws how a blow will end, and makes the act that plays it.
    DirectDamageResult CalcDamageResult(const CharacterBase& target, RandomBase& random) const;
    std::unique_ptr<Act> CreateActAttack(CharacterBase& target, pelmora::Loc targetLoc, RandomBase& random);

    void OnTurnStart() override;
    void OnTurnEnd(int32_t turnCount, bool isElapseTurn, RandomBase& random) override;
    void UpdateLoc(pelmora::Loc loc) override;
    bool ApplyStatus(StatusType type, StatusParams params = {Status::MaximumEffectiveTurns}) override;
    void IncreaseMaxHp(int32_t value) override { SetHp(Hp() + value, MaxHp() + value); }
    void DamageHp(int32_t damage, const DamageCause& cause, SkillDamageAttribute attributes,
                  RandomBase& random) override;
    void OnDied(DeathCauseType cause, bool isItemDropPromised) override;
    bool DropItemIf(bool isCrystalDropPromised, bool isItemDropPromised);
    ItemRef TakeAwayStealableItem();
    Routine AwakeByEatingBread(DungeonItem& bread);
    EnemyInterruptionData ToInterruptionData() const;

private:
    void DoPassive(const DamageCause& cause, SkillDamageAttribute attributes, RandomBase& random);
    bool DropGoldFromProbability();
    float HpPercent() const;
    const EnemyMaster& _master;
};

// Stands on a floor without being an opponent. The master gives all but the looks and the name.
class Npc final : public Enemy {
public:
    Npc(MainSystem& sys, int32_t imageId, std::string name, pelmora::Loc loc, const EnemyMaster& master)
        : Enemy(sys, master, loc, {master.Hp, master.Hp}, imageId), _name(std::move(name)) {}
    bool IsQuad() const override { return false; }
    std::string Name() const override { return _name; }
    int32_t Exp() const override { return 0; }
    bool HasAbility(AbilityType) const override { return true; }
    void OnTurnStart() override { ActCount = 1; }
    bool IsSummoner = false;  // talking to her summons an enemy

private:
    std::string _name;
};

struct EnemyFactory {
    static std::unique_ptr<Enemy> Create(MainSystem& sys, const EnemyMaster& master, pelmora::Loc loc,
                                         std::optional<int32_t> initialHp = {});
    // The statuses come back by RestoreStatus.
    static std::unique_ptr<Enemy> Create(MainSystem& sys, const EnemyInterruptionData& data, ItemRef stolenItem,
                                         const EnemyMaster& master);
};

}  // namespace pelmora

#pragma once
#include "dungeon/actors/character_base.h"
#include "dungeon/core/lists.h"
#include "dungeon/skills/skill_base.h"
#include "masterdata/enemy.h"
#include "masterdata/enemy_picture.h"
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

    bool Is(EnemyTrait trait) const { return _picture.Trait == trait; }
    bool IsMetalBody() const override { return IsMetalSlime() || IsMetalKingSlime(); }
    bool IsMetalSlime() const { return Is(EnemyTrait::MetalSlime); }
    bool IsBomberSeries() const { return Is(EnemyTrait::Bomber); }
    bool IsSuccubusSeries() const { return Is(EnemyTrait::Succubus); }
    bool IsFairySeries() const { return Is(EnemyTrait::Fairy); }
    bool IsDevil() const { return Is(EnemyTrait::Devil); }
    bool IsDevilDragon() const { return Is(EnemyTrait::DevilDragon); }
    bool IsDarkDragon() const { return Is(EnemyTrait::DarkDragon); }
    bool IsRoadBear() const { return Is(EnemyTrait::RoadBear); }
    bool IsMetalKingSlime() const { return Is(EnemyTrait::MetalKingSlime); }
    bool IsGeneralKnight() const { return Is(EnemyTrait::GeneralKnight); }
    bool IsKingSlime() const { return Is(EnemyTrait::KingSlime); }
    bool IsFireChanger() const { return Is(EnemyTrait::FireChanger); }  // now fire, now ice
    bool IsIceChanger() const { return Is(EnemyTrait::IceChanger); }
    bool IsStairsKeeper() const { return Is(EnemyTrait::StairsKeeper); }
    bool IsHealSlime() const { return Is(EnemyTrait::HealSlime); }
    bool IsGhostFamily() const { return Is(EnemyTrait::Ghost); }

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
    void OnInitialFloorPlaced();  // when it is first shown: new, asleep or after a break
    bool IsLiveBomb() const;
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
    const EnemyPicture& _picture;
};

// Stands on a floor without being an opponent. The master gives all but the looks and the name.
class Npc : public Enemy {
public:
    Npc(MainSystem& sys, int32_t imageId, std::string name, pelmora::Loc loc, const EnemyMaster& master)
        : Enemy(sys, master, loc, {master.Hp, master.Hp}, imageId), _name(std::move(name)) {}
    bool IsQuad() const override { return false; }
    std::string Name() const override { return _name; }
    int32_t Exp() const override { return 0; }
    bool HasAbility(AbilityType) const override { return true; }
    void OnTurnStart() override { ActCount = 1; }
    virtual std::unique_ptr<Act> Answer(Player& player);  // what happens when the player talks to it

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

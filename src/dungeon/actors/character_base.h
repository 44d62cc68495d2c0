#pragma once
#include <memory>
#include <optional>

#include "dungeon/actors/status.h"
#include "dungeon/actors/vitals.h"
#include "dungeon/core/damage_cause.h"
#include "dungeon/fwd.h"
#include "dungeon/view/character_sprite.h"
#include "masterdata/ability.h"

namespace pelmora {

enum class CharacterKind : uint8_t { Player, Enemy, Npc };

// Everybody who stands on a floor. Motions are in character_motions.cpp.
class CharacterBase : public ILocatable {
public:
    static constexpr int32_t MaxActCount = 2;
    CharacterBase(MainSystem& sys, CharacterKind kind, pelmora::Loc loc, pelmora::Dir dir,
                  std::unique_ptr<CharacterSprite> sprite);
    CharacterBase(const CharacterBase&) = delete;
    ~CharacterBase() override;
    void Dispose();  // hides it for good; its memory stays until the floor is left

    MainSystem& Sys;
    const CharacterKind Kind;
    bool IsPlayer() const { return Kind == CharacterKind::Player; }
    bool IsNpc() const { return Kind == CharacterKind::Npc; }
    Player* AsPlayer();  // null for everybody else
    Enemy* AsEnemy();    // null for the player

    pelmora::Loc Loc() const override { return _loc; }
    bool IsQuad() const override { return false; }
    pelmora::Dir Dir;
    Property<int32_t> Level{1};
    Property<pelmora::HpData> HpData;
    Property<pelmora::SatietyData> SatietyData{pelmora::SatietyData(100, 100)};
    Property<int32_t> Gold;
    int32_t Power = 0, MaxPower = 0;
    ItemRef StolenItem;    // what it has taken from the player
    int32_t ActCount = 0;  // acts left in this turn

    int32_t Hp() const { return HpData.Value().Hp; }
    int32_t MaxHp() const { return HpData.Value().MaxHp; }
    int32_t Satiety() const { return SatietyData.Value().Satiety; }
    int32_t MaxSatiety() const { return SatietyData.Value().MaxSatiety; }
    int32_t LevelValue() const { return Level; }
    bool IsFullHp() const { return Hp() == MaxHp(); }
    CharacterSprite& View() const { return *_sprite; }

    virtual bool IsUseless() const { return Hp() < 1; }  // acts no more
    virtual bool IsOnFloor() const { return true; }      // false for an enemy that has died or become another one
    virtual std::string Name() const = 0;
    virtual std::string ToString() const = 0;  // for developers
    virtual int32_t Exp() const { return 0; }
    virtual int32_t Offense() const { return 0; }
    virtual int32_t Defense() const { return 0; }
    virtual bool CanMoveWater() const { return false; }
    virtual bool IsMetalBody() const { return false; }
    virtual float WalkingMotionSpeed() const;
    virtual void OnTurnStart() = 0;
    virtual void OnTurnEnd(int32_t turnCount, bool isElapseTurn, RandomBase& random);
    virtual void OnDied(DeathCauseType cause, bool isItemDropPromised);

    // ── hit points, power, satiety, acts
    void HealHp(int32_t heal);
    virtual void HealHpAndMaxHpUp(int32_t heal, int32_t maxHpIncreasingAmount);
    void SwapHp(int32_t toHp);
    void HalveHp();
    virtual void DamageHp(int32_t damage, const DamageCause& cause, SkillDamageAttribute attributes,
                          RandomBase& random);
    virtual void IncreaseMaxHp(int32_t value) = 0;
    bool RecoverPower();  // whether there was something to recover
    void HealPower(int32_t value);
    virtual void IncreaseMaxPower(int32_t delta);
    void DamagePower(int32_t value);
    void IncreaseSatiety(int32_t value);
    void DecreaseSatiety(int32_t value);
    void IncreaseMaxSatiety(int32_t delta);
    void ConsumeActCount(int32_t value) { SetActCount(ActCount - value); }
    void GrantActCount(int32_t value) { SetActCount(ActCount + value); }
    void SetActCount(int32_t value) { ActCount = std::clamp(value, 0, MaxActCount); }

    // ── cells and directions
    virtual void UpdateLoc(pelmora::Loc loc);
    pelmora::Loc Front() const { return _loc.Forward(Dir); }
    bool IsOccupy(pelmora::Loc loc) const;
    bool IsNeighbor(pelmora::Loc loc) const;
    pelmora::Dir Toward(const CharacterBase& target) const;
    pelmora::Dir Toward(pelmora::Loc loc) const;
    void TurnAround(const CharacterBase& target) { Dir = Toward(target); }

    // ── place in the world
    Vec3 Position() const { return _position; }
    void SetPosition(Vec3 position);
    Vec3 PopupPosition() const { return IsQuad() ? _sprite->Position() : _position; }
    Vec3 ActualPosition() const { return _sprite->Position(); }
    bool Visible() const { return _sprite->Visible(); }
    void SetVisible(bool visible) { _sprite->SetVisible(visible); }

    // ── statuses
    const Status& Statuses() const { return _status; }
    bool IsStatus(StatusType type) const { return _status.Contains(type); }
    template <class... T>
    bool IsStatusAny(T... types) const {
        return (IsStatus(types) || ...);
    }
    bool IsStatusSleepFamily() const;
    bool IsBlindness() const;
    virtual bool ApplyStatus(StatusType type, StatusParams params = {Status::MaximumEffectiveTurns});
    void ForceApplyStatus(StatusType type, int32_t turns) { _status.Apply(type, {turns}); }  // ignores guards
    bool RemoveStatus(StatusType type) { return _status.Remove(type); }
    void RemoveStatusAll(int32_t exceptFlags = 0) { _status.RemoveAll(exceptFlags); }
    void ClearPermanentStatusFlags() { _status.ClearPermanentFlags(); }
    void ClearStatus() { _status.Clear(); }
    void RemoveStatusSleepFamily();
    void AssignStatus(const CharacterBase& other);
    virtual void RestoreStatus(const std::vector<int32_t>& data, std::optional<int32_t> doubleSpeedStep);
    std::optional<float> AdversityDamageFactor() const;
    std::optional<float> AdversityExpFactor() const;
    std::optional<int32_t> CalcPoisonDamage() const;  // of this turn

    // ── abilities
    virtual std::vector<int32_t> GetAbilityValues(AbilityType type) const = 0;
    virtual bool HasAbility(AbilityType type) const { return !GetAbilityValues(type).empty(); }
    std::optional<int32_t> GetAbilitySumValue(AbilityType type) const;
    std::optional<float> GetAbilityProductValue(AbilityType type) const;  // of the values as percentages
    // A percent test on the sum, drawn only by those who have it.
    bool Guard(AbilityType type, RandomBase& random) const;
    bool DrawStatusAilmentGuardProbability(StatusType type, RandomBase& random) const;
    int32_t CalcExpMagnification(int32_t exp) const;

    // ── motions that start at once
    void PlayWalk() { PlayWalk(Dir); }
    void PlayWalk(pelmora::Dir dir, bool dontRestoreEquipment = false);
    void PlayWalkWithSpeed(pelmora::Dir dir, float speed);
    void PlayStepping(pelmora::Dir dir) { PlayWalkWithSpeed(dir, 2); }
    void Play(Motion motion) { Play(motion, Dir); }
    void Play(Motion motion, pelmora::Dir dir);  // turns to dir first
    void PlayDamage();
    void PlaySleep();
    void PlayIdle() {
        IsStatusSleepFamily() ? PlaySleep() : PlayWalk();
    }  // a sleeping character keeps its sleep motion
    void PlayShoot(pelmora::Dir dir, int32_t arrowImageId);

    // ── motions to wait for
    Routine WaitAnimation(int frame = -1) const { return _sprite->WaitAnimation(frame); }
    Routine WaitAttackAnimation() const { return _sprite->WaitAttackAnimation(); }
    Routine RestoreWalkAnimation(int toWaitFrameNo = -1);
    Routine WalkAfter(float seconds);
    Routine PlaybackWalkIfNot();
    Routine PlayOneShot(Motion motion);  // to its end; restores nothing
    Routine PlayOneShotDamage();
    Routine Action(Motion motion, float pause = 0);  // to its end, then the walk
    Routine ActionReflectionSkill(pelmora::Dir dir);
    // The character keeps its direction afterwards, unless another is given.
    Routine ActionDamage(bool isWakeUpDeepSleep = false, std::optional<pelmora::Dir> walkDir = {});
    Routine ActionDamageWithPopup(int32_t damage, bool isCritical = false, bool isWakeUpDeepSleep = false,
                                  std::optional<pelmora::Dir> walkDir = {});
    Routine ActionEat();
    Routine ActionDrink(bool dontRestoreEquipment);
    Routine ActionDie();
    Routine ActionSummon();

protected:
    virtual void OnStatusAdded(StatusType type);
    virtual void OnStatusRemoved(StatusType type);
    void SetHp(int32_t hp, int32_t maxHp) { HpData = pelmora::HpData{hp, maxHp}; }
    Scope Disposables;

private:
    pelmora::Loc _loc;
    Vec3 _position;
    std::unique_ptr<CharacterSprite> _sprite;
    Status _status;
};

}  // namespace pelmora

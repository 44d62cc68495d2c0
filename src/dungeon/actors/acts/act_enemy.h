// What enemies do beside walking (act_walk.h) and striking (act_enemy_attack.h).
#pragma once
#include "dungeon/actors/acts/act.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/skills/damage_steps.h"

namespace pelmora {

class ActEnemyBase : public Act {  // the run is saved after it
public:
    explicit ActEnemyBase(pelmora::Enemy& enemy) : Act(enemy), Enemy(enemy) { ShouldSaveInterruptionData = true; }
    pelmora::Enemy& Enemy;
    bool IsInvalid() const override { return !Enemy.IsOnFloor(); }
};

// Uses its skill on somebody, or another one that suits the moment. With a cell the target must still be on it.
class ActEnemySkillAttack final : public ActEnemyBase {
public:
    ActEnemySkillAttack(pelmora::Enemy& enemy, CharacterBase& target, std::optional<Loc> targetLoc,
                        std::optional<SkillBase> skill = {});
    bool IsInvalid() const override;
    Routine Run(MainSystem& sys) override;

private:
    const SkillBase& Skill() const { return _skill ? *_skill : Enemy.Skill; }
    CharacterBase& _target;
    std::optional<Loc> _targetLoc;
    std::optional<SkillBase> _skill;
};

// Takes the statuses of Status::PositivesInBuffDeactivation from the player, in a white flash.
class ActEnemyBuffDeactivation final : public ActEnemyBase {
public:
    using ActEnemyBase::ActEnemyBase;
    Routine Run(MainSystem& sys) override;
    static Routine Flash(pelmora::Enemy& enemy, Vec3 center, MainSystem& sys);
};

class ActEnemyTakeBread final : public ActEnemyBase {  // the one on its own cell
public:
    ActEnemyTakeBread(pelmora::Enemy& enemy, FieldItemRef bread) : ActEnemyBase(enemy), _bread(std::move(bread)) {}
    Routine Run(MainSystem& sys) override;

private:
    FieldItemRef _bread;
};

class ActEnemySelfDestruction final : public ActEnemyBase {
public:
    ActEnemySelfDestruction(pelmora::Enemy& enemy, EnemyList involved, EnemyList secondary,
                            Proc::BlastDamageType playerDamage)
        : ActEnemyBase(enemy),
          _involved(std::move(involved)),
          _secondary(std::move(secondary)),
          _playerDamage(playerDamage) {}
    Routine Run(MainSystem& sys) override;

private:
    EnemyList _involved, _secondary;  // the enemies that it damages; the bombers that it sets off
    Proc::BlastDamageType _playerDamage;
};

class ActEnemyPersistentPoison final : public ActEnemyBase {
public:
    ActEnemyPersistentPoison(pelmora::Enemy& enemy, int32_t damage) : ActEnemyBase(enemy), _damage(damage) {}
    Routine Run(MainSystem& sys) override;

private:
    int32_t _damage;
};

// ── reactions to what was done to it: they cost it nothing

class ActEnemyPassiveBase : public ActEnemyBase {
public:
    explicit ActEnemyPassiveBase(pelmora::Enemy& enemy) : ActEnemyBase(enemy) { ConsumptionActCount = 0; }
};
class ActEnemyPassiveAttributeChange final : public ActEnemyPassiveBase {
public:
    ActEnemyPassiveAttributeChange(pelmora::Enemy& enemy, bool isActImmediately)
        : ActEnemyPassiveBase(enemy), _isActImmediately(isActImmediately) {}
    Routine Run(MainSystem& sys) override;

private:
    bool _isActImmediately;
};
class ActEnemyPassiveDivision final : public ActEnemyPassiveBase {
public:
    ActEnemyPassiveDivision(pelmora::Enemy& enemy, Loc destination)
        : ActEnemyPassiveBase(enemy), _destination(destination) {}
    Routine Run(MainSystem& sys) override;

private:
    std::optional<int32_t> CalcCloneEnemyMasterId(RandomBase& random) const;
    Loc _destination;
};
class ActEnemyPassiveWarp final : public ActEnemyPassiveBase {
public:
    using ActEnemyPassiveBase::ActEnemyPassiveBase;
    Routine Run(MainSystem& sys) override;
};

}  // namespace pelmora

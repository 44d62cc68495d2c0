#pragma once
#include "dungeon/actors/act.h"
#include "masterdata/enemy.h"

namespace pelmora {

// How an enemy strikes whoever stands beside it. A new kind of blow is a row in act_enemy_attack.cpp.
struct EnemyBlow {
    EnemyAttackMotionType Type{};
    int HitFrame = 0;        // of the motion: what was planned happens here
    int SecondHitFrame = 0;  // of those who strike twice
    int ApproachRate = 0;    // percent of a cell that it lunges
    pelmora::Motion Motion = Motion::Attack;
    bool IsBody = false;    // throws itself at the target
    bool HasStance = false;  // first it takes a stance
    bool HasSlash = false;  // a dark slash falls on the target
    bool HasSideEffect = true;  // its skill may ride on the blow
    bool HasCaptureStep = true;
};
const EnemyBlow& FindEnemyBlow(EnemyAttackMotionType type);

// Plays out a blow whose hit and damage were drawn when it was planned.
class ActEnemyAttack : public Act {
public:
    ActEnemyAttack(Enemy& enemy, CharacterBase& target, Loc targetLoc, DirectDamageResult damage);
    CharacterBase& Target;
    const Loc TargetLoc;
    bool IsInvalid() const override { return Target.Hp() < 1 || !Target.IsOccupy(TargetLoc); }
    Routine Run(MainSystem& sys) override;
    Routine RunAdditional(MainSystem& sys) override;

protected:
    Enemy& Attacker() const;
    bool IsHit() const { return _damage.IsHit(); }
    Routine HitAttack(CharacterBase& target, MainSystem& sys);
    Routine MissAttack(CharacterBase& target, bool isShoot, MainSystem& sys);

private:
    bool NeedsApplySideEffect(RandomBase& random) const;
    Routine StartAttack(bool isApplySideEffect, MainSystem& sys);
    Routine Outcome(bool isApplySideEffect, Routine wayBack, MainSystem& sys);

    const EnemyBlow& _blow;
    DirectDamageResult _damage;
};

void TurnToEachOther(Enemy& attacker, CharacterBase& target, MainSystem& sys);
// The motion of a blow that only makes the target flinch, before a skill does its work.
Routine PretendAttack(Enemy& enemy, CharacterBase& target, MainSystem& sys);

}  // namespace pelmora

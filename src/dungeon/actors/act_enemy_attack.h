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
    bool HasStance = false;     // first it takes a stance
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

private:
    Enemy& Attacker() const;
    bool NeedsApplySideEffect(RandomBase& random) const;
    Routine StartAttack(bool isApplySideEffect, MainSystem& sys);
    Routine StartMoveOnAttack(MainSystem& sys);
    Routine WaitAttack();
    Routine HitAttack(MainSystem& sys);
    Routine MissAttack(MainSystem& sys);

    const EnemyBlow& _blow;
    DirectDamageResult _damage;
};

}  // namespace pelmora

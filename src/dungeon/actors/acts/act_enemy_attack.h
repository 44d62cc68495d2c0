#pragma once
#include "dungeon/actors/acts/act_enemy.h"
#include "dungeon/view/motion.h"

namespace pelmora {

// How an enemy strikes whoever stands beside it. A new kind of blow is a row in act_enemy_attack.cpp.
struct EnemyBlow {
    EnemyAttackMotionType Type{};
    int HitFrame = 0;                         // of the motion: what was planned happens here
    int SecondHitFrame = 0;                   // of those who strike twice, unless they are sealed
    int ApproachRate = 0;                     // percent of a cell that it lunges
    pelmora::Motion Motion = Motion::Attack;  // of a single blow
    bool IsBody = false;                      // throws itself at the target
    bool HasStance = false;                   // first it takes a stance
    bool HasSlash = false;                    // a dark slash falls on the target, and it stays where it is
    bool HasSideEffect = true;                // its skill may ride on the blow
    bool HasCaptureStep = true;
};
const EnemyBlow& FindEnemyBlow(EnemyAttackMotionType type);

// Plays out a blow whose hit and damage were drawn when it was planned.
class ActEnemyAttack : public ActEnemyBase {
public:
    ActEnemyAttack(pelmora::Enemy& enemy, CharacterBase& target, Loc targetLoc, DirectDamageResult damage);
    CharacterBase& Target;
    const Loc TargetLoc;
    bool IsInvalid() const override;
    Routine Run(MainSystem& sys) override;
    Routine RunAdditional(MainSystem& sys) override;

protected:
    bool IsHit() const { return _damage.IsHit(); }
    Routine HitAttack(CharacterBase& target, MainSystem& sys);
    Routine MissAttack(CharacterBase& target, bool isShoot, MainSystem& sys);
    void TellMiss(CharacterBase& target, bool isShoot, MainSystem& sys);  // without the miss popup

    const EnemyBlow& _blow;
    const DirectDamageResult _damage;

private:
    std::optional<SideEffect> DecideSideEffect(RandomBase& random) const;
    Routine StartAttack(std::optional<SideEffect> sideEffect, MainSystem& sys);
    Routine Outcome(std::optional<SideEffect> sideEffect, Routine wayBack, MainSystem& sys);
};

// Two blows in one motion, each with its own outcome. The target dies only after the second.
class ActEnemyDoubleAttack final : public ActEnemyAttack {
public:
    ActEnemyDoubleAttack(pelmora::Enemy& enemy, CharacterBase& target, Loc targetLoc, DirectDamageResult first,
                         DirectDamageResult second)
        : ActEnemyAttack(enemy, target, targetLoc, first), _second(second) {}
    Routine Run(MainSystem& sys) override;

private:
    Routine StartAttack(MainSystem& sys);
    Routine WaitStartHit(int frame, Vec2 body);  // the shadow follows the body
    Routine Strike(DirectDamageResult damage, Vec3 popupOffset, float popupDepth, MainSystem& sys);
    Vec2 BodyPosition() const;

    const DirectDamageResult _second;
};

void TurnToEachOther(Enemy& attacker, CharacterBase& target, MainSystem& sys);
// The motion of a blow that only makes the target flinch, before a skill does its work.
Routine PretendAttack(Enemy& enemy, CharacterBase& target, MainSystem& sys);

}  // namespace pelmora

#pragma once
#include "dungeon/actors/act_enemy_attack.h"

namespace pelmora {

// An arrow for whoever stands first in its way. One that misses stays on the floor.
class ActEnemyShootArrowAttack final : public ActEnemyAttack {
public:
    ActEnemyShootArrowAttack(Enemy& enemy, CharacterBase& target, Loc targetLoc, DirectDamageResult damage)
        : ActEnemyAttack(enemy, target, targetLoc, damage) {
        IsKeepEvenIfActorDead = false;
    }
    Routine Run(MainSystem& sys) override;
};

// A confused enemy strikes the air, or shoots the wall.
class ActEnemyConfusionSwing final : public Act {
public:
    ActEnemyConfusionSwing(CharacterBase& enemy, Dir dir) : Act(enemy), _dir(dir) { ShouldSaveInterruptionData = true; }
    Routine Run(MainSystem& sys) override;

private:
    Dir _dir;
};

}  // namespace pelmora

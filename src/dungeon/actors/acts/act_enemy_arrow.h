#pragma once
#include "dungeon/actors/acts/act_enemy_attack.h"

namespace pelmora {

// An arrow for whoever stands first in its way. One that misses stays on the floor.
class ActEnemyShootArrowAttack final : public ActEnemyAttack {
public:
    using ActEnemyAttack::ActEnemyAttack;
    Routine Run(MainSystem& sys) override;
};

// A confused enemy strikes the air, or shoots the wall.
class ActEnemyConfusionSwing final : public ActEnemyBase {
public:
    ActEnemyConfusionSwing(pelmora::Enemy& enemy, Dir dir) : ActEnemyBase(enemy), _dir(dir) {}
    Routine Run(MainSystem& sys) override;

private:
    Dir _dir;
};

}  // namespace pelmora

#pragma once
#include <functional>

#include "dungeon/core/damage_cause.h"
#include "dungeon/fwd.h"
#include "tasks/routine.h"

namespace pelmora {

namespace ProcPlayerDirectAttack {
struct Blow {
    bool IsAlwaysHit = false, IsAlwaysCritical = false;
    float DamageFactor = 1;
    bool HasAnimation = true;                     // false: the caller shows the swing
    std::function<void(Enemy&)> OnHit = nullptr;  // as soon as it is decided
};
Enemy* FindTarget(const Player& player);  // whom a blow straight ahead reaches
bool DrawAttackHitProbability(const Player& player);
Routine Run(Player& player, Enemy& target, Blow blow, MainSystem& sys);
}  // namespace ProcPlayerDirectAttack

namespace ProcPlayerSwing {
Routine Run(Player& player, MainSystem& sys);  // at the air; it may find a trap
}

namespace ProcPlayerShoot {
// Where an arrow comes to rest in its target, that many cells away.
Vec3 CalcArrowEnd(Vec3 start, Loc way);
// The picture of a shot. Without a hit it ends a little earlier, before the wall or in the open.
Routine ShootArrowAnimation(Player& player, Loc destinationLoc, bool isHit, Dir arrowDir, int32_t arrowImageId,
                            MainSystem& sys);
}  // namespace ProcPlayerShoot

namespace ProcEnemyBodyAttack {
Routine Run(Enemy& sender, CharacterBase& target, Routine atHit, MainSystem& sys);  // it throws itself at the target
}

}  // namespace pelmora

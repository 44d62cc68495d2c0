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
Routine Run(Player& player, Enemy& target, Blow blow, MainSystem& sys);
}  // namespace ProcPlayerDirectAttack

namespace ProcPlayerSwing {
Routine Run(Player& player, MainSystem& sys);  // at the air; it may find a trap
}

}  // namespace pelmora

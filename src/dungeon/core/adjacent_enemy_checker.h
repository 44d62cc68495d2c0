#pragma once
#include <array>

#include "dungeon/core/floor.h"

namespace pelmora {

// Turns the player towards an enemy that has just become adjacent, the weakest first.
class AdjacentEnemyChecker {
public:
    Dir Update(const Player& player, const EnemyList& enemies, const Floor& floor);  // where to look
    void ClearPrev() { _prev = {}; }

private:
    std::array<const Enemy*, 8> _prev{};  // those who stood in each direction at the last check
};

}  // namespace pelmora

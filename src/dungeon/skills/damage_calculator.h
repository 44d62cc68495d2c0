// Every number of damage that a blow does. The coefficients of the game's settings come from the actor's run.
#pragma once
#include <cstdint>

#include "base/random.h"
#include "dungeon/fwd.h"

namespace pelmora::DamageCalculator {

int32_t CalcEnemyDamage(const Player& player, const Enemy& enemy, bool isCritical, float damageFactor,
                        RandomBase& random);
int32_t CalcEnemyCrystalArrowDamage(const Player& player, int32_t arrowStrength, const Enemy& enemy,
                                    RandomBase& random);
int32_t CalcEnemyEquipItemHitDamage(const Player& player, const DungeonItem& item, const Enemy& enemy,
                                    RandomBase& random);
int32_t CalcEnemyAttackDamage(const Enemy& enemy, const CharacterBase& target, RandomBase& random);
int32_t CapOnMetal(const CharacterBase& target, int32_t damage);  // a metal body loses one point at the most

}  // namespace pelmora::DamageCalculator

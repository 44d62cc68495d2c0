#pragma once
#include <array>

#include "dungeon/view/movements.h"

namespace pelmora {

enum class Effect : uint8_t;
enum class SoundEffects : uint8_t;

// How blows are staged. What a blow does is given as a routine, which begins on the frame that shows it.
namespace CharacterUtils {
float GetAttackPositionZ(const CharacterBase& character);
Vec3 CalcPlayerAttackDstPosition(const Player& player);
Vec3 CalcEnemyAttackDstPosition(const Enemy& attacker, const CharacterBase& target);

// Up to the frame of the hit. The caller goes on with the blow and with RestoreWalk.
Routine AttackAndWaitToHit(Player& player);
Routine AttackAndWaitToHit(Enemy& enemy);
Routine SkillAttackAndWaitToHit(Enemy& enemy);
Routine MoveDuringDirectAttack(Player& player);
Routine Lunge(Enemy& attacker, const CharacterBase& target);
// The same with the lunge.
Routine DirectAttackAnimation(Player& player);
Routine DirectAttackAnimation(Enemy& sender, CharacterBase& target);
Routine SkillAttackAnimation(Enemy& sender, CharacterBase& target);

// Whole blows.
Routine SwingingDownFist(Player& player, Routine atHit);
Routine SwingingDownFistWithEffect(Player& player, Effect effect, SoundEffects sound, Routine atHit);
// A wide slash over the three cells in front; where nobody stands, the routine is missing.
Routine CrystalAttackFront3(Player& player, std::array<Routine, 3> atHits, int32_t effectType);
Routine Miss(Player& player, CharacterBase& target);
Routine RestoreWalk(CharacterBase& character);
}  // namespace CharacterUtils

}  // namespace pelmora

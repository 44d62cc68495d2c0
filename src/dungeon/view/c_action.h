// Movements over time. None of them decides anything.
#pragma once
#include <functional>
#include <string_view>

#include "dungeon/core/config.h"
#include "dungeon/fwd.h"
#include "dungeon/view/u_tween.h"
#include "tasks/routine.h"

namespace pelmora {

// Something that flies in a straight line: arrows, balls, stars, thrown things. A new one is a row in flights.cpp.
struct Flight {
    std::string_view Picture;  // an effect's name; with {0}: a picture with a number
    float Speed = Config::ShootSpeed;
    bool IsTurned = true;  // drawn towards the south
    float Scale = 1;
};
extern const Flight kArrowFlight, kFireballFlight, kIceballFlight;

namespace CAction {
Routine Move(CharacterBase& character, float duration, Vec3 dst);
Routine MoveWithEase(CharacterBase& character, float duration, Vec3 dst, EaseType ease);
Routine Ease(EaseType ease, float duration, float from, float to, std::function<void(float)> set);
Routine Fly(const Flight& flight, Vec3 src, Vec3 dst, Dir dir, int32_t number, MainSystem& sys);
Routine DeadEnemy(Enemy& enemy);
Routine QuakeScreen(float duration, MainSystem& sys);
Routine Warp(CharacterBase& target);
}  // namespace CAction

// How blows are staged.
namespace CharacterUtils {
float GetAttackPositionZ(const CharacterBase& character);
Vec3 CalcEnemyAttackDstPosition(const Enemy& attacker, const CharacterBase& target);
Routine MoveDuringDirectAttack(Player& player);
Routine SwingingDownFist(Player& player, Routine atHit);  // the motion; at its frame 7 what the blow does
Routine RestoreWalk(CharacterBase& character);
}  // namespace CharacterUtils

}  // namespace pelmora

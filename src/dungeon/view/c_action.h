// Movements over time. None of them decides anything.
#pragma once
#include <array>
#include <functional>
#include <string_view>

#include "dungeon/core/config.h"
#include "dungeon/fwd.h"
#include "dungeon/view/u_tween.h"
#include "tasks/cancellation.h"
#include "tasks/routine.h"

namespace pelmora {

enum class Effect : uint8_t;
enum class SoundEffects : uint8_t;

// Something that flies in a straight line: arrows, balls, stars. A new one is a row in flights.cpp.
struct Flight {
    std::string_view Picture;  // {0} is its number
    float Speed = Config::ShootSpeed;
    std::string_view Motion = "play";  // none: a still picture, whose head is on top
};
extern const Flight kArrowFlight, kFireballFlight, kIceballFlight;

namespace CAction {
Routine Run(float duration, std::function<void(float elapsed)> action);
Routine Ease(EaseType ease, float duration, float from, float to, std::function<void(float)> set);
Routine Ease(EaseType ease, float duration, Vec3 from, Vec3 to, std::function<void(Vec3)> set);
Routine Lerp(float duration, float from, float to, std::function<void(float)> set);
Routine Lerp(float duration, Vec3 from, Vec3 to, std::function<void(Vec3)> set);
Routine EaseFade(engine::SceneObject& picture, EaseType ease, float from, float to, float duration);

Routine Move(CharacterBase& character, float duration, Vec3 dst);
Routine MoveWithEase(CharacterBase& character, float duration, Vec3 dst, EaseType ease);
// A step as people take it outside of turns; a cancelled one is over at once.
Routine MoveCharacterWithSyncCamera(CharacterBase& target, Loc from, Loc to, CancellationToken token = {});
Routine Fly(const Flight& flight, Vec3 src, Vec3 dst, Dir dir, int32_t number, MainSystem& sys);
Routine DeadEnemy(Enemy& enemy);
Routine QuakeScreen(float duration, MainSystem& sys);
Routine Warp(CharacterBase& target);  // up and out of sight
}  // namespace CAction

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
Routine Lunge(Enemy& attacker, const CharacterBase& target);  // takes no time where nobody sees it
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

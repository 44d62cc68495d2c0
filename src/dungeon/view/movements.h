// Movements over time. None of them decides anything.
#pragma once
#include <functional>
#include <string_view>

#include "dungeon/core/config.h"
#include "dungeon/fwd.h"
#include "dungeon/view/ease_curves.h"
#include "tasks/cancellation.h"
#include "tasks/routine.h"

namespace pelmora {

// Something that flies in a straight line: arrows, balls of fire and ice. A new one is a row in flights.cpp.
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

}  // namespace pelmora

// Moves things over time and tells when they have arrived. When the object goes away meanwhile, the task ends
// cancelled.
#pragma once
#include "engine/animator.h"
#include "engine/graphic.h"
#include "tasks/timeline.h"

namespace pelmora::engine {

using Vector3Animation = Animation<Vec3>;
using ColorAnimation = Animation<Color>;
using EasingRef = std::shared_ptr<const EasingFunction>;  // Easing<SineEase>(EasingMode::EaseOut); none: linear

// From where it is, unless another start is given.
Task<> TweenPositionAsync(Handle<SceneObject> object, Vec3 to, float seconds, EasingRef easing = nullptr);
Task<> TweenPositionAsync(Handle<SceneObject> object, Vec3 from, Vec3 to, float seconds, EasingRef easing = nullptr);
Task<> TweenScaleAsync(Handle<SceneObject> object, Vec2 to, float seconds, EasingRef easing = nullptr);
Task<> TweenScaleAsync(Handle<SceneObject> object, Vec2 from, Vec2 to, float seconds, EasingRef easing = nullptr);

// Slides along x in a fifth of a second: from one place to another, from aside to 0, and away again.
Task<> BringAsync(Handle<SceneObject> object, float fromX, float toX, EasingRef easing = nullptr);
Task<> BringInAsync(Handle<SceneObject> object, float fromX);
Task<> BringOutAsync(Handle<SceneObject> object, float toX);

Task<> FadeAsync(Handle<CanvasGroup> group, float alpha, float seconds, EasingRef easing = nullptr,
                 CancellationToken token = {});
void SetVisible(CanvasGroup& group, bool isVisible);  // at once, for eyes and fingers

// Plays the state of that name, or the first one, until it is left or the animator is gone. Cancelled, it jumps to its
// end. The task succeeds in each case.
Task<> PlayAsync(Handle<Animator> animator, std::string state, bool isForward, CancellationToken token = {});
inline Task<> PlayAsync(Handle<Animator> animator, std::string state = {}, CancellationToken token = {}) {
    return PlayAsync(std::move(animator), std::move(state), true, std::move(token));
}

}  // namespace pelmora::engine

#include "engine/tweens.h"

#include "tasks/task_helper.h"

namespace pelmora::engine {

namespace {

template <class T>
Task<> Tween(Handle<SceneObject> object, T from, T to, float seconds, EasingRef easing, CancellationToken token,
             std::function<void(T)> write) {
    if (!object) throw Cancelled{};
    const auto animation =
        std::make_shared<Animation<T>>(from, to, TimeSpan::FromMilliseconds(int64_t(seconds * 1000)));
    animation->EasingFunction = std::move(easing);
    const CancellationTokenSource gone(token, object->CancelOnDestroy());
    co_await StartAsync(animation, [&] { write(animation->Value()); }, gone.Token());
    gone.Token().ThrowIfCancellationRequested();
}

// What belongs to the canvas is placed by its rectangle.
Vec3 PlaceOf(const SceneObject& object) {
    return object.Rect() ? Vec3(object.Rect()->AnchoredPosition()) : object.LocalPosition();
}
void SetPlace(SceneObject& object, Vec3 place) {
    if (object.Rect())
        object.Rect()->SetAnchoredPosition(place);
    else
        object.SetLocalPosition(place);
}

}  // namespace

Task<> TweenPositionAsync(Handle<SceneObject> object, Vec3 to, float seconds, EasingRef easing) {
    return TweenPositionAsync(object, object ? PlaceOf(*object) : to, to, seconds, std::move(easing));
}
Task<> TweenPositionAsync(Handle<SceneObject> object, Vec3 from, Vec3 to, float seconds, EasingRef easing) {
    return Tween<Vec3>(object, from, to, seconds, std::move(easing), {},
                       [object](Vec3 place) { SetPlace(*object, place); });
}

Task<> TweenScaleAsync(Handle<SceneObject> object, Vec2 to, float seconds, EasingRef easing) {
    return TweenScaleAsync(object, object ? object->LocalScale() : to, to, seconds, std::move(easing));
}
Task<> TweenScaleAsync(Handle<SceneObject> object, Vec2 from, Vec2 to, float seconds, EasingRef easing) {
    return Tween<Vec2>(object, from, to, seconds, std::move(easing), {},
                       [object](Vec2 scale) { object->SetLocalScale(scale); });
}

Task<> BringAsync(Handle<SceneObject> object, float fromX, float toX, EasingRef easing) {
    return Tween<float>(object, fromX, toX, 0.2f, std::move(easing), {}, [object](float x) {
        Vec3 place = PlaceOf(*object);
        place.x = x;
        SetPlace(*object, place);
    });
}

Task<> BringInAsync(Handle<SceneObject> object, float fromX) {
    if (!object) return CompletedTask();
    const Vec3 place = PlaceOf(*object);
    SetPlace(*object, {fromX, place.y, place.z});
    return BringAsync(object, fromX, 0, Easing<SineEase>(EasingMode::EaseOut));
}

Task<> BringOutAsync(Handle<SceneObject> object, float toX) {
    if (!object) return CompletedTask();
    return BringAsync(object, PlaceOf(*object).x, toX, Easing<SineEase>(EasingMode::EaseIn));
}

Task<> FadeAsync(Handle<CanvasGroup> group, float alpha, float seconds, EasingRef easing, CancellationToken token) {
    if (!group) return TaskSource<>().Task();  // cancelled
    if (seconds == 0) {
        group->Alpha = alpha;
        return CompletedTask();
    }
    return Tween<float>(group->Object(), group->Alpha, alpha, seconds, std::move(easing), std::move(token),
                        [group](float a) {
                            if (group) group->Alpha = a;
                        });
}

void SetVisible(CanvasGroup& group, bool isVisible) {
    group.Alpha = isVisible ? 1 : 0;
    group.BlocksRaycasts = isVisible;
}

Task<> PlayAsync(Handle<Animator> animator, std::string state, bool isForward, CancellationToken token) {
    if (!animator) co_return;
    animator->Play(state, isForward);
    const auto isPlaying = [&, played = animator->CurrentState()] {
        return played && animator && animator->IsActiveAndEnabled() && animator->CurrentState() == played;
    };
    co_await WaitUntil([&] { return !isPlaying() || token.IsCancellationRequested(); });
    if (isPlaying()) animator->Finish();
}

}  // namespace pelmora::engine

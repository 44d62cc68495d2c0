// Animates a property of a drama's view model:
//     co_await Animate(element, &Element::Position, {360, 508}, 300, token);
#pragma once
#include "drama/view_models.h"
#include "tasks/timeline.h"

namespace pelmora::drama {

inline Quaternion Mix(const Quaternion& from, const Quaternion& to, float progress) {
    return from.Lerp(to, progress);
}
template <class T>
T Mix(const T& from, const T& to, float progress) {
    return from + (to - from) * progress;
}
// What has no colour yet becomes visible in the new one.
inline std::optional<engine::Color> Mix(const std::optional<engine::Color>& from,
                                        const std::optional<engine::Color>& to, float progress) {
    if (!to) return progress < 1 ? from : to;
    return Mix(from.value_or(to->WithAlpha(0)), *to, progress);
}
inline std::optional<Vec2> Mix(const std::optional<Vec2>& from, const std::optional<Vec2>& to, float progress) {
    return Mix(from.value_or(*to), *to, progress);
}

// Evenly, and exactly to the new value in the end; at once without a duration. Cancelled, it stays where it is.
template <class Owner, class Holder, class T>
Task<> Animate(std::shared_ptr<Owner> owner, Property<T> Holder::* property, std::type_identity_t<T> to,
               int32_t milliseconds, CancellationToken token) {
    Property<T>& value = (*owner).*property;
    if (milliseconds > 0) {
        const T from = value;
        const auto timeline = std::make_shared<AnimationTimeline>(TimeSpan::FromMilliseconds(milliseconds));
        co_await StartAsync(
            timeline,
            [&] {
                if (!token.IsCancellationRequested()) value = Mix(from, to, timeline->Progress());
            },
            token);
        token.ThrowIfCancellationRequested();
    }
    value = std::move(to);
}

}  // namespace pelmora::drama

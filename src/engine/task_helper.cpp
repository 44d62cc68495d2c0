#include "engine/task_helper.h"

namespace pelmora::engine {

Task<> Delay(float seconds, Handle<SceneObject> object, CancellationToken token) {
    token.ThrowIfCancellationRequested();
    if (!object) throw Cancelled{};
    if (!object->IsActive()) co_return;
    constexpr auto wait = [](float s) -> Routine { co_await Seconds(s); };
    co_await StartCoroutine(wait(seconds), object, token);
}

Until WaitFrame(int frames, std::optional<Handle<SceneObject>> checkObject, CancellationToken token) {
    const auto& scheduler = Scheduler::Current();
    return Until([&scheduler, checkObject, token, end = scheduler.Frame() + frames] {
        return scheduler.Frame() >= end || (checkObject && !*checkObject) || token.IsCancellationRequested();
    });
}

Until WaitSeconds(float seconds, std::optional<Handle<SceneObject>> checkObject, CancellationToken token) {
    return WaitFrame(TicksOf(seconds), checkObject, std::move(token));
}

}  // namespace pelmora::engine

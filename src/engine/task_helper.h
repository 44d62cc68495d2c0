// Waits and routines that end with a scene object. Those without one are in tasks/task_helper.h.
#pragma once
#include <optional>

#include "engine/scene.h"
#include "tasks/task_helper.h"

namespace pelmora::engine {

// The routine takes no further step, and the task ends cancelled, when the object is destroyed. Without an object it
// runs like any other.
template <class T>
Task<T> StartCoroutine(RoutineOf<T> routine, Handle<SceneObject> checkObject, CancellationToken token = {}) {
    const CancellationTokenSource gone(token, checkObject ? checkObject->CancelOnDestroy() : CancellationToken());
    co_return co_await pelmora::StartCoroutine(std::move(routine), gone.Token());
}

// Seconds of game time. Nobody waits for what isn't to be seen: on an inactive object it ends at once.
Task<> Delay(float seconds, Handle<SceneObject> object, CancellationToken token = {});

// Inside a routine: ends early, without an error, when the token is cancelled or an object that was given is destroyed.
Until WaitFrame(int frames, std::optional<Handle<SceneObject>> checkObject = {}, CancellationToken token = {});
Until WaitSeconds(float seconds, std::optional<Handle<SceneObject>> checkObject = {}, CancellationToken token = {});

// A handler for OnSuccess, Then and streams that runs only while the object exists; later the work ends cancelled.
template <class F>
auto WhileExists(Handle<SceneObject> object, F handler) {
    return [object, handler = std::move(handler)]<class... Args>(Args&&... args) -> decltype(auto) {
        if (!object) throw Cancelled{};
        return handler(std::forward<Args>(args)...);
    };
}

}  // namespace pelmora::engine

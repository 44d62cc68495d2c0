// Waits for tasks, and routines as tasks. Inside a routine, wait with NextFrame, Seconds and Until instead.
//     co_await DelayFrame(2);
//     co_await Delay(TimeSpan::FromSeconds(1), token);
//     const int choice = co_await StartCoroutine(ChooseIterator(), token);
#pragma once
#include <functional>

#include "tasks/combinators.h"
#include "tasks/scheduler.h"

namespace pelmora {

// Ends in the pass of waits after the next `frames` ones. These two succeed also when they are cancelled midway: test
// the token afterwards if it matters.
Task<> DelayFrame(int frames, CancellationToken token = {});
// The test is first asked in the next pass of waits.
Task<> WaitUntil(std::function<bool()> test, CancellationToken token = {});

// Ends when the clock is past now plus the span, at once when that is not positive; cancelled when its token is.
Task<> Delay(TimeSpan span, CancellationToken token = {});

// Advances it once per tick until it says that it is over. Cancelling disposes it, and the task succeeds all the same.
Task<> Run(std::shared_ptr<IUpdatable> updatable, CancellationToken token = {});

// The first step runs inside the call.
Task<> StartCoroutine(Routine routine, CancellationToken token = {});
template <class T>
Task<T> StartCoroutine(RoutineOf<T> routine, CancellationToken token = {});
// For a routine that goes on after it has told its result. The first result counts; without one it is an empty value.
//     StartCoroutine<Page>([&](auto result) { return Load(result); })
template <class T, std::invocable<TaskSource<T>> Factory>
Task<T> StartCoroutine(Factory factory, CancellationToken token = {});

// Runs the action two passes of waits later, when everything made in this tick has found its place.
template <class F>
auto OnNextFrame(F action) {
    return OnSuccess(DelayFrame(1), std::move(action));
}

void Post(std::function<void()> action);

template <class T, std::invocable<TaskSource<T>> Factory>
Task<T> StartCoroutine(Factory factory, CancellationToken token) {
    TaskSource<T> result;
    const auto end = StartCoroutine(Routine(factory(result)), std::move(token));
    end.OnEnd([result, end] { end.Exception() ? result.TrySetException(end.Exception()) : result.TrySetResult(T{}); });
    return result.Task();
}
template <class T>
Task<T> StartCoroutine(RoutineOf<T> routine, CancellationToken token) {
    constexpr auto tell = [](RoutineOf<T> r, TaskSource<T> result) -> Routine { result.TrySetResult(co_await r); };
    return StartCoroutine<T>([&](TaskSource<T> result) { return tell(std::move(routine), result); }, std::move(token));
}

}  // namespace pelmora

// Work behind tasks, for places that are no coroutines themselves. A handler may return a task, which is awaited, too.
//     OnSuccess(LoadAsync(), [this](Page page) { Show(page); }).FireAndForget();
#pragma once
#include <functional>
#include <stdexcept>
#include <vector>

#include "tasks/events.h"
#include "tasks/task.h"

namespace pelmora {

namespace detail {
template <class T>
struct TaskValue {
    using Type = T;
};
template <class T>
struct TaskValue<Task<T>> {
    using Type = T;
    static constexpr bool kIsTask = true;
};
template <class F, class... Args>
using HandlerValue = typename TaskValue<std::invoke_result_t<F, Args...>>::Type;

template <class F, class... Args>
Task<HandlerValue<F, Args...>> Call(F& handler, Args... args) {
    if constexpr (requires { TaskValue<std::invoke_result_t<F, Args...>>::kIsTask; })
        co_return co_await handler(std::move(args)...);
    else
        co_return handler(std::move(args)...);
}
}  // namespace detail

// The handler gets the value, and runs only when there is one; a failure or cancellation goes on to the returned task.
template <class F>
auto OnSuccess(Task<> task, F handler) -> Task<detail::HandlerValue<F>> {
    co_await task;
    co_return co_await detail::Call(handler);
}
template <class T, class F>
auto OnSuccess(Task<T> task, F handler) -> Task<detail::HandlerValue<F, T>> {
    co_return co_await detail::Call(handler, co_await task);
}

// The handler gets the ended task and runs however it ended. The task's own failure ends here.
template <class T, class F>
auto Then(Task<T> task, F handler) -> Task<detail::HandlerValue<F, Task<T>>> {
    co_await task.NoThrow();
    co_return co_await detail::Call(handler, task);
}

// As Then, but the task's failure is reported to the program before the handler runs.
template <class T, class F>
auto ThenWithTask(Task<T> task, F handler) {
    task.FireAndForget();
    return Then(std::move(task), std::move(handler));
}

// Lets the handler see an error of one kind on its way.
template <class Error, class F>
Task<> OnError(Task<> task, F handler) {
    try {
        co_await task;
    } catch (const Error& error) {
        handler(error);
        throw;
    }
}

// True when it was cancelled; other failures are thrown.
template <class T>
Task<bool> NoThrowOnCancel(Task<T> task) {
    co_await task.NoThrow();
    if (task.IsFaulted()) std::rethrow_exception(task.Exception());
    co_return task.IsCanceled();
}

// Ends with the last of them; a failure outranks a cancellation.
Task<> WhenAll(std::vector<Task<>> tasks);

// The one that ends first, however it ended; of those that have ended already, the first in order. The others go on.
template <class T>
Task<Task<T>> WhenAny(std::vector<Task<T>> tasks) {
    const TaskSource<Task<T>> first;
    for (const auto& task : tasks) task.OnEnd([first, task] { first.TrySetResult(task); });
    return first.Task();
}

using AsyncAction = std::function<Task<>(CancellationToken)>;
template <class T>
using AsyncFunc = std::function<Task<T>(CancellationToken)>;

// Starts all in order and ends as the first to end; the others are then cancelled through the source, which must live
// on.
template <class T>
Task<T> First(CancellationTokenSource& source, std::vector<AsyncFunc<T>> functions) {
    if (functions.empty()) throw std::invalid_argument("tasks must contain at least one task");
    std::vector<Task<T>> tasks;
    for (const auto& start : functions) tasks.push_back(start(source.Token()));
    const Task<T> winner = co_await WhenAny(std::move(tasks));
    source.Cancel();
    co_return winner.Result();
}

// Cancels the task when the token is; ends with the registration.
template <class T>
Subscription Register(const CancellationToken& token, const TaskSource<T>& source) {
    return token.Register([source] { source.TrySetCanceled(); });
}

// Keeps something until the task has ended, and lets go of it before whoever awaits the returned task goes on.
template <class Disposable, class T>
Task<T> DisposeOn([[maybe_unused]] Disposable disposable, Task<T> task) {
    co_return co_await task;
}

// The next element of a stream. Cancelled with its token or, without one, when the stream goes away first.
template <class... Args>
auto ToFirstTask(const Subject<Args...>& stream, const CancellationToken& token = {}) {
    using T = typename decltype([] {
        if constexpr (sizeof...(Args) == 0)
            return std::type_identity<void>();
        else
            return std::type_identity<std::decay_t<Args>...>();
    }())::type;
    const TaskSource<T> first;
    Scope waiting;  // keeps the subscriptions, not the source: else nothing would ever end it
    waiting += stream.Subscribe([first](Args... args) { first.TrySetResult(args...); });
    waiting += Register(token, first);
    return DisposeOn(std::move(waiting), first.Task());
}

}  // namespace pelmora

// Task<T>: an eager coroutine. It ends completed, failed or cancelled, and whoever awaits it goes on inline, inside
// the call that ended it, in the order in which they began to wait. Dropping the handle does not stop the work.
#pragma once
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>
#include <vector>

#include "tasks/cancellation.h"

namespace pelmora {

enum class TaskStatus { Running, Completed, Faulted, Cancelled };

template <class T = void>
class Task;

namespace detail {

struct TaskStateBase {
    TaskStatus status = TaskStatus::Running;
    TaskStatus outcome = TaskStatus::Completed;
    std::exception_ptr error;  // set when faulted or cancelled
    std::vector<std::function<void()>> waiters;

    void Fail(std::exception_ptr e) {
        error = std::move(e);
        try {
            std::rethrow_exception(error);
        } catch (const Cancelled&) {
            outcome = TaskStatus::Cancelled;
        } catch (...) {
            outcome = TaskStatus::Faulted;
        }
    }
    void ReportFailure() const;  // to the program's unhandled errors; cancellations are silent
    void Finish() {              // every waiter has run when this returns
        status = outcome;
        for (const auto all = std::exchange(waiters, {}); const auto& go : all) go();
    }
};

template <class T>
struct TaskState : TaskStateBase {
    std::optional<T> value;
    T Get() {
        if (error) std::rethrow_exception(error);
        if constexpr (std::is_copy_constructible_v<T>)
            return *value;
        else
            return std::move(*value);
    }
};
template <>
struct TaskState<void> : TaskStateBase {
    void Get() const {
        if (error) std::rethrow_exception(error);
    }
};

template <class T>
struct TaskPromiseBase {
    std::shared_ptr<TaskState<T>> state = std::make_shared<TaskState<T>>();

    Task<T> get_return_object();
    std::suspend_never initial_suspend() noexcept { return {}; }
    struct Final {
        bool await_ready() noexcept { return false; }
        template <class P>
        void await_suspend(std::coroutine_handle<P> frame) noexcept {
            const auto state = std::move(frame.promise().state);
            frame.destroy();  // the parameters are gone before anybody goes on
            state->Finish();
        }
        void await_resume() noexcept {}
    };
    Final final_suspend() noexcept { return {}; }
    void unhandled_exception() { state->Fail(std::current_exception()); }
};
template <class T>
struct TaskPromise : TaskPromiseBase<T> {
    template <class U>
    void return_value(U&& value) {
        this->state->value.emplace(std::forward<U>(value));
    }
};
template <>
struct TaskPromise<void> : TaskPromiseBase<void> {
    void return_void() {}
};

}  // namespace detail

template <class T>
class [[nodiscard]] Task {
public:
    using promise_type = detail::TaskPromise<T>;
    using State = detail::TaskState<T>;

    Task() = default;  // "no task", as a provider answers that does not know the asset
    explicit Task(std::shared_ptr<State> state) : _state(std::move(state)) {}

    explicit operator bool() const { return _state != nullptr; }
    TaskStatus Status() const { return _state->status; }
    bool IsCompleted() const { return _state->status != TaskStatus::Running; }  // however it ended
    bool IsFaulted() const { return _state->status == TaskStatus::Faulted; }
    bool IsCanceled() const { return _state->status == TaskStatus::Cancelled; }
    std::exception_ptr Exception() const { return _state->error; }
    T Result() const { return _state->Get(); }  // only when ended; throws its error

    // Runs inside the call that ends the task, or at once when it has ended. The action must not throw.
    void OnEnd(std::function<void()> action) const {
        if (IsCompleted())
            action();
        else
            _state->waiters.push_back(std::move(action));
    }

    // For work that nobody awaits: a failure is reported to the program, once; a cancellation is silent.
    void FireAndForget() const {
        if (!_state) return;
        if (IsCompleted())
            _state->ReportFailure();
        else
            _state->waiters.push_back([state = _state.get()] { state->ReportFailure(); });
    }

    // co_await task.NoThrow(); waits for the end, whatever it is.
    auto NoThrow() const {
        struct EndAwaiter : Awaiter {
            void await_resume() const noexcept {}
        };
        return EndAwaiter{{_state}};
    }

    struct Awaiter {
        std::shared_ptr<State> state;
        bool await_ready() const noexcept { return state->status != TaskStatus::Running; }
        void await_suspend(std::coroutine_handle<> waiter) { state->waiters.emplace_back(waiter); }
        T await_resume() { return state->Get(); }
    };
    Awaiter operator co_await() const { return Awaiter{_state}; }

private:
    std::shared_ptr<State> _state;
};

template <class T>
Task<T> detail::TaskPromiseBase<T>::get_return_object() {
    return Task<T>(state);
}

// The completing side; copies share one task. The first outcome wins. When the last copy goes away without one, the
// task ends cancelled, so that what waits on it unwinds instead of leaking.
template <class T = void>
class TaskSource {
public:
    TaskSource() : _end(std::make_shared<End>()) {}
    pelmora::Task<T> Task() const { return pelmora::Task<T>(_end->state); }
    template <class... V>
    bool TrySetResult(V&&... value) const {
        if (_end->ended) return false;
        _end->ended = true;
        const auto state = _end->state;
        if constexpr (!std::is_void_v<T>) state->value.emplace(std::forward<V>(value)...);
        state->Finish();
        return true;
    }
    bool TrySetException(std::exception_ptr error) const { return _end->Fail(std::move(error)); }
    bool TrySetCanceled() const { return _end->Fail(std::make_exception_ptr(Cancelled{})); }

private:
    struct End {
        std::shared_ptr<detail::TaskState<T>> state = std::make_shared<detail::TaskState<T>>();
        bool ended = false;
        bool Fail(std::exception_ptr error) {
            if (ended) return false;
            ended = true;
            const auto keep = state;
            keep->Fail(std::move(error));
            keep->Finish();
            return true;
        }
        ~End() { Fail(std::make_exception_ptr(Cancelled{})); }
    };
    std::shared_ptr<End> _end;
};

inline Task<> CompletedTask() {
    co_return;
}
template <class T>
Task<std::decay_t<T>> FromResult(T value) {
    co_return value;
}

}  // namespace pelmora

// Routine: a lazy coroutine that its owner advances once per tick.
//   co_await NextFrame();      go on at the next step: in the next tick, or still in this one when something before the
//                              routines has started it (input, posted work, a component, a wait)
//   co_await Seconds(0.5f);    game time, counted in ticks; nothing to wait for when not positive
//   co_await task;             asked once per tick; an ended task does not wait; its errors are thrown here
//   co_await child(...);       runs in place: its first part runs now, the parent goes on in the tick in which it ends
// Destroying a routine at any wait destroys its children first, then its own locals.
#pragma once
#include <cassert>
#include <cmath>
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "tasks/task.h"

namespace pelmora {

constexpr int kTicksPerSecond = 60;

template <class T = void>
class RoutineOf;
using Routine = RoutineOf<void>;
class Ticks;
class Until;
template <class T>
class TaskPoll;

namespace detail {

struct RoutineWait {  // what a suspended routine waits for; asked once per tick
    virtual bool IsOver() = 0;
    virtual bool IsHeld() const { return false; }  // by something that must end before a cancellation counts

protected:
    ~RoutineWait() = default;
};

struct RoutineRun {  // one for each outermost routine
    std::coroutine_handle<> leaf;
    int ticks = 0;  // still to wait for: the commonest wait needs no RoutineWait
    RoutineWait* wait = nullptr;
    bool stepping = false;
};

struct RoutinePromiseBase {
    RoutineRun own;
    RoutineRun* run = &own;
    std::coroutine_handle<> parent;
    std::exception_ptr error;

    std::suspend_always initial_suspend() noexcept { return {}; }
    struct Final {
        bool await_ready() noexcept { return false; }
        template <class P>
        void await_suspend(std::coroutine_handle<P> frame) noexcept {
            auto& promise = frame.promise();
            if (promise.parent) promise.run->leaf = promise.parent;  // Step goes on with the parent
        }
        void await_resume() noexcept {}
    };
    Final final_suspend() noexcept { return {}; }
    void unhandled_exception() { error = std::current_exception(); }

    // Only these can be awaited in a routine; anything else does not compile.
    Ticks await_transform(Ticks ticks) const noexcept;
    Until await_transform(Until until) const noexcept;
    template <class U>
    TaskPoll<U> await_transform(const Task<U>& task) const {
        return TaskPoll<U>(task);
    }
    template <class U>
    typename RoutineOf<U>::Awaiter await_transform(const RoutineOf<U>& routine) const noexcept {
        return {routine._frame};
    }
};

template <class T>
struct RoutinePromise : RoutinePromiseBase {
    std::optional<T> value;
    RoutineOf<T> get_return_object();
    template <class U>
    void return_value(U&& v) {
        value.emplace(std::forward<U>(v));
    }
};
template <>
struct RoutinePromise<void> : RoutinePromiseBase {
    RoutineOf<void> get_return_object();
    void return_void() {}
};

}  // namespace detail

template <class T>
class [[nodiscard]] RoutineOf {
public:
    using promise_type = detail::RoutinePromise<T>;
    using Frame = std::coroutine_handle<promise_type>;

    RoutineOf() = default;
    explicit RoutineOf(Frame frame) : _frame(frame) {}
    RoutineOf(RoutineOf&& other) noexcept : _frame(std::exchange(other._frame, {})) {}
    RoutineOf& operator=(RoutineOf&& other) noexcept {
        std::swap(_frame, other._frame);
        return *this;
    }
    ~RoutineOf() {
        if (!_frame) return;
        assert(!_frame.promise().own.stepping && "a routine must not destroy itself: co_return");
        _frame.destroy();
    }

    explicit operator bool() const { return bool(_frame); }
    bool IsDone() const { return !_frame || _frame.done(); }
    bool IsHeld() const { return !IsDone() && _frame.promise().own.wait && _frame.promise().own.wait->IsHeld(); }

    // Advances by one tick and tells whether it has ended. Throws what escapes from the routine.
    bool Step() {
        if (IsDone()) return true;
        auto& run = _frame.promise().own;
        if (!run.leaf) run.leaf = _frame;
        if (run.ticks > 0 && --run.ticks > 0) return false;
        if (run.wait) {
            if (!run.wait->IsOver()) return false;
            run.wait = nullptr;
        }
        run.stepping = true;
        do run.leaf.resume();
        while (!run.ticks && !run.wait && !_frame.done());
        run.stepping = false;
        if (!_frame.done()) return false;
        if (auto error = std::exchange(_frame.promise().error, nullptr)) std::rethrow_exception(error);
        return true;
    }
    T Result() {  // only when done
        if constexpr (!std::is_void_v<T>) return std::move(*_frame.promise().value);
    }

    struct Awaiter {
        Frame child;
        bool await_ready() const noexcept { return !child; }
        template <class P>
        void await_suspend(std::coroutine_handle<P> parent) {
            auto& promise = child.promise();
            promise.run = parent.promise().run;
            promise.parent = parent;
            promise.run->leaf = child;
        }
        T await_resume() {
            if (child && child.promise().error) std::rethrow_exception(child.promise().error);
            if constexpr (!std::is_void_v<T>) return std::move(*child.promise().value);
        }
    };

private:
    friend detail::RoutinePromiseBase;
    Frame _frame;
};

template <class T>
RoutineOf<T> detail::RoutinePromise<T>::get_return_object() {
    return RoutineOf<T>(std::coroutine_handle<RoutinePromise>::from_promise(*this));
}
inline Routine detail::RoutinePromise<void>::get_return_object() {
    return Routine(std::coroutine_handle<RoutinePromise>::from_promise(*this));
}

class Ticks {
public:
    explicit Ticks(int count) : _count(count) {}
    bool await_ready() const noexcept { return _count <= 0; }
    template <class P>
    void await_suspend(std::coroutine_handle<P> frame) const noexcept {
        frame.promise().run->ticks = _count;
    }
    void await_resume() const noexcept {}

private:
    int _count;
};
inline Ticks detail::RoutinePromiseBase::await_transform(Ticks ticks) const noexcept {
    return ticks;
}
inline Ticks NextFrame() {
    return Ticks(1);
}
inline int TicksOf(float seconds) {
    return int(std::ceil(seconds * kTicksPerSecond - 1e-3f));
}
inline Ticks Seconds(float seconds) {
    return Ticks(TicksOf(seconds));
}

// Waits until the test says yes; it is asked at once and then once per tick.
class Until final : public detail::RoutineWait {
public:
    explicit Until(std::function<bool()> test) : _test(std::move(test)) {}
    bool await_ready() const { return _test(); }
    template <class P>
    void await_suspend(std::coroutine_handle<P> frame) {
        frame.promise().run->wait = this;
    }
    void await_resume() const noexcept {}
    bool IsOver() override { return _test(); }

private:
    std::function<bool()> _test;
};
inline Until detail::RoutinePromiseBase::await_transform(Until until) const noexcept {
    return until;
}

template <class T>
class TaskPoll final : public detail::RoutineWait {
public:
    explicit TaskPoll(Task<T> task) : _task(std::move(task)) {}
    bool await_ready() const noexcept { return _task.IsCompleted(); }
    template <class P>
    void await_suspend(std::coroutine_handle<P> frame) {
        frame.promise().run->wait = this;
    }
    T await_resume() { return _task.Result(); }
    bool IsOver() override { return _task.IsCompleted(); }
    bool IsHeld() const override { return !_task.IsCompleted(); }

private:
    Task<T> _task;
};

// Takes the first step of all in order, then advances them in that order each tick; ends with the last one.
inline Routine Parallel(std::vector<Routine> all) {
    for (;;) {
        bool busy = false;
        for (auto& routine : all) busy |= !routine.Step();
        if (!busy) co_return;
        co_await NextFrame();
    }
}
template <class... R>
    requires(std::is_same_v<R, Routine> && ...)
Routine Parallel(Routine first, R... rest) {
    std::vector<Routine> all;
    all.push_back(std::move(first));
    (all.push_back(std::move(rest)), ...);
    return Parallel(std::move(all));
}

// Owns started routines and advances them once per tick in the order of their starts.
class RoutineRunner {
public:
    // The first step runs inside the call. The task ends as the routine does. When the token is cancelled, the routine
    // is destroyed where it waits and the task ends cancelled; only a task that it awaits comes to its end first.
    Task<> Start(Routine routine, CancellationToken token = {});
    void Tick();
    void Clear();

private:
    struct Entry {
        Routine routine;
        CancellationToken token;
        TaskSource<> end;
        bool over = false;
    };
    static void Step(Entry& entry);
    std::vector<std::unique_ptr<Entry>> _all;
};

}  // namespace pelmora

// The clock and the work of one program, advanced by one tick at a time.
#pragma once
#include <cstdint>
#include <functional>
#include <mutex>
#include <vector>

#include "base/date_time.h"
#include "tasks/routine.h"
#include "tasks/updatable.h"

namespace pelmora {

// Work posted to the main thread, from any thread.
class UpdatableSynchronizationContext {
public:
    void Post(std::function<void()> action);
    // Runs all of it, and what is posted meanwhile, too: never wait for something by posting again and again.
    void Update();
    // Runs all of it at the program's end, and tells the log how much there was.
    void Stop();
    size_t Count();

private:
    std::mutex _sync;
    std::vector<std::function<void()>> _actions;
};

class Scheduler {
public:
    explicit Scheduler(DateTime start = {});
    ~Scheduler();
    Scheduler(const Scheduler&) = delete;

    // The one that runs now. Waits and posts find it here, so that callers need not carry it about; a test that holds
    // two programs switches between them with MakeCurrent.
    static Scheduler& Current();
    void MakeCurrent();

    int64_t Frame() const { return _frame; }
    float Time() const { return float(double(_frame) / kTicksPerSecond); }  // game time in seconds
    DateTime Now() const { return {_start.Ticks + _frame * DateTime::kTicksPerSecond / kTicksPerSecond}; }

    UpdatableSynchronizationContext& Queue() { return _queue; }
    UpdatableCollection& Updatables() { return _updatables; }  // waits and timelines
    RoutineRunner& Routines() { return _routines; }

    void BeginFrame() { ++_frame; }
    // What there is of a tick without an engine.
    void Tick() {
        BeginFrame();
        _queue.Update();
        _updatables.Update();
        _routines.Tick();
    }

    // The end of every failure that nobody awaits. Whoever shows errors to the player subscribes.
    const Subject<std::exception_ptr>& UnhandledException() const { return _unhandled; }
    void ReportUnhandledException(std::exception_ptr error) const;

    // The program ends: everything that still waits is cancelled, so that it unwinds while the rest is still there.
    void Stop();
    bool IsDestroyed() const { return _destroyed; }
    const Subject<>& Destroyed() const { return _onDestroyed; }

private:
    DateTime _start;
    int64_t _frame = 0;
    UpdatableSynchronizationContext _queue;
    UpdatableCollection _updatables;
    RoutineRunner _routines;
    Subject<std::exception_ptr> _unhandled;
    Subject<> _onDestroyed;
    bool _destroyed = false;
};

}  // namespace pelmora

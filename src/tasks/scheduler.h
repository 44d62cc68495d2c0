// The clock and the work of one program, advanced by one tick at a time.
#pragma once
#include <cstdint>
#include <functional>
#include <mutex>
#include <vector>

#include "base/date_time.h"
#include "tasks/routine.h"

namespace pelmora {

// Work posted to the main thread, from any thread; drained until it stays empty.
class UpdatableSynchronizationContext {
public:
    void Post(std::function<void()> action);
    void Update();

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
    RoutineRunner& Routines() { return _routines; }

    void BeginFrame() { ++_frame; }

private:
    DateTime _start;
    int64_t _frame = 0;
    UpdatableSynchronizationContext _queue;
    RoutineRunner _routines;
};

}  // namespace pelmora

#include "tasks/scheduler.h"

#include <cassert>
#include <cstdio>
#include <iostream>

namespace pelmora {

namespace {
Scheduler* current = nullptr;
}

void UpdatableSynchronizationContext::Post(std::function<void()> action) {
    const std::lock_guard lock(_sync);
    _actions.push_back(std::move(action));
}

void UpdatableSynchronizationContext::Update() {
    for (;;) {
        std::vector<std::function<void()>> batch;
        {
            const std::lock_guard lock(_sync);
            batch.swap(_actions);
        }
        if (batch.empty()) return;
        for (auto& action : batch) {
            try {
                action();
            } catch (const Cancelled&) {
            } catch (...) {
                Scheduler::Current().ReportUnhandledException(std::current_exception());
            }
        }
    }
}

size_t UpdatableSynchronizationContext::Count() {
    const std::lock_guard lock(_sync);
    return _actions.size();
}

void UpdatableSynchronizationContext::Stop() {
    std::clog << "UpdatableSynchronizationContext.Stop start: " << Count() << "\n";
    while (Count() > 0) {
        Update();
        std::clog << "UpdatableSynchronizationContext.Stop loop: " << Count() << "\n";
    }
}

Scheduler::Scheduler(DateTime start) : _start(start) {
    MakeCurrent();
}
Scheduler::~Scheduler() {
    Stop();
    if (current == this) current = nullptr;
}
Scheduler& Scheduler::Current() {
    assert(current && "no program is running");
    return *current;
}
void Scheduler::MakeCurrent() {
    current = this;
}

void Scheduler::ReportUnhandledException(std::exception_ptr error) const {
    try {
        if (_unhandled.HasObservers()) return _unhandled.OnNext(error);
    } catch (...) {  // a handler that fails must not reach the code that reports
    }
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& e) {
        std::fprintf(stderr, "nobody handles: %s\n", e.what());
    } catch (...) {
        std::fputs("nobody handles an unknown error\n", stderr);
    }
}

void Scheduler::Stop() {
    if (std::exchange(_destroyed, true)) return;
    Scheduler* const before = std::exchange(current, this);
    _onDestroyed.OnNext();
    _routines.Clear();
    _updatables.Stop();
    _queue.Stop();
    current = before;
}

void detail::TaskStateBase::ReportFailure() const {
    if (outcome == TaskStatus::Faulted) Scheduler::Current().ReportUnhandledException(error);
}

}  // namespace pelmora

#include "tasks/scheduler.h"

#include <cassert>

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
        for (auto& action : batch) action();
    }
}

Scheduler::Scheduler(DateTime start) : _start(start) { MakeCurrent(); }
Scheduler::~Scheduler() {
    if (current == this) current = nullptr;
}
Scheduler& Scheduler::Current() {
    assert(current && "no program is running");
    return *current;
}
void Scheduler::MakeCurrent() { current = this; }

}  // namespace pelmora

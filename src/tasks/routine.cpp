#include "tasks/routine.h"

namespace pelmora {

Task<> RoutineRunner::Start(Routine routine, CancellationToken token) {
    auto& entry = *_all.emplace_back(std::make_unique<Entry>(Entry{std::move(routine), std::move(token), {}}));
    const auto task = entry.end.Task();
    Step(entry);
    return task;
}

void RoutineRunner::Tick() {
    const auto count = _all.size();  // what is started meanwhile has had its step
    for (std::size_t i = 0; i < count; i++)
        if (!_all[i]->over) Step(*_all[i]);
    std::erase_if(_all, [](const auto& entry) { return entry->over; });
}

void RoutineRunner::Clear() {
    for (const auto all = std::exchange(_all, {}); const auto& entry : all) entry->routine = {};
}

void RoutineRunner::Step(Entry& entry) {
    try {
        if (entry.token.IsCancellationRequested()) {
            if (entry.routine.IsHeld()) return;
            throw Cancelled{};
        }
        if (!entry.routine.Step()) return;
        entry.over = true;
        entry.routine = {};  // its parameters are gone before anybody goes on
        entry.token.ThrowIfCancellationRequested();
        entry.end.TrySetResult();
    } catch (...) {
        entry.over = true;
        entry.routine = {};
        entry.end.TrySetException(std::current_exception());
    }
}

}  // namespace pelmora

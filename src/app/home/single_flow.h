#pragma once
#include "engine/task_helper.h"

namespace pelmora {

// Runs the flows of a page one at a time, so that two taps in one tick start only the first.
class SingleFlow {
public:
    explicit SingleFlow(const engine::Component& owner) : _owner(owner) {}

    bool IsRunning() const { return !_running.IsCompleted(); }

    // The flow ends with the owner; its failure goes to the unhandled-error stream.
    void Start(Routine flow) {
        if (IsRunning()) return;
        _running = engine::StartCoroutine(std::move(flow), _owner.Object());
        _running.FireAndForget();
    }

private:
    const engine::Component& _owner;
    Task<> _running = CompletedTask();
};

}  // namespace pelmora

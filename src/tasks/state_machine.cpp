#include "tasks/state_machine.h"

#include "tasks/task_helper.h"

namespace pelmora {

void StateMachine::Add(int state, TransitionFunc transition) {
    if (_table.empty()) Enter(state);
    if (!_table.emplace(state, std::move(transition)).second)
        throw std::invalid_argument("state " + std::to_string(state) + " is there already");
}

void StateMachine::Enter(int state) {
    if (std::exchange(_current, state) == state) return;
    auto all = _history;
    all.push_back(state);
    _stateChanged.OnNext(all);
}

Task<std::optional<GroupTransition>> StateMachine::RunAsync(CancellationToken token, std::vector<int> history,
                                                            int terminalState) {
    int state = _current;
    if (!history.empty()) {
        state = history.back();
        history.pop_back();
    }
    _history = std::move(history);
    while (state != terminalState) {
        const auto transition = _table.find(state);
        if (transition == _table.end()) co_return std::nullopt;
        Enter(state);
        const auto next = transition->second(token);
        const TaskSource<> over;
        next.OnEnd([over] { over.TrySetResult(); });
        const auto registration = token.Register([over] { over.TrySetResult(); });  // the page's task is abandoned
        co_await over.Task();
        if (next.IsFaulted()) std::rethrow_exception(next.Exception());
        if (token.IsCancellationRequested()) co_return std::nullopt;

        const auto key = next.Result()._next;
        if (const auto* group = std::get_if<GroupTransition>(&key)) co_return *group;
        if (const auto* to = std::get_if<int>(&key)) {
            _history.push_back(state);
            state = *to;
        } else if (std::holds_alternative<TransitionKey::Back>(key)) {
            if (_history.empty()) co_return std::nullopt;
            state = _history.back();
            _history.pop_back();
        }
        co_await DelayFrame(0);  // a state that always stays must not hold up the program
    }
    co_return std::nullopt;
}

Task<TransitionKey> Transition::Transit(CancellationToken token) const {
    CancellationTokenSource others(token);
    const KeySource key = co_await First<KeySource>(others, _items);
    token.ThrowIfCancellationRequested();
    co_return key();
}

}  // namespace pelmora

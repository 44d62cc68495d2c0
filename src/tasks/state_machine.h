// A group of pages as a machine: each state has an async function that shows its page, waits for what the player does
// and answers with the key of what comes next.
#pragma once
#include <any>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "tasks/combinators.h"

namespace pelmora {

// Leaves the machine for another group of pages; without a key it goes back to the one before.
struct GroupTransition {
    std::optional<std::string> Key;
    std::any ViewModel;
};

class TransitionKey {
public:
    TransitionKey(int state) : _next(state) {}
    TransitionKey(std::string group, std::any viewModel = {})
        : _next(GroupTransition{std::move(group), std::move(viewModel)}) {}
    static TransitionKey None() { return TransitionKey(Stay{}); }  // the state runs once more
    static TransitionKey PageBack() { return TransitionKey(Back{}); }
    static TransitionKey GroupBack() { return TransitionKey(GroupTransition{}); }

private:
    friend class StateMachine;
    struct Stay {};
    struct Back {};
    using Next = std::variant<Stay, Back, int, GroupTransition>;
    explicit TransitionKey(Next next) : _next(std::move(next)) {}
    Next _next;
};

class StateMachine {
public:
    using TransitionFunc = AsyncFunc<TransitionKey>;

    void Add(int state, TransitionFunc transition);  // the first one is where the machine starts
    int CurrentState() const { return _current; }
    // The states gone through, oldest first, with the one just entered behind them.
    const Subject<const std::vector<int>&>& StateChanged() const { return _stateChanged; }

    // Runs until a key leaves the group, the terminal state is reached (it is never entered), the history has no way
    // back, or the token is cancelled; only the first gives a transition. A saved history resumes in its last state.
    Task<std::optional<GroupTransition>> RunAsync(CancellationToken token, std::vector<int> history = {},
                                                  int terminalState = 0);

private:
    void Enter(int state);
    std::map<int, TransitionFunc> _table;
    std::vector<int> _history;
    int _current = 0;
    Subject<const std::vector<int>&> _stateChanged;
};

// What a page waits for: the first trigger to end chooses the key.
//     Transition transition;
//     transition.Item([&](auto token) { return ToFirstTask(_start.Clicked(), token); }, [] { return kSelectState; });
//     co_return co_await transition.Transit(token);
class Transition {
public:
    // The result is asked, with the trigger's value, after all other triggers have been cancelled.
    template <std::invocable<CancellationToken> Trigger, class Result>
    void Item(Trigger trigger, Result result) {
        _items.push_back([trigger = std::move(trigger), result = std::move(result)](CancellationToken token) {
            return Await(trigger(std::move(token)), result);
        });
    }
    Transition& operator+=(const Transition& other) {
        _items.insert(_items.end(), other._items.begin(), other._items.end());
        return *this;
    }
    Task<TransitionKey> Transit(CancellationToken token) const;

private:
    using KeySource = std::function<TransitionKey()>;
    template <class T, class Result>
    static Task<KeySource> Await(Task<T> trigger, Result result) {
        co_await trigger;
        co_return [trigger, result]() mutable -> TransitionKey {
            if constexpr (std::is_void_v<T>)
                return result();
            else
                return result(trigger.Result());
        };
    }
    std::vector<AsyncFunc<KeySource>> _items;
};

}  // namespace pelmora

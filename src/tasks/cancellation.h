#pragma once
#include <concepts>
#include <exception>
#include <functional>
#include <memory>

#include "tasks/events.h"

namespace pelmora {

// Deliberately no std::exception: `catch (const std::exception&)` must not swallow a cancellation.
struct Cancelled {};

// The default token can never be cancelled.
class CancellationToken {
public:
    CancellationToken() = default;
    bool CanBeCanceled() const { return _state != nullptr; }
    bool IsCancellationRequested() const { return _state && _state->cancelled; }
    void ThrowIfCancellationRequested() const {
        if (IsCancellationRequested()) throw Cancelled{};
    }
    // Runs inside Cancel, or at once when that has happened already. What it throws leaves Cancel after all others ran.
    Subscription Register(std::function<void()> action) const {
        if (!_state) return {};
        if (_state->cancelled) {
            action();
            return {};
        }
        return _state->callbacks.Subscribe([state = _state.get(), action = std::move(action)] {
            try {
                action();
            } catch (...) {
                if (!state->error) state->error = std::current_exception();
            }
        });
    }
    bool operator==(const CancellationToken&) const = default;

private:
    friend class CancellationTokenSource;
    struct State {
        bool cancelled = false;
        std::exception_ptr error;
        Subject<> callbacks;
    };
    std::shared_ptr<State> _state;
};

class CancellationTokenSource {
public:
    CancellationTokenSource() { _token._state = std::make_shared<CancellationToken::State>(); }
    // Cancelled with the first of its parents, never the other way round. Cancel and the destructor let go of them.
    template <std::same_as<CancellationToken>... Parents>
    explicit CancellationTokenSource(const CancellationToken& parent, const Parents&... parents)
        : CancellationTokenSource() {
        const auto cancel = [token = _token] { Cancel(token); };
        _links += parent.Register(cancel);
        ((_links += parents.Register(cancel)), ...);
    }
    const CancellationToken& Token() const { return _token; }
    bool IsCancellationRequested() const { return _token.IsCancellationRequested(); }
    void Cancel() {
        _links.Clear();
        Cancel(_token);
    }

private:
    static void Cancel(const CancellationToken& token) {
        const auto state = token._state;  // a callback may drop the source
        if (state->cancelled) return;
        state->cancelled = true;
        std::exchange(state->callbacks, {}).OnNext();
        if (state->error) std::rethrow_exception(std::exchange(state->error, nullptr));
    }
    CancellationToken _token;
    Scope _links;
};

}  // namespace pelmora

#pragma once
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
    // Runs inside Cancel, or at once when that has happened already.
    Subscription Register(std::function<void()> action) const {
        if (!_state) return {};
        if (_state->cancelled) {
            action();
            return {};
        }
        return _state->callbacks.Subscribe(std::move(action));
    }
    bool operator==(const CancellationToken&) const = default;

private:
    friend class CancellationTokenSource;
    struct State {
        bool cancelled = false;
        Subject<> callbacks;
    };
    std::shared_ptr<State> _state;
};

class CancellationTokenSource {
public:
    CancellationTokenSource() { _token._state = std::make_shared<CancellationToken::State>(); }
    // Cancelled with its parent, never the other way round.
    explicit CancellationTokenSource(const CancellationToken& parent) : CancellationTokenSource() {
        _link = parent.Register([token = _token] { Cancel(token); });
    }
    const CancellationToken& Token() const { return _token; }
    bool IsCancellationRequested() const { return _token.IsCancellationRequested(); }
    void Cancel() {
        _link.Dispose();
        Cancel(_token);
    }

private:
    static void Cancel(const CancellationToken& token) {
        const auto state = token._state;  // a callback may drop the source
        if (state->cancelled) return;
        state->cancelled = true;
        state->callbacks.OnNext();
    }
    CancellationToken _token;
    Subscription _link;
};

}  // namespace pelmora

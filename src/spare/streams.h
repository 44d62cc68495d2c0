// Other ways to subscribe to a stream.
#pragma once
#include "tasks/scheduler.h"

namespace pelmora {

// The subscription ends when the token is cancelled, or with the stream.
template <class... Args>
void SubscribeUntil(const Subject<Args...>& stream, const CancellationToken& token,
                    typename Subject<Args...>::Handler onNext) {
    const auto scope = std::make_shared<Scope>();  // owned by the handler, which the stream owns
    *scope += stream.Subscribe([scope, onNext = std::move(onNext)](Args... args) { onNext(args...); });
    *scope += token.Register([weak = std::weak_ptr(scope)] {
        if (const auto alive = weak.lock()) alive->Clear();
    });
}

// A handler that passes on the first element of each tick: clicks.Subscribe(ThrottleOnSameFrame([] { ... })).
template <class F>
auto ThrottleOnSameFrame(F onNext) {
    return [onNext = std::move(onNext), lastInvokeFrame = INT64_MIN](auto&&... args) mutable {
        const int64_t frame = Scheduler::Current().Frame();
        if (std::exchange(lastInvokeFrame, frame) != frame) onNext(args...);
    };
}

}  // namespace pelmora

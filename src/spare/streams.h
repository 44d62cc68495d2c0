// Other ways to subscribe to a stream.
#pragma once
#include "tasks/combinators.h"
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

// What a stream said last, once it has gone away; an empty value when it said nothing. Cancelled with its token.
template <class T>
Task<std::decay_t<T>> ToTask(const Subject<T>& stream, const CancellationToken& token = {}) {
    struct Last {  // owned by the handler, which the stream owns
        std::decay_t<T> value{};
        TaskSource<std::decay_t<T>> end;
        ~Last() { end.TrySetResult(std::move(value)); }
    };
    const auto last = std::make_shared<Last>();
    Scope waiting;
    waiting += stream.Subscribe([last](const T& value) { last->value = value; });
    waiting += Register(token, last->end);
    return DisposeOn(std::move(waiting), last->end.Task());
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

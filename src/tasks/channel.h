#pragma once
#include <functional>

#include "tasks/events.h"
#include "tasks/task.h"

namespace pelmora {

// Asks whoever is able to answer. Without a handler the answer is an empty value.
template <class Message, class Response>
class Channel {
public:
    using Handler = std::function<Task<Response>(Message, CancellationToken)>;

    // Replaces an earlier handler. Disposing removes only this one.
    Subscription SetHandler(Handler handler) {
        _handler = std::make_shared<Handler>(std::move(handler));
        return Subscription([this, mine = _handler] {
            if (_handler == mine) _handler = nullptr;
        });
    }
    Task<Response> Receive(Message message, CancellationToken token = {}) {
        const auto handler = _handler;  // lives on while it answers
        if (!handler) co_return Response{};
        co_return co_await (*handler)(std::move(message), std::move(token));
    }

private:
    std::shared_ptr<Handler> _handler;
};

}  // namespace pelmora

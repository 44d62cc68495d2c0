#pragma once
#include <functional>

#include "tasks/events.h"
#include "tasks/task.h"

namespace pelmora {

// A request that the one handler answers. Without a handler the answer is an empty value.
template <class Message, class Response>
class Channel {
public:
    using Handler = std::function<Task<Response>(Message, CancellationToken)>;

    // Replaces an earlier handler. Disposing removes only this one.
    Subscription SetHandler(Handler handler) {
        _handler = std::make_shared<Handler>(std::move(handler));
        return Subscription([mine = std::weak_ptr(_handler)] {  // the channel may be gone by then
            if (const auto handler = mine.lock()) *handler = nullptr;
        });
    }
    Task<Response> Receive(Message message, CancellationToken token = {}) {
        ++_sequenceNumber;
        const Handler handler = _handler ? *_handler : nullptr;  // copies: the channel may go away meanwhile
        const auto afterHandle = AfterHandle;
        Response response{};
        if (handler) response = co_await handler(message, token);
        if (afterHandle) co_await afterHandle(message, response, token);
        co_return response;
    }
    int32_t SequenceNumber() const { return _sequenceNumber; }  // messages received so far

    // Awaited after each response, before the sender gets it.
    std::function<Task<>(Message, Response, CancellationToken)> AfterHandle;

private:
    std::shared_ptr<Handler> _handler;
    int32_t _sequenceNumber = 0;
};

}  // namespace pelmora

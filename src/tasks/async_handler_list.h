#pragma once
#include <functional>

#include "tasks/events.h"
#include "tasks/task.h"

namespace pelmora {

// An event whose raiser waits for every handler in turn. The first one that fails or is cancelled ends it.
template <class... Args>
class AsyncHandlerList {
public:
    using Handler = std::function<Task<>(Args...)>;

    Subscription Subscribe(Handler handler) const {
        const auto added = std::make_shared<Handler>(std::move(handler));
        _list->push_back(added);
        return Subscription([list = std::weak_ptr(_list), added] {
            if (const auto all = list.lock()) std::erase(*all, added);
        });
    }
    // What subscribes or ends meanwhile changes nothing for this call.
    Task<> InvokeAsync(Args... args) const {
        for (const auto snapshot = *_list; const auto& handler : snapshot) co_await (*handler)(args...);
    }

private:
    std::shared_ptr<std::vector<std::shared_ptr<Handler>>> _list =
        std::make_shared<std::vector<std::shared_ptr<Handler>>>();
};

}  // namespace pelmora

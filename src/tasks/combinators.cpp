#include "tasks/combinators.h"

namespace pelmora {

Task<> WhenAll(std::vector<Task<>> tasks) {
    for (const auto& task : tasks) co_await task.NoThrow();
    for (const auto& task : tasks)
        if (task.IsFaulted()) std::rethrow_exception(task.Exception());
    for (const auto& task : tasks) task.Result();
}

}  // namespace pelmora

#pragma once
#include <functional>
#include <optional>

#include "base/date_time.h"
#include "tasks/task.h"

namespace pelmora {

enum class ErrorHandlingMethod : int32_t {
    Ignore = 0,  // pause and run again
    Retry = 1,   // run again in the next tick
    End = 2      // end, and report the failure
};

struct IntervalUpdateOptions {  // what is absent stays as it was
    std::optional<TimeSpan> Interval;
    std::optional<ErrorHandlingMethod> ErrorHandling;
    bool IsFinished = false;
};

// Runs work again and again with a pause between runs, until the subscription ends or the work says so. Work that is a
// task is awaited before the pause, and its token is cancelled with the subscription.
class IntervalUpdater {
public:
    using Updater = std::function<std::optional<IntervalUpdateOptions>()>;
    using AsyncUpdater = std::function<Task<std::optional<IntervalUpdateOptions>>(CancellationToken)>;
    static Subscription Start(Updater update, TimeSpan interval,
                              ErrorHandlingMethod errorHandling = ErrorHandlingMethod::Ignore,
                              bool isUpdatingFirst = true);
    static Subscription Start(AsyncUpdater update, TimeSpan interval,
                              ErrorHandlingMethod errorHandling = ErrorHandlingMethod::Ignore,
                              bool isUpdatingFirst = true);
    static Subscription Start(std::function<void()> update, TimeSpan interval) {
        return Start(Updater([update = std::move(update)] { return update(), std::nullopt; }), interval);
    }
};

}  // namespace pelmora

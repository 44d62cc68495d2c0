#include "tasks/interval_updater.h"

#include "tasks/task_helper.h"

namespace pelmora {

namespace {

Task<> UpdateLoop(IntervalUpdater::AsyncUpdater update, TimeSpan interval, ErrorHandlingMethod errorHandling,
                  bool isUpdatingFirst, CancellationToken token) {
    if (!isUpdatingFirst) co_await Delay(interval, token);
    while (!token.IsCancellationRequested()) {
        bool retry = false;
        try {
            if (const auto options = co_await update(token)) {
                interval = options->Interval.value_or(interval);
                errorHandling = options->ErrorHandling.value_or(errorHandling);
                if (options->IsFinished) co_return;
            }
        } catch (...) {
            if (errorHandling == ErrorHandlingMethod::End) throw;
            retry = errorHandling == ErrorHandlingMethod::Retry;
        }
        if (retry)
            co_await DelayFrame(0, token);
        else
            co_await Delay(interval, token);
    }
}

}  // namespace

Subscription IntervalUpdater::Start(Updater update, TimeSpan interval, ErrorHandlingMethod errorHandling,
                                    bool isUpdatingFirst) {
    return Start([update = std::move(update)](CancellationToken) { return FromResult(update()); }, interval,
                 errorHandling, isUpdatingFirst);
}
Subscription IntervalUpdater::Start(AsyncUpdater update, TimeSpan interval, ErrorHandlingMethod errorHandling,
                                    bool isUpdatingFirst) {
    const auto source = std::make_shared<CancellationTokenSource>();
    UpdateLoop(std::move(update), interval, errorHandling, isUpdatingFirst, source->Token()).FireAndForget();
    return Subscription([source] { source->Cancel(); });
}

}  // namespace pelmora

#include "ui/hold_helper.h"

#include "tasks/task_helper.h"

namespace pelmora {

void HoldHelper::OnPress(bool isPressed) {
    if (!isPressed) {
        if (const auto press = std::exchange(_press, std::nullopt)) press->TrySetResult();
        return;
    }
    Cancel();
    _cts = {};
    _press.emplace();
    JudgeAsync(_press->Task(), _onEvent, _cts.Token()).FireAndForget();
}

void HoldHelper::Cancel() {
    _cts.Cancel();
    _press.reset();
}

Task<> HoldHelper::JudgeAsync(Task<> released, Subject<EventType> onEvent, CancellationToken token) {
    // Judgements come from the main queue: after everything else that the same touch has done, but in the same tick.
    constexpr auto queue = [] {
        TaskSource<> turn;
        Post([turn] { turn.TrySetResult(); });
        return turn.Task();
    };
    const auto first =
        co_await WhenAny<void>({released, Delay(TimeSpan::FromMilliseconds(HoldThresholdmilliSec), token)});
    if (first.IsCanceled()) co_return;
    const bool isShort = released.IsCompleted();
    co_await queue();
    onEvent.OnNext(isShort ? EventType::ShortClick : EventType::Hold);
    if (!isShort) {
        co_await released;
        co_await queue();
    }
    onEvent.OnNext(EventType::Click);
}

}  // namespace pelmora

#pragma once
#include "tasks/combinators.h"

namespace pelmora {

// Judges a press by how long it lasts: ShortClick or Hold, and Click at its end.
class HoldHelper {
public:
    enum class EventType : int32_t { Click = 0, ShortClick = 1, Hold = 2 };
    static constexpr int32_t HoldThresholdmilliSec = 300;

    const Subject<EventType>& OnEvent() const { return _onEvent; }
    void OnPress(bool isPressed);
    void Cancel();  // nothing more comes of this press

private:
    static Task<> JudgeAsync(Task<> released, Subject<EventType> onEvent, CancellationToken token);
    Subject<EventType> _onEvent;
    std::optional<TaskSource<>> _press;  // owned here alone, so that a press ends with its helper
    CancellationTokenSource _cts;
};

}  // namespace pelmora

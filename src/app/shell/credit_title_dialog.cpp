#include "app/shell/credit_title_dialog.h"

#include <algorithm>
#include <cmath>

#include "engine/scroll.h"
#include "navigation/dialog.h"
#include "tasks/task_helper.h"

namespace pelmora {

class CreditTitleDialog final : public Dialog<CreditTitleDialogModel> {
    Part<engine::CanvasGroup> _heading{this, "heading"};
    Part<engine::ScrollRect> _scroll{this, "scroll"};
    Part<CommonButton> _close{this, "close"};
    CancellationTokenSource _roll;

    void Bind(CreditTitleDialogModel& model) override {
        _close->SetIsVisible(!model.IsAutomaticOnly);
        if (model.IsAutomaticOnly) _scroll->Object().AddComponent<engine::CanvasGroup>().BlocksRaycasts = false;
        _roll = CancellationTokenSource(NavigationToken);
        DataContextDisposables() += _scroll->BeginDrag().Subscribe([this] { _roll.Cancel(); });
        RollAsync(model.IsAutomaticOnly).FireAndForget();
    }

    Task<> RollAsync(bool isAutomaticOnly) {
        const engine::Handle<CreditTitleDialog> self = *this;
        co_await StartCoroutine(ScrollListIterator(), _roll.Token()).NoThrow();
        if (!isAutomaticOnly) co_return;
        co_await Delay(TimeSpan::FromSeconds(3));
        if (self) Close();
    }

    // The scrolling eases in and out.
    Routine ScrollListIterator() {
        co_await FadeAsync(*_heading, 1, TimeSpan::FromSeconds(2), NavigationToken);  // a drag stops the roll, not this
        const float d = 80 / _scroll->Content->Size().y;
        for (float p = 1; p >= 0;) {
            _scroll->SetVerticalNormalizedPosition(p);
            p -= std::min({0.03f, 1 - std::pow(p, 6.f) + 0.01f, p * p / d + 0.01f}) / kTicksPerSecond;
            co_await NextFrame();
        }
    }
};
REGISTER_VIEW(CreditTitleDialog, "Dialogs/CreditTitleDialog");

}  // namespace pelmora

#pragma once
#include "engine/graphic.h"
#include "navigation/page_group_navigator.h"

namespace pelmora {

// The dark cover between two pages, and the spinner for work that takes long.
class LoadingIndicator final : public AsyncFrameworkElement {
public:
    bool IsLoading() const { return _count > 0; }
    // Busy until the action has ended. One that ends at once doesn't count.
    Task<> LoadingOn(AsyncAction action, CancellationToken token);
    // Covers the page, or uncovers it. A newer call takes over.
    Task<> FadeAsync(bool isCovered);
    // Covers every change of page.
    void Follow(PageGroupNavigator& navigator);

protected:
    void LateStep() override;

private:
    Subscription Busy();
    Part<engine::CanvasGroup> _cover{this, "cover"}, _sign{this, "busy"};
    Part<> _wheel{this, "wheel"};
    Subscription _pageChange;
    CancellationTokenSource _fade;
    int _count = 0, _ticks = 0;
};

}  // namespace pelmora

#include "ui/scrolling.h"

#include "engine/fade.h"
#include "tasks/timeline.h"

namespace pelmora {

using engine::Vec2;

Task<> ScrollAsync(engine::ScrollRect& scroll, Vec2 to, TimeSpan duration, CancellationToken token, Vec2 offset,
                   std::optional<engine::Rect> range, TimeSpan delay) {
    const engine::Handle content = scroll.Content;
    scroll.StopMovement();
    co_await Delay(delay, token);
    if (token.IsCancellationRequested() || !content) co_return;
    to = to + offset;
    if (range) to = range->Clip(to);
    const auto way = std::make_shared<Animation<Vec2>>(content->AnchoredPosition(), to, duration);
    way->EasingFunction = Easing<QuadraticEase>(EasingMode::EaseOut);
    co_await StartAsync(
        way,
        [way, content] {
            if (content) content->SetAnchoredPosition(way->Value());
        },
        token);
    token.ThrowIfCancellationRequested();
}

// ── bars

void ScrollRectBehaviour::Start() {
    for (auto* bar : {Scroll().HorizontalScrollbar.Get(), Scroll().VerticalScrollbar.Get()}) {
        if (!bar) continue;
        bar->Transition = engine::Selectable::Transitions::None;
        bar->SetInteractable(false);
        auto* handle = bar->HandleRect ? bar->HandleRect->GetComponent<engine::Graphic>() : nullptr;
        if (handle && handle->Tint == engine::Color{}) handle->Tint = BarColor;
    }
    Scroll().SetNormalizedPosition({0, 1});
    FadeScrollbar(0, 0);
}

void ScrollRectBehaviour::FadeScrollbar(float seconds, float alpha) {
    for (auto* bar : {Scroll().HorizontalScrollbar.Get(), Scroll().VerticalScrollbar.Get()})
        if (auto* handle = bar && bar->HandleRect ? bar->HandleRect->GetComponent<engine::Graphic>() : nullptr)
            CrossFadeAlpha(*handle, alpha, seconds);
}

void ScrollRectBehaviour::OnBeginDrag(engine::PointerEvent&) {
    _dragging = _scrolling = true;
    FadeScrollbar(0.2f, 1);
}

void ScrollRectBehaviour::Step() {
    const Vec2 speed = Scroll().Velocity();
    if (!_scrolling || _dragging || speed.x * speed.x + speed.y * speed.y >= 10) return;
    _scrolling = false;
    FadeScrollbar(0.2f, 0);
}

void ScrollRectBehaviour::SetVerticalNormalizedPosition(std::optional<float> value) {
    auto* bar = Scroll().VerticalScrollbar.Get();
    if (!bar) return;
    if (!value) return Scroll().SetVerticalNormalizedPosition(1);
    _position = bar->ValueChanged().Subscribe([this, value](float) {
        const auto once = std::move(_position);
        Scroll().SetVerticalNormalizedPosition(*value);
    });
}

// ── pulling for more

void SwipeRefreshRangeControl::SetItemsPanel(Selector& panel) {
    _itemsPanel = panel;
    UpdateItemsSource();
}
void SwipeRefreshRangeControl::SetItemsSource(IRangeDataSource& source) {
    _itemsSource = &source;
    UpdateItemsSource();
}
void SwipeRefreshRangeControl::UpdateItemsSource() {
    if (_itemsPanel && _itemsSource) _itemsPanel->SetDataContext(_itemsSource->Items());
}

void SwipeRefreshRangeControl::StartInternal() {
    auto* drags = Scroll->GetComponent<DragBehaviour>();
    if (!drags) drags = &Scroll->Object().AddComponent<DragBehaviour>();
    Disposables() += drags->EndDrag.Subscribe([this](engine::PointerEvent&) {
        if (IsPullup() && _itemsSource && !_itemsSource->IsFrontEnd()) RefreshingAsync().FireAndForget();
    });
}

bool SwipeRefreshRangeControl::IsPull(float surplus) const {
    const float content = Scroll->Content->Size().y, own = Object().Rect()->Size().y;
    return content > own && Threshold <= (content - own) * surplus;
}

Task<> SwipeRefreshRangeControl::RefreshingAsync() {
    _refreshing.OnNext();
    CancellationTokenSource wait(CancelOnDestroy());
    const auto isBack = [this] { return ScrollValue() > -0.0005f && ScrollValue() < 1.0005f; };
    const auto first = co_await WhenAny<void>(
        {WaitUntil(isBack, wait.Token()), Delay(TimeSpan::FromMilliseconds(Timeout), wait.Token())});
    wait.Token().ThrowIfCancellationRequested();
    wait.Cancel();
    const Subscription refreshed([this] { _refreshed.OnNext(); });
    _itemsSource->MoveFront();
}

}  // namespace pelmora

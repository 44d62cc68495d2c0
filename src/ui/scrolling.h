// What is added to scroll areas: bars that fade, drags as events, pulling for more, moving softly to a place.
#pragma once
#include "engine/scroll.h"
#include "ui/selector.h"

namespace pelmora {

using GameScrollRect = engine::ScrollRect;

// Scrolls to a place of the content. The way is shortened to end inside the range.
Task<> ScrollAsync(engine::ScrollRect& scroll, engine::Vec2 to, TimeSpan duration, CancellationToken token = {},
                   engine::Vec2 offset = {}, std::optional<engine::Rect> range = {}, TimeSpan delay = {});

// Tells the drags of its object.
class DragBehaviour : public TypedBehaviour, public engine::IBeginDrag, public engine::IDrag, public engine::IEndDrag {
public:
    using Event = Subject<engine::PointerEvent&>;
    Event BeginDrag, Drag, EndDrag;
    void OnBeginDrag(engine::PointerEvent& e) override { BeginDrag.OnNext(e); }
    void OnDrag(engine::PointerEvent& e) override { Drag.OnNext(e); }
    void OnEndDrag(engine::PointerEvent& e) override { EndDrag.OnNext(e); }
};

// Beside a scroll area: its bars show only while it moves, and take no touches.
class ScrollRectBehaviour : public TypedBehaviour, public engine::IBeginDrag, public engine::IEndDrag {
public:
    engine::Color BarColor = engine::Color::Hex(0xB29169);  // for handles that were left white
    float VerticalNormalizedPosition() const { return std::clamp(Scroll().VerticalNormalizedPosition(), 0.f, 1.f); }
    // Without a value, to the top. A value waits until the content has its size.
    void SetVerticalNormalizedPosition(std::optional<float> value);
    void OnBeginDrag(engine::PointerEvent& e) override;
    void OnEndDrag(engine::PointerEvent&) override { _dragging = false; }

protected:
    void Start() override;
    void Step() override;

private:
    engine::ScrollRect& Scroll() const { return *GetComponent<engine::ScrollRect>(); }
    void FadeScrollbar(float seconds, float alpha);
    bool _dragging = false, _scrolling = false;
    Subscription _position;
};

// A window that moves along a longer list.
struct IRangeDataSource {
    virtual std::shared_ptr<BindableList> Items() = 0;
    virtual bool IsFrontEnd() const = 0;
    virtual void MoveFront() = 0;

protected:
    ~IRangeDataSource() = default;
};

// Pulling a list beyond its start brings what comes before it.
class SwipeRefreshRangeControl : public CommonView {
public:
    float Threshold = 50;
    int32_t Timeout = 2000;  // milliseconds that the content may take to spring back
    engine::Handle<engine::ScrollRect> Scroll;
    void SetItemsPanel(Selector& panel);
    void SetItemsSource(IRangeDataSource& source);
    const Subject<>& Refreshing() const { return _refreshing; }
    const Subject<>& Refreshed() const { return _refreshed; }
    bool IsPullup() const { return IsPull(ScrollValue() - 1); }  // far enough beyond the start
    bool IsPulldown() const { return IsPull(-ScrollValue()); }   // or the end

protected:
    void StartInternal() override;

private:
    float ScrollValue() const {
        return Scroll->Vertical ? Scroll->VerticalNormalizedPosition() : Scroll->HorizontalNormalizedPosition();
    }
    bool IsPull(float surplus) const;
    void UpdateItemsSource();
    Task<> RefreshingAsync();
    engine::Handle<Selector> _itemsPanel;
    IRangeDataSource* _itemsSource = nullptr;
    Subject<> _refreshing, _refreshed;
};

}  // namespace pelmora

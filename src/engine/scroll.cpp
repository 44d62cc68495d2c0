#include "engine/scroll.h"

#include <algorithm>
#include <cmath>

#include "engine/engine.h"
#include "tasks/routine.h"

namespace pelmora::engine {

namespace {

constexpr float kTick = 1.f / kTicksPerSecond;

// The further something is pulled beyond its end, the less it follows; it never goes further than the view is long.
float RubberDelta(float over, float view) {
    return (1 - 1 / (std::abs(over) * 0.55f / view + 1)) * view * (over < 0 ? -1.f : 1.f);
}

}  // namespace

// ── bars

void Scrollbar::SetValue(float value) {
    value = std::clamp(value, 0.f, 1.f);
    if (std::exchange(_value, value) == value) return;
    Show();
    _valueChanged.OnNext(value);
}

void Scrollbar::SetSize(float size) {
    _size = std::clamp(size, 0.f, 1.f);
    Show();
}

void Scrollbar::Show() {
    auto* handle = HandleRect.Get();
    if (!handle) return;
    const float size = std::max(_size, 0.08f);  // never too small to see
    const bool reversed = Direction == Directions::RightToLeft || Direction == Directions::TopToBottom;
    const float from = (reversed ? 1 - _value : _value) * (1 - size);
    IsVertical() ? handle->SetAnchors({0, from}, {1, from + size}) : handle->SetAnchors({from, 0}, {from + size, 1});
}

void Scrollbar::OnPointerDown(PointerEvent& e) {
    Selectable::OnPointerDown(e);
    if (!HandleRect || !IsInteractable()) return;
    const Rect knob = HandleRect->WorldRect();
    const Vec2 off = knob.Contains(e.Position) ? e.Position - knob.Center() : Vec2{};
    _grip = IsVertical() ? off.y : off.x;
    OnDrag(e);
}

void Scrollbar::OnDrag(PointerEvent& e) {
    if (!HandleRect || !IsInteractable() || _size >= 1) return;
    const Rect way = HandleRect->Object().Parent()->Rect()->WorldRect();
    const float length = IsVertical() ? way.h : way.w, at = IsVertical() ? e.Position.y - way.y : e.Position.x - way.x;
    const float value = (at - _grip - length * _size / 2) / std::max(length * (1 - _size), 1.f);
    SetValue(Direction == Directions::RightToLeft || Direction == Directions::TopToBottom ? 1 - value : value);
}

// ── the area

Rect ScrollRect::ContentBounds() const {
    const auto& view = ViewRect()->Object();
    const Rect r = Content->Rect();
    const Matrix toView = view.ToWorld().Inverse() * Content->Object().ToWorld();
    const Vec2 corner = toView({r.x, r.y}), far = toView({r.Right(), r.Top()});
    return {corner.x, corner.y, far.x - corner.x, far.y - corner.y};
}

float ScrollRect::Normalized(Axis axis) const {
    if (!Content) return axis == Axis::X ? 0 : 1;
    const Rect content = ContentBounds(), view = ViewRect()->Rect();
    const float hidden = axis == Axis::X ? content.w - view.w : content.h - view.h;
    const float before = axis == Axis::X ? view.x - content.x : view.y - content.y;
    if (hidden <= 0.01f) return axis == Axis::X ? 0 : 1;  // what fits lies at its start
    return before / hidden;
}

void ScrollRect::SetNormalized(Axis axis, float position) {
    if (!Content) return;
    const Rect content = ContentBounds(), view = ViewRect()->Rect();
    Vec2 place = Content->AnchoredPosition();
    if (axis == Axis::X)
        place.x += view.x - position * std::max(0.f, content.w - view.w) - content.x;
    else if (content.h > view.h)
        place.y += view.y - position * (content.h - view.h) - content.y;
    else
        place.y += view.Top() - content.Top();
    Move(place);
    (axis == Axis::X ? _velocity.x : _velocity.y) = 0;
}

void ScrollRect::SetNormalizedPosition(Vec2 position) {
    SetNormalized(Axis::X, position.x);
    SetNormalized(Axis::Y, position.y);
}

void ScrollRect::Shift(Vec2 way) {
    Content->SetAnchoredPosition(Content->AnchoredPosition() + way);
    _contentStart = _contentStart + way;
    _previous = _previous + way;
    _toldSizes = {};  // whoever moves it back in the same tick has to be told, too
}

void ScrollRect::Move(Vec2 position) {
    const Vec2 now = Content->AnchoredPosition();
    if (!Horizontal) position.x = now.x;
    if (!Vertical) position.y = now.y;
    Content->SetAnchoredPosition(position);
}

// What it takes to bring the content's ends back to the view's.
Vec2 ScrollRect::Overshoot(Vec2 move) const {
    if (MovementType == MovementTypes::Unrestricted || !Content) return {};
    const Rect content = ContentBounds(), view = ViewRect()->Rect();
    Vec2 back;
    if (Horizontal) {
        const float left = content.x + move.x - view.x, right = view.Right() - content.Right() - move.x;
        if (left > 0 || content.w <= view.w)
            back.x = -left;
        else if (right > 0)
            back.x = right;
    }
    if (Vertical) {
        const float top = view.Top() - content.Top() - move.y, bottom = content.y + move.y - view.y;
        if (top > 0 || content.h <= view.h)
            back.y = top;
        else if (bottom > 0)
            back.y = -bottom;
    }
    return back;
}

void ScrollRect::OnInitializePotentialDrag(PointerEvent& e) {
    if (e.Which != PointerEvent::Button::Left) return;
    if (_velocity.Length() > 100) e.EligibleForClick = false;  // this touch only stops it
    _velocity = {};
}

void ScrollRect::OnBeginDrag(PointerEvent& e) {
    if (e.Which != PointerEvent::Button::Left || !Content) return;
    _dragging = true;
    // The drag threshold is not caught up with, so the content starts softly; movement beyond the threshold counts.
    const Vec2 way = e.Position - e.PressPosition;
    _dragStart = e.PressPosition + way * std::min(1.f, Engine().Events().DragThreshold / std::max(way.Length(), 1.f));
    _contentStart = Content->AnchoredPosition();
    _beginDrag.OnNext();
}

// With a bar that hides itself, an area stays still while all of its content fits.
bool ScrollRect::CanScroll(Axis axis) const {
    const auto& bar = axis == Axis::X ? HorizontalScrollbar : VerticalScrollbar;
    const auto visibility = axis == Axis::X ? HorizontalVisibility : VerticalVisibility;
    return (axis == Axis::X ? Horizontal : Vertical) &&
           (!bar || visibility == BarVisibility::Permanent || bar->Object().ActiveSelf());
}

void ScrollRect::OnDrag(PointerEvent& e) {
    if (!_dragging || !Content) return;
    const Vec2 way = e.Position - _dragStart;
    Vec2 place = _contentStart + Vec2{CanScroll(Axis::X) ? way.x : 0, CanScroll(Axis::Y) ? way.y : 0};
    const Vec2 back = Overshoot(place - Content->AnchoredPosition());
    place = place + back;
    if (MovementType == MovementTypes::Elastic) {
        const Vec2 view = ViewRect()->Size();
        if (back.x != 0) place.x -= RubberDelta(back.x, view.x);
        if (back.y != 0) place.y -= RubberDelta(back.y, view.y);
    }
    Move(place);
}

void ScrollRect::OnEndDrag(PointerEvent& e) {
    if (e.Which == PointerEvent::Button::Left) _dragging = false;
}

void ScrollRect::OnScroll(PointerEvent& e) {
    if (!Content) return;
    const Vec2 turn = e.ScrollDelta * ScrollSensitivity;
    Vec2 move = Vertical ? Vec2{0, -turn.y} : Vec2{-turn.y, 0};
    if (turn.x != 0 && Horizontal) move.x = -turn.x;
    Move(Content->AnchoredPosition() + move + Overshoot(move));
}

void ScrollRect::Enabled() {
    _bars.Clear();
    const auto follow = [this](Scrollbar* bar, Axis axis) {
        if (bar)
            _bars += bar->ValueChanged().Subscribe([this, axis](float value) {
                if (!_showing) SetNormalized(axis, value);
            });
    };
    follow(HorizontalScrollbar.Get(), Axis::X);
    follow(VerticalScrollbar.Get(), Axis::Y);
    if (!Content) return;
    _previous = Content->AnchoredPosition();
    // The bars are updated at once, for the first picture; subscribers are notified in the next late step.
    for (auto* rect : {Content.Get(), ViewRect()}) _bars += rect->SizeChanged().Subscribe([this] { UpdateBars(); });
}

void ScrollRect::LateStep() {
    if (!Content) return;
    const Vec2 back = Overshoot();
    Vec2 place = Content->AnchoredPosition();
    if (!_dragging && (back != Vec2{} || _velocity != Vec2{})) {
        const auto advance = [&](float& at, float& speed, float back) {
            if (back != 0 && MovementType == MovementTypes::Elastic) {
                // A critically damped spring; it ends at its goal instead of creeping towards it for ever.
                const float goal = at + back, omega = 2 / Elasticity, decay = std::exp(-omega * kTick);
                const float off = at - goal, pull = (speed + omega * off) * kTick;
                speed = (speed - omega * pull) * decay;
                at = goal + (off + pull) * decay;
                if (std::abs(at - goal) < 0.5f && std::abs(speed) < 30) at = goal, speed = 0;
            } else if (Inertia) {
                speed *= std::pow(DecelerationRate, kTick);
                if (std::abs(speed) < 1) speed = 0;
                at += speed * kTick;
            } else {
                speed = 0;
            }
        };
        advance(place.x, _velocity.x, back.x);
        advance(place.y, _velocity.y, back.y);
        if (MovementType == MovementTypes::Clamped) place = place + Overshoot(place - Content->AnchoredPosition());
        Move(place);
    }
    if (_dragging && Inertia) {
        const Vec2 speed = (Content->AnchoredPosition() - _previous) * float(kTicksPerSecond);
        _velocity = {Lerp(_velocity.x, speed.x, 10 * kTick), Lerp(_velocity.y, speed.y, 10 * kTick)};
    }
    _previous = Content->AnchoredPosition();
    const Vec2 content = Content->Size(), view = ViewRect()->Size();
    const Rect sizes{content.x, content.y, view.x, view.y};
    if (_previous == _told && sizes == _toldSizes) return;
    _told = _previous;
    _toldSizes = sizes;
    UpdateBars();
    _valueChanged.OnNext(NormalizedPosition());
}

void ScrollRect::UpdateBars() {
    _showing = true;
    const auto show = [](Scrollbar* bar, BarVisibility visibility, float share, float position) {
        if (!bar) return;
        if (visibility == BarVisibility::AutoHide) bar->Object().SetActive(share < 1);
        bar->SetSize(share);
        bar->SetValue(position);
    };
    const Vec2 content = Content->Size(), view = ViewRect()->Size();
    // Beyond the ends the bar gets shorter.
    const Vec2 over = Overshoot();
    const auto share = [](float view, float content, float over) {
        return content > 0 ? std::min(1.f, (view - std::abs(over)) / content) : 1;
    };
    show(HorizontalScrollbar.Get(), HorizontalVisibility,
         content.x <= view.x + .5f ? 1 : share(view.x, content.x, over.x), HorizontalNormalizedPosition());
    show(VerticalScrollbar.Get(), VerticalVisibility, content.y <= view.y + .5f ? 1 : share(view.y, content.y, over.y),
         VerticalNormalizedPosition());
    // The view takes the room of a bar that is hidden, so that what is in it stands in the middle.
    if (VerticalScrollbar && Viewport) {
        const float whole = Object().Rect()->Size().x;
        _rail = std::max(_rail, whole - view.x);
        const float width = VerticalScrollbar->Object().ActiveSelf() ? whole - _rail : whole;
        if (std::abs(width - view.x) > 0.5f) {
            Viewport->SetSize({width, view.y});
            MarkLayout(Content->Object());  // this may happen while sizes are told, which marks nothing
        }
    }
    _showing = false;
}

}  // namespace pelmora::engine

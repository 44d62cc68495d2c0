// Scroll areas. Positions are normalized: 0 is the left and the bottom end, 1 the right and the TOP end.
#pragma once
#include "engine/layout.h"
#include "engine/selectable.h"

namespace pelmora::engine {

// Its handle covers the share of the content that is in sight.
class Scrollbar final : public Selectable, public IPotentialDrag, public IDrag {
public:
    using Directions = Slider::Directions;
    Directions Direction = Directions::BottomToTop;
    Handle<RectTransform> HandleRect;
    float Value() const { return _value; }
    float Size() const { return _size; }
    void SetValue(float value);
    void SetSize(float size);
    const Subject<float>& ValueChanged() const { return _valueChanged; }

    void OnPointerDown(PointerEvent& e) override;
    void OnInitializePotentialDrag(PointerEvent& e) override { e.UseDragThreshold = false; }
    void OnDrag(PointerEvent& e) override;

private:
    friend class ScrollRect;
    bool IsVertical() const { return Direction >= Directions::BottomToTop; }
    void Show();
    float _value = 0, _size = 1, _grip = 0;
    Subject<float> _valueChanged;
};

class ScrollRect : public Component,
                   public IPotentialDrag,
                   public IBeginDrag,
                   public IDrag,
                   public IEndDrag,
                   public IScroll {
public:
    enum class MovementTypes { Unrestricted, Elastic, Clamped };
    enum class BarVisibility { Permanent, AutoHide };
    bool Horizontal = true, Vertical = true;
    MovementTypes MovementType = MovementTypes::Elastic;
    float Elasticity = 0.1f;  // seconds to come back
    bool Inertia = true;
    float DecelerationRate = 0.135f;  // what is left of the speed after a second
    float ScrollSensitivity = 80;
    Handle<RectTransform> Content, Viewport;  // without a viewport: the own rectangle
    Handle<Scrollbar> HorizontalScrollbar, VerticalScrollbar;
    BarVisibility HorizontalVisibility = BarVisibility::AutoHide, VerticalVisibility = BarVisibility::AutoHide;

    Vec2 Velocity() const { return _velocity; }
    void StopMovement() { _velocity = {}; }
    Vec2 NormalizedPosition() const { return {HorizontalNormalizedPosition(), VerticalNormalizedPosition()}; }
    float HorizontalNormalizedPosition() const { return Normalized(Axis::X); }
    float VerticalNormalizedPosition() const { return Normalized(Axis::Y); }
    void SetNormalizedPosition(Vec2 position);
    void Shift(Vec2 way);  // the content moves, and a drag goes on from there: for changes that a player mustn't notice
    void SetVerticalNormalizedPosition(float position) { SetNormalized(Axis::Y, position); }
    // When the content has moved, and when its size or the viewport's has changed.
    const Subject<Vec2>& ValueChanged() const { return _valueChanged; }
    const Subject<>& BeginDrag() const { return _beginDrag; }
    RectTransform* ViewRect() const { return Viewport ? Viewport.Get() : Object().Rect(); }

    void OnInitializePotentialDrag(PointerEvent& e) override;
    void OnBeginDrag(PointerEvent& e) override;
    void OnDrag(PointerEvent& e) override;
    void OnEndDrag(PointerEvent& e) override;
    void OnScroll(PointerEvent& e) override;

protected:
    void Enabled() override;
    void LateStep() override;

private:
    float Normalized(Axis axis) const;
    void SetNormalized(Axis axis, float position);
    Vec2 Overshoot(Vec2 move = {}) const;  // how far the content's ends are inside the view
    bool CanScroll(Axis axis) const;
    void UpdateBars();
    void Move(Vec2 position);
    Rect ContentBounds() const;  // in the view's coordinates
    Vec2 _velocity, _dragStart, _contentStart, _told, _previous;
    Rect _toldSizes;  // of content and view
    bool _dragging = false, _showing = false;
    float _rail = 0;  // the room beside the view that the vertical bar takes
    Scope _bars;
    Subject<Vec2> _valueChanged;
    Subject<> _beginDrag;
};

}  // namespace pelmora::engine

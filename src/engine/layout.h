// Layout runs once per tick, after the late steps and before drawing: first all widths from the outside in, then all
// heights. Whatever changes a size or a list of children marks what it belongs to; what is not marked costs nothing.
#pragma once
#include <vector>

#include "engine/graphic.h"

namespace pelmora::engine {

enum class Axis { X, Y };

struct Padding {
    float left = 0, right = 0, top = 0, bottom = 0;
    float Along(Axis axis) const { return axis == Axis::X ? left + right : top + bottom; }
    float Start(Axis axis) const { return axis == Axis::X ? left : top; }
};

// A size that an element asks for; a negative value is no opinion.
struct LayoutSize {
    float Min = -1, Preferred = -1, Flexible = -1;
};

// Tells what size an element wants. Texts and pictures tell it by themselves.
class ILayoutElement {
public:
    virtual LayoutSize WantedSize(Axis axis) const = 0;

protected:
    ~ILayoutElement() = default;
};

// Overrides what the element's other components say.
class LayoutElement final : public Component, public ILayoutElement {
public:
    LayoutSize Width, Height;  // call MarkLayout after a change
    bool IgnoreLayout = false;
    LayoutSize WantedSize(Axis axis) const override { return axis == Axis::X ? Width : Height; }
};

void MarkLayout(const SceneObject& object);  // it will be laid out in this tick's pass

// Arranges its own rectangle or those of its children.
class LayoutController : public Component {
public:
    virtual void CalculateLayoutInput(Axis) {}  // children first
    virtual void SetLayoutHorizontal() {}       // parents first
    virtual void SetLayoutVertical() {}

protected:
    void Enabled() override;
    void Disabled() override;
};

class LayoutGroup : public LayoutController, public ILayoutElement {
public:
    engine::Padding Padding;
    TextAnchor ChildAlignment = TextAnchor::UpperLeft;
    void SetDirty() const { MarkLayout(Object()); }

    LayoutSize WantedSize(Axis axis) const override { return _wanted[int(axis)]; }

protected:
    void ChildrenChanged() override { SetDirty(); }
    std::vector<RectTransform*> LayoutChildren() const;  // active, not ignoring the layout
    // Places a child by the distance of its left or top edge.
    static void SetChildAlongAxis(RectTransform& child, Axis axis, float distance, float size);
    float StartOffset(Axis axis, float neededSize) const;  // from the left or top, by padding and alignment
    float AlignmentOn(Axis axis) const;                    // 0, one half or 1
    LayoutSize _wanted[2];
};

class HorizontalOrVerticalLayoutGroup : public LayoutGroup {
public:
    explicit HorizontalOrVerticalLayoutGroup(Axis along) : _along(along) {}
    Axis MainAxis() const { return _along; }
    float Spacing = 0;
    void CalculateLayoutInput(Axis axis) override;
    void SetLayoutHorizontal() override { Place(Axis::X); }
    void SetLayoutVertical() override { Place(Axis::Y); }

private:
    void Place(Axis axis);
    Axis _along;
};
class VerticalLayoutGroup : public HorizontalOrVerticalLayoutGroup {
public:
    VerticalLayoutGroup() : HorizontalOrVerticalLayoutGroup(Axis::Y) {}
};
class HorizontalLayoutGroup : public HorizontalOrVerticalLayoutGroup {
public:
    HorizontalLayoutGroup() : HorizontalOrVerticalLayoutGroup(Axis::X) {}
};

class GridLayoutGroup : public LayoutGroup {
public:
    enum class Constraints { Flexible, FixedColumnCount, FixedRowCount };
    enum class Corner { UpperLeft, UpperRight, LowerLeft, LowerRight };
    Vec2 CellSize{100, 100}, Spacing;
    Constraints Constraint = Constraints::Flexible;
    int ConstraintCount = 2;
    Axis StartAxis = Axis::X;  // X fills a row before the next one
    Corner StartCorner = Corner::UpperLeft;
    void CalculateLayoutInput(Axis axis) override;
    void SetLayoutHorizontal() override;
    void SetLayoutVertical() override;
};

// Gives its own rectangle the size that its content wants.
class ContentSizeFitter final : public LayoutController {
public:
    enum class FitMode { Unconstrained, PreferredSize };
    FitMode HorizontalFit = FitMode::Unconstrained, VerticalFit = FitMode::Unconstrained;
    void SetLayoutHorizontal() override { Fit(Axis::X, HorizontalFit); }
    void SetLayoutVertical() override { Fit(Axis::Y, VerticalFit); }

private:
    void Fit(Axis axis, FitMode mode);
};

// Covers its parent, but leaves a band free on screens that are taller or wider than the game is drawn for.
class AspectRatioFitter final : public LayoutController {
public:
    enum class OrientationType { Portrait, Landscape };
    enum class AspectType { TallPhone, Phone, Tablet };
    OrientationType Orientation() const { return _orientation; }
    AspectType BaseResolution() const { return _base; }
    AspectType VerticalStretch() const { return _vertical; }
    AspectType HorizontalStretch() const { return _horizontal; }
    void SetOrientation(OrientationType value) { Set(_orientation, value); }
    void SetBaseResolution(AspectType value) { Set(_base, value); }
    void SetVerticalStretch(AspectType value) { Set(_vertical, value); }
    void SetHorizontalStretch(AspectType value) { Set(_horizontal, value); }
    float GetAspectRatio(AspectType type) const;
    void SetDirty();

protected:
    void Enabled() override;

private:
    template <class T>
    void Set(T& field, T value) {
        if (std::exchange(field, value) != value) SetDirty();
    }
    OrientationType _orientation = OrientationType::Portrait;
    AspectType _base = AspectType::Phone, _vertical = AspectType::TallPhone, _horizontal = AspectType::Tablet;
    Subscription _parentSize;
};

// Also covers what a wider or taller window has beside the canvas, from 375:812 to 3:4. That is seen while there is no
// wallpaper. With its anchors in its middle it only gets taller, up to 375:734. Its parent covers the canvas.
class KeepAspectRatio final : public Component {
protected:
    void LateStep() override;

private:
    float _ratio = 0;  // of the window that it was laid out for
};

}  // namespace pelmora::engine

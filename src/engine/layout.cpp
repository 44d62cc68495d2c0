#include "engine/layout.h"

#include <cmath>

#include "engine/device.h"
#include "engine/engine.h"

namespace pelmora::engine {

namespace {

float Along(Vec2 v, Axis axis) {
    return axis == Axis::X ? v.x : v.y;
}

void SetSizeAlong(RectTransform& rect, Axis axis, float size) {
    Vec2 whole = rect.Size();
    (axis == Axis::X ? whole.x : whole.y) = size;
    rect.SetSize(whole);
}

// What the components of one object ask for; a LayoutElement has the last word.
LayoutSize Wanted(const RectTransform& rect, Axis axis) {
    LayoutSize result{0, 0, 0}, last;
    for (const auto& c : rect.Object().Components()) {
        if (!c->IsActiveAndEnabled()) continue;
        if (const auto* element = dynamic_cast<const ILayoutElement*>(c.get())) {
            const auto size = element->WantedSize(axis);
            auto& into = dynamic_cast<const LayoutElement*>(element) ? last : result;
            into = {std::max(into.Min, size.Min), std::max(into.Preferred, size.Preferred),
                    std::max(into.Flexible, size.Flexible)};
        } else if (const auto* graphic = dynamic_cast<const Graphic*>(c.get())) {
            const Vec2 size = graphic->PreferredSize(axis == Axis::X ? 0 : rect.Size().x);
            result.Preferred = std::max(result.Preferred, Along(size, axis));
        }
    }
    if (last.Min >= 0) result.Min = last.Min;
    if (last.Preferred >= 0) result.Preferred = last.Preferred;
    if (last.Flexible >= 0) result.Flexible = last.Flexible;
    result.Preferred = std::max(result.Preferred, result.Min);
    return result;
}

void Collect(const SceneObject& object, std::vector<LayoutController*>& all) {
    if (!object.IsActive() || !object.IsAlive()) return;
    const auto own = object.GetComponents<LayoutController>();
    for (const bool groups : {false, true})  // an object takes its own size before it arranges what is in it
        for (auto* c : own)
            if (c->IsActiveAndEnabled() && (dynamic_cast<LayoutGroup*>(c) != nullptr) == groups) all.push_back(c);
    for (const auto& child : object.Children())
        if (child->Rect()) Collect(*child, all);
}

void Arrange(const SceneObject& root) {
    std::vector<LayoutController*> all;
    Collect(root, all);
    for (auto c = all.rbegin(); c != all.rend(); ++c) (*c)->CalculateLayoutInput(Axis::X);
    for (auto* c : all) c->SetLayoutHorizontal();
    for (auto c = all.rbegin(); c != all.rend(); ++c) (*c)->CalculateLayoutInput(Axis::Y);
    for (auto* c : all) c->SetLayoutVertical();
}

}  // namespace

void MarkLayout(const SceneObject& object) {
    const SceneObject* root = object._layoutControllers ? &object : nullptr;
    for (auto* parent = object.Parent(); parent && parent->_layoutGroups; parent = parent->Parent()) root = parent;
    auto& all = object.Engine()._unarranged;
    if (root && root->IsAlive() && (all.empty() || all.back().Get() != root))
        all.emplace_back(const_cast<SceneObject*>(root));
}

void Engine::Layout() {
    // A change of size may ask for another arrangement, and that for another size; it has to settle.
    for (int round = 0; round < 10 && (!_resized.empty() || !_unarranged.empty()); round++) {
        TellSizes(true);
        auto roots = std::exchange(_unarranged, {});
        for (std::size_t i = 0; i < roots.size(); i++) {
            auto* root = roots[i].Get();
            if (!root || std::find(roots.begin(), roots.begin() + i, roots[i]) != roots.begin() + i) continue;
            Arrange(*root);
        }
        TellSizes(false);  // these come from the arrangement itself
    }
}

void Engine::TellSizes(bool mark) {
    const auto tell = [&](const auto& self, RectTransform& rect) -> void {
        const Vec2 size = rect.Size();
        if (size == rect._toldSize) return;
        rect._toldSize = size;
        if (mark) MarkLayout(rect.Object());
        const auto& children = rect.Object().Children();
        for (std::size_t i = 0; i < children.size(); i++) {
            auto* child = children[i]->Rect();
            if (child && child->AnchorMin() != child->AnchorMax()) self(self, *child);
        }
        rect._sizeChanged.OnNext();
    };
    for (const auto& handle : std::exchange(_resized, {}))
        if (auto* rect = handle.Get()) {
            rect->_resized = false;
            tell(tell, *rect);
        }
}

void LayoutController::Enabled() {
    Object()._layoutControllers++;
    if (dynamic_cast<LayoutGroup*>(this)) Object()._layoutGroups++;
    MarkLayout(Object());
}

void LayoutController::Disabled() {
    Object()._layoutControllers--;
    if (dynamic_cast<LayoutGroup*>(this)) Object()._layoutGroups--;
}

std::vector<RectTransform*> LayoutGroup::LayoutChildren() const {
    std::vector<RectTransform*> all;
    for (const auto& child : Object().Children()) {
        if (!child->IsAlive() || !child->ActiveSelf() || !child->Rect()) continue;
        if (const auto* element = child->GetComponent<LayoutElement>(); element && element->IgnoreLayout) continue;
        all.push_back(child->Rect());
    }
    return all;
}

void LayoutGroup::SetChildAlongAxis(RectTransform& child, Axis axis, float distance, float size) {
    Vec2 min = child.AnchorMin(), max = child.AnchorMax(), place = child.AnchoredPosition();
    if (axis == Axis::X) {
        min.x = max.x = 0;
        place.x = distance + size * child.Pivot().x;
    } else {
        min.y = max.y = 1;
        place.y = -distance - size * (1 - child.Pivot().y);
    }
    if (min != child.AnchorMin() || max != child.AnchorMax()) child.SetAnchors(min, max);
    SetSizeAlong(child, axis, size);
    child.SetAnchoredPosition(place);
}

float LayoutGroup::AlignmentOn(Axis axis) const {
    return float(axis == Axis::X ? int(ChildAlignment) % 3 : int(ChildAlignment) / 3) / 2;
}

float LayoutGroup::StartOffset(Axis axis, float neededSize) const {
    const float left = Along(Object().Rect()->Size(), axis) - neededSize - Padding.Along(axis);
    return Padding.Start(axis) + left * AlignmentOn(axis);
}

void HorizontalOrVerticalLayoutGroup::CalculateLayoutInput(Axis axis) {
    LayoutSize total{0, 0, 0};
    const auto children = LayoutChildren();
    for (const auto* child : children) {
        const LayoutSize size = Wanted(*child, axis);
        if (axis == _along) {
            total = {total.Min + size.Min, total.Preferred + size.Preferred, total.Flexible + size.Flexible};
        } else {
            total = {std::max(total.Min, size.Min), std::max(total.Preferred, size.Preferred),
                     std::max(total.Flexible, size.Flexible)};
        }
    }
    const float gaps =
        Padding.Along(axis) + (axis == _along && !children.empty() ? Spacing * float(children.size() - 1) : 0);
    _wanted[int(axis)] = {total.Min + gaps, total.Preferred + gaps, total.Flexible};
}

void HorizontalOrVerticalLayoutGroup::Place(Axis axis) {
    const auto children = LayoutChildren();
    const float whole = Along(Object().Rect()->Size(), axis), room = whole - Padding.Along(axis);
    if (axis != _along) {
        for (auto* child : children) {
            const auto size = Wanted(*child, axis);
            const float taken =
                std::clamp(room, size.Min, std::max(size.Min, size.Flexible > 0 ? whole : size.Preferred));
            SetChildAlongAxis(*child, axis, StartOffset(axis, taken), taken);
        }
        return;
    }
    // Between all minimums and all preferred sizes children grow alike; what is left goes to the flexible ones.
    const LayoutSize total = _wanted[int(axis)];
    const float left = whole - total.Preferred;
    float pos =
        left > 0 && total.Flexible > 0 ? Padding.Start(axis) : StartOffset(axis, total.Preferred - Padding.Along(axis));
    if (left < 0) pos = Padding.Start(axis);
    const float grown =
        total.Preferred > total.Min ? std::clamp((whole - total.Min) / (total.Preferred - total.Min), 0.f, 1.f) : 0;
    const float share = left > 0 && total.Flexible > 0 ? left / total.Flexible : 0;
    for (auto* child : children) {
        const auto size = Wanted(*child, axis);
        const float taken = Lerp(size.Min, size.Preferred, grown) + share * size.Flexible;
        SetChildAlongAxis(*child, axis, pos, taken);
        pos += taken + Spacing;
    }
}

namespace {
// Columns and rows that a grid of a width and height makes of its children.
std::pair<int, int> Cells(const GridLayoutGroup& grid, Vec2 room, int count) {
    const auto fit = [](float size, float cell, float gap) {
        return std::max(1, int(std::floor((size + gap + 0.001f) / (cell + gap))));
    };
    const auto lines = [&](int perLine) { return std::max(1, (count + perLine - 1) / perLine); };
    int x = 1, y = 1;
    if (grid.Constraint == GridLayoutGroup::Constraints::FixedColumnCount) {
        x = std::max(1, grid.ConstraintCount), y = lines(x);
    } else if (grid.Constraint == GridLayoutGroup::Constraints::FixedRowCount) {
        y = std::max(1, grid.ConstraintCount), x = lines(y);
    } else {
        x = fit(room.x, grid.CellSize.x, grid.Spacing.x), y = fit(room.y, grid.CellSize.y, grid.Spacing.y);
    }
    if (grid.StartAxis == Axis::X) return {std::clamp(x, 1, std::max(1, count)), lines(x)};
    return {lines(y), std::clamp(y, 1, std::max(1, count))};
}
}  // namespace

void GridLayoutGroup::CalculateLayoutInput(Axis axis) {
    const int count = int(LayoutChildren().size());
    const float width = Object().Rect()->Size().x - Padding.Along(Axis::X);
    const auto [columns, rows] = Cells(*this, {width, 0}, count);
    const auto needed = [&](int cells, float cell, float gap) {
        return float(cells) * (cell + gap) - gap + Padding.Along(axis);
    };
    const float size = axis == Axis::X ? needed(columns, CellSize.x, Spacing.x) : needed(rows, CellSize.y, Spacing.y);
    const bool flexible = axis == Axis::X && Constraint == Constraints::Flexible;
    _wanted[int(axis)] = {flexible ? needed(1, CellSize.x, Spacing.x) : size, size, 0};
}

void GridLayoutGroup::SetLayoutHorizontal() {
    for (auto* child : LayoutChildren()) {
        SetSizeAlong(*child, Axis::X, CellSize.x);
        SetSizeAlong(*child, Axis::Y, CellSize.y);
    }
}

void GridLayoutGroup::SetLayoutVertical() {
    const auto children = LayoutChildren();
    const Vec2 size = Object().Rect()->Size(), room{size.x - Padding.Along(Axis::X), size.y - Padding.Along(Axis::Y)};
    const auto [columns, rows] = Cells(*this, room, int(children.size()));
    const Vec2 pitch = CellSize + Spacing;
    const float left = StartOffset(Axis::X, float(columns) * pitch.x - Spacing.x);
    const float top = StartOffset(Axis::Y, float(rows) * pitch.y - Spacing.y);
    for (int i = 0; i < int(children.size()); i++) {
        int x = StartAxis == Axis::X ? i % columns : i / rows, y = StartAxis == Axis::X ? i / columns : i % rows;
        if (int(StartCorner) % 2) x = columns - 1 - x;
        if (int(StartCorner) / 2) y = rows - 1 - y;
        SetChildAlongAxis(*children[i], Axis::X, left + float(x) * pitch.x, CellSize.x);
        SetChildAlongAxis(*children[i], Axis::Y, top + float(y) * pitch.y, CellSize.y);
    }
}

void ContentSizeFitter::Fit(Axis axis, FitMode mode) {
    if (mode == FitMode::Unconstrained) return;
    auto& rect = *Object().Rect();
    SetSizeAlong(rect, axis, Wanted(rect, axis).Preferred);
}

float AspectRatioFitter::GetAspectRatio(AspectType type) const {
    constexpr Vec2 resolutions[] = {{375, 734}, {9, 16}, {3, 4}};
    const Vec2 r = resolutions[int(type)];
    return _orientation == OrientationType::Portrait ? r.x / r.y : r.y / r.x;
}

void AspectRatioFitter::Enabled() {
    LayoutController::Enabled();
    if (auto* parent = Object().Parent(); parent && parent->Rect())
        _parentSize = parent->Rect()->SizeChanged().Subscribe([this] { SetDirty(); });
    SetDirty();
}

void AspectRatioFitter::SetDirty() {
    if (!IsActiveAndEnabled()) return;
    auto& rect = *Object().Rect();
    rect.SetAnchors({0, 0}, {1, 1});
    rect.SetAnchoredPosition({});
    const auto* parent = Object().Parent() ? Object().Parent()->Rect() : nullptr;
    const Vec2 size = parent ? parent->Size() : Vec2{};
    Vec2 band;
    if (size.x < size.y * GetAspectRatio(_base))
        band.y = size.x / std::max(size.x / size.y, GetAspectRatio(_vertical)) - size.y;
    else if (size.y > 0)
        band.x = std::min(size.x / size.y, GetAspectRatio(_horizontal)) * size.y - size.x;
    rect.SetSizeDelta(band);
}

void KeepAspectRatio::LateStep() {
    const auto [width, height] = Engine().Device().ScreenSize;
    const float ratio = float(width) / float(std::max(height, 1)), own = kCanvasSize.x / kCanvasSize.y;
    if (std::exchange(_ratio, ratio) == ratio) return;
    auto& rect = *Object().Rect();
    constexpr Vec2 middle{.5f, .5f};
    if (rect.AnchorMin() == middle && rect.AnchorMax() == middle)
        return rect.SetSizeDelta(
            {kCanvasSize.x, ratio < own ? kCanvasSize.x / std::max(ratio, 375.f / 734) : kCanvasSize.y});
    const Vec2 area =  // in shares of the canvas
        ratio < own ? Vec2{1, own / std::max(ratio, 375.f / 812)} : Vec2{std::min(ratio, .75f) / own, 1};
    rect.SetAnchors(middle - area * .5f, middle + area * .5f);
}

}  // namespace pelmora::engine

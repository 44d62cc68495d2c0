#include "ui/list_view.h"

#include <algorithm>

#include "tasks/timeline.h"

namespace pelmora {

namespace {
constexpr float kSlack = 0.5f;  // an elastic area comes to rest a fraction beside its place
}

using engine::Axis;
using engine::GridLayoutGroup;
using engine::Vec2;

void ListView::AwakeInternal() {
    Selector::AwakeInternal();
    _scroll = Object().GetComponentInParent<engine::ScrollRect>();
    _layout = ItemsContainer().GetComponent<engine::LayoutGroup>();
    auto* grid = dynamic_cast<GridLayoutGroup*>(_layout.Get());
    _isVertical = _scroll ? _scroll->Vertical : !grid || grid->StartAxis == Axis::X;
    if (!_scroll || !_layout) return;
    _padding = _layout->Padding;
    if (grid) {
        KeepScrollPositionOnItemsUpdated = false;  // it shows a new list from its start; a column keeps its place
        // Its lines lie across the way it scrolls, whatever its template says: any other order depends on all items.
        using enum GridLayoutGroup::Constraints;
        grid->StartAxis = _isVertical ? Axis::X : Axis::Y;
        grid->StartCorner = GridLayoutGroup::Corner::UpperLeft;
        if (grid->Constraint != Flexible) grid->Constraint = _isVertical ? FixedColumnCount : FixedRowCount;
    }
    PlaceLines();
    Disposables() += _scroll->ValueChanged().Subscribe([this](Vec2) { UpdateItems(); });
    // Sizes are known only when the layout has run; then there is still time for the rows that are missing.
    for (auto* rect : {_scroll->ViewRect(), ItemsContainer().Rect()})
        Disposables() += rect->SizeChanged().Subscribe([this] { UpdateItems(); });
}

int32_t ListView::ConstraintCount() const {
    const auto* grid = dynamic_cast<GridLayoutGroup*>(_layout.Get());
    if (!grid) return 1;
    using enum GridLayoutGroup::Constraints;
    if (grid->Constraint == (_isVertical ? FixedColumnCount : FixedRowCount)) return grid->ConstraintCount;
    if (grid->Constraint != Flexible)  // so many lines
        return std::max(1, (int32_t(ItemsSource().size()) + grid->ConstraintCount - 1) / grid->ConstraintCount);
    const Vec2 room = ItemsContainer().Rect()->Size(), pitch = grid->CellSize + grid->Spacing;
    const float count = _isVertical ? (room.x - _padding.Along(Axis::X) + grid->Spacing.x) / pitch.x
                                    : (room.y - _padding.Along(Axis::Y) + grid->Spacing.y) / pitch.y;
    return std::max(1, int32_t(count + 0.001f));
}

// The part of the content that can be seen, from its start.
ListView::Span ListView::Window() const {
    const auto& view = *_scroll->ViewRect();
    const auto& content = *ItemsContainer().Rect();
    const engine::Rect seen = view.Rect(), all = content.Rect();
    const Vec2 corner = (content.Object().ToWorld().Inverse() * view.Object().ToWorld())({seen.x, seen.Top()});
    const float from = _isVertical ? all.Top() - corner.y : corner.x - all.x;
    return {from, from + Along(seen.Size())};
}

void ListView::PlaceLines() {
    if (const auto* grid = dynamic_cast<GridLayoutGroup*>(_layout.Get())) {
        _gap = Along(grid->Spacing);
        _lineSize = Along(grid->CellSize);
    } else if (const auto* column = dynamic_cast<engine::HorizontalOrVerticalLayoutGroup*>(_layout.Get())) {
        _gap = column->Spacing;
    }
    _lineLength = ConstraintCount();
    _sizes.resize((ItemsSource().size() + size_t(_lineLength) - 1) / size_t(_lineLength));
    _places.assign(1, _padding.Start(_isVertical ? Axis::Y : Axis::X));
    for (size_t i = 0; i < _sizes.size(); i++) _places.push_back(_places[i] + LineSize(i) + _gap);
}

// Learns how high the rows in sight really are.
void ListView::Measure() {
    if (dynamic_cast<GridLayoutGroup*>(_layout.Get())) return;
    bool hasChanged = false;
    for (size_t i = FirstShown(); i < FirstShown() + ShownCount(); i++) {
        const auto* view = GetCellView(i);
        const float size = view ? Along(view->Rect()->Size()) : 0;
        if (size == LineSize(i)) continue;
        if (_lineSize == 0) _lineSize = size;
        _sizes[i] = size;
        hasChanged = true;
    }
    if (!hasChanged) return;
    const float before = _places[_anchor];
    PlaceLines();
    if (_places[_anchor] != before) MoveContent(_places[_anchor] - before);
}

// Of the rows in sight, the first one that is still there stays where it is. The start of the list remains its start.
void ListView::KeepPlace(const std::vector<float>& places, Span window) {
    if (window.from <= places.front()) return;
    const auto& items = ItemsSource();
    for (size_t i = 0; i < _placed.size() && places[i / size_t(_lineLength)] < window.to; i++) {
        const float before = places[i / size_t(_lineLength)];
        if (before < window.from) continue;
        const auto now = std::ranges::find_if(items, [&](const AnyModel& item) { return IsSameRow(item, _placed[i]); });
        if (now == items.end()) continue;
        return MoveContent(_places[size_t(now - items.begin()) / size_t(_lineLength)] - before);
    }
}

void ListView::OnItemsUpdated() {
    if (!_scroll || !_layout) return Selector::OnItemsUpdated();
    _isListNew = true;
    _sizes.clear();
    const auto places = _places;
    PlaceLines();
    _scroll->StopMovement();
    if (KeepScrollPositionOnItemsUpdated) KeepPlace(places, Window());
    _placed = ItemsSource();
    const auto [from, to] = Window();
    const float length = _places.back() - _gap + _padding.Along(_isVertical ? Axis::Y : Axis::X) - _places.front();
    const float most = KeepScrollPositionOnItemsUpdated ? std::max(0.f, length - (to - from)) : 0;
    if (from > most) MoveContent(most - from);
    auto& content = *ItemsContainer().Rect();  // whoever scrolls before the next layout needs the room now
    Vec2 size = content.Size();
    (_isVertical ? size.y : size.x) = length;
    content.SetSize(size);
    Selector::OnItemsUpdated();
}

void ListView::UpdateItems() {
    if (!_scroll || !_layout) return Selector::UpdateItems();
    if (!std::exchange(_isListNew, false)) Measure();
    if (_lineLength != ConstraintCount()) PlaceLines();
    const auto [from, to] = Window();
    const auto begin = _places.begin(), end = _places.end();
    const auto lines = ptrdiff_t(_sizes.size());
    const auto first = std::clamp<ptrdiff_t>(std::upper_bound(begin, end, from) - begin - 1 - MarginCount, 0, lines);
    const auto last = std::clamp<ptrdiff_t>(std::lower_bound(begin, end, to) - begin + MarginCount, first, lines);
    const size_t firstBefore = FirstShown(), lastBefore = firstBefore + ShownCount();
    ShowItems(size_t(first * _lineLength), std::min(size_t(last * _lineLength), ItemsSource().size()));
    _anchor =
        firstBefore < size_t(last) && size_t(first) < lastBefore ? std::max(firstBefore, size_t(first)) : size_t(first);
    if (_lineLength == 1)  // a view that showed something else still has its size
        for (size_t i = size_t(first); i < size_t(last); i++)
            if (auto* view = GetCellView(i); view && Along(view->Rect()->Size()) != LineSize(i)) {
                Vec2 size = view->Rect()->Size();
                (_isVertical ? size.y : size.x) = LineSize(i);
                view->Rect()->SetSize(size);
            }

    // The layout arranges the views as if all others were there.
    auto& padding = _layout->Padding;
    auto& before = _isVertical ? padding.top : padding.left;
    auto& behind = _isVertical ? padding.bottom : padding.right;
    const float start = _places[size_t(first)];
    const float rest = _places.back() - _places[size_t(last)] + (_isVertical ? _padding.bottom : _padding.right);
    if (before != start || behind != rest) before = start, behind = rest, _layout->SetDirty();
}

float ListView::WayIntoView(size_t index) const {
    if (!_scroll || !_layout || index >= ItemsSource().size()) return 0;
    const size_t line = index / size_t(_lineLength);
    const auto [from, to] = Window();
    // Scrolling back also shows the padding; for that alone nothing moves.
    const float start = _places[line] - _places.front(),
                end = _places[line + 1] - _gap + (_isVertical ? _padding.bottom : _padding.right);
    if (_places[line] < from - kSlack) return start - from;
    return end > to + kSlack ? std::min(end - to, start - from) : 0;
}

size_t ListView::FirstInView() const {
    if (!_scroll || !_layout || ItemsSource().empty()) return 0;
    const auto line = std::lower_bound(_places.begin(), _places.end() - 2, Window().from - kSlack) - _places.begin();
    return size_t(line) * size_t(_lineLength);
}

void ListView::BringIntoView(size_t index, TimeSpan duration) {
    if (!_scroll || !_layout || index >= ItemsSource().size()) return;
    const float way = WayIntoView(index);
    _scroll->StopMovement();
    _scrolling.Cancel();
    _scrolling = CancellationTokenSource(CancelOnDestroy());
    const engine::Handle content = _scroll->Content;
    const Vec2 place = content->AnchoredPosition(), end = place + (_isVertical ? Vec2{0, way} : Vec2{-way, 0});
    if (duration > TimeSpan{}) {
        const auto move = std::make_shared<Animation<Vec2>>(place, end, duration);
        move->EasingFunction = Easing<SineEase>(EasingMode::EaseOut);
        const auto show = [move, content] {
            if (content) content->SetAnchoredPosition(move->Value());
        };
        pelmora::StartAsync(move, show, _scrolling.Token()).FireAndForget();
    } else {
        content->SetAnchoredPosition(end);
        UpdateItems();
    }
}

}  // namespace pelmora

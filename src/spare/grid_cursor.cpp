#include "spare/grid_cursor.h"

namespace pelmora {

GridPosition Cursor::ToPosition(int32_t index) const {
    if (Axis == engine::Axis::X) return {index % std::max(1, _size.x), index / std::max(1, _size.x)};
    return {index / std::max(1, _size.y), index % std::max(1, _size.y)};
}

bool Cursor::UpdateLayout(int32_t itemCount, int32_t lineLength) {
    const auto before = _size;
    const int32_t lines = (itemCount + lineLength - 1) / lineLength;
    _size = itemCount == 0            ? GridPosition{}
            : Axis == engine::Axis::X ? GridPosition{lineLength, lines}
                                      : GridPosition{lines, lineLength};
    _lastPosition = ToPosition(std::max(0, itemCount - 1));
    return _size != before;
}

int32_t Cursor::GetMaxPositionX(int32_t row) const {
    if (Axis == engine::Axis::Y) return _lastPosition.x - (row > _lastPosition.y ? 1 : 0);
    return row > _lastPosition.y ? 0 : row == _lastPosition.y ? _lastPosition.x : _size.x - 1;
}

int32_t Cursor::GetMaxPositionY(int32_t column) const {
    if (Axis == engine::Axis::X) return _lastPosition.y - (column > _lastPosition.x ? 1 : 0);
    return column > _lastPosition.x ? 0 : column == _lastPosition.x ? _lastPosition.y : _size.y - 1;
}

int32_t Cursor::Step(int32_t to, int32_t max, RotateType type, RotateDirection back, RotateDirection on) const {
    if (to >= 0 && to <= max) return to;
    _overflow.OnNext(to < 0 ? back : on, to, max);
    return (to < 0) == (type == RotateType::Stop) ? 0 : max;
}

GridPosition Cursor::AddCursorX(int32_t step) {
    const int32_t max = GetMaxPositionX(CursorPosition.y);
    CursorPosition.x = Step(CursorPosition.x + step, max, RotateTypeX, RotateDirection::Left, RotateDirection::Right);
    return CursorPosition;
}

GridPosition Cursor::AddCursorY(int32_t step) {
    const int32_t max = GetMaxPositionY(CursorPosition.x);
    CursorPosition.y = Step(CursorPosition.y + step, max, RotateTypeY, RotateDirection::Up, RotateDirection::Down);
    return CursorPosition;
}

// ── the list

void GridListViewWithCursor::SetCursor(GridPosition position) {
    MoveCursor(position, TimeSpan::FromMilliseconds(ScrollSpeedMesc));
}

void GridListViewWithCursor::MoveCursor(GridPosition position, TimeSpan scrollTime) {
    Cursor.CursorPosition = position;
    BringIntoView(size_t(Cursor.CalcIndex(position)), scrollTime);
    UnmarkView();  // else one that is marked already would not be selected again
    UpdateItems();
}

void GridListViewWithCursor::SetShowsCursor(bool shows) {
    _showsCursor = shows;
    Engine().Events().SetSelected(nullptr);
    UnmarkView();
    SelectItem();
}

void GridListViewWithCursor::OnItemsUpdated() {
    UnmarkView();  // it may show another item now
    const auto count = int32_t(ItemsSource().size());
    Cursor.Axis = IsVertical() ? engine::Axis::X : engine::Axis::Y;
    Cursor.UpdateLayout(count, ConstraintCount());
    if (Cursor.CalcIndex(Cursor.CursorPosition) >= count) Cursor.CursorPosition = Cursor.LastPosition();
    ListView::OnItemsUpdated();
    MoveCursor(Cursor.CursorPosition, {});
}

// The item under the cursor may get its view only now.
void GridListViewWithCursor::UpdateItems() {
    ListView::UpdateItems();
    SelectItem();
}

void GridListViewWithCursor::SelectItem() {
    auto* view = GetSelectedGameObject();
    if (!view) return UnmarkView();
    const int32_t index = Cursor.CalcIndex(Cursor.CursorPosition);
    if (_showsCursor && (_prevGo.Get() != view || _prevCursorIndex != index)) {
        if (auto* selectable = view->GetComponentInChildren<engine::Selectable>())
            Engine().Events().SetSelected(&selectable->Object());
        UnmarkView();
        SetToggleContent(view, true);
        _prevGo = view;
    }
    if (std::exchange(_prevCursorIndex, index) != index) _cursorChanged.OnNext(index, *view);
}

void GridListViewWithCursor::UnmarkView() {
    SetToggleContent(std::exchange(_prevGo, {}).Get(), false);
}

void GridListViewWithCursor::SetToggleContent(engine::SceneObject* view, bool isOn) {
    if (auto* toggle = view ? view->GetComponent<IToggleContent>() : nullptr) toggle->SetIsOn(isOn);
}

}  // namespace pelmora

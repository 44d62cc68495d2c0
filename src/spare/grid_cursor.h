// Lists that are walked through with keys or a pad instead of a finger.
#pragma once
#include "ui/list_view.h"

namespace pelmora {

enum class RotateDirection : int32_t { Up = 0, Down = 1, Left = 2, Right = 3 };
enum class RotateType : int32_t { Stop = 0, Roll = 1 };  // beyond an edge: stays there, or comes back on the other side

struct GridPosition {
    int32_t x = 0, y = 0;
    bool operator==(const GridPosition&) const = default;
};

// A place in a grid whose last line may be shorter than the others.
class Cursor {
public:
    engine::Axis Axis = engine::Axis::X;  // X: items fill a row before the next one
    RotateType RotateTypeX = RotateType::Stop, RotateTypeY = RotateType::Stop;
    GridPosition CursorPosition;

    GridPosition LastPosition() const { return _lastPosition; }
    GridPosition Size() const { return _size; }
    int32_t CalcIndex(GridPosition p) const {
        return Axis == engine::Axis::X ? p.y * _size.x + p.x : p.x * _size.y + p.y;
    }
    GridPosition ToPosition(int32_t index) const;
    bool UpdateLayout(int32_t itemCount, int32_t lineLength);  // tells whether the grid has another size now
    int32_t GetMaxPositionX(int32_t row) const;
    int32_t GetMaxPositionY(int32_t column) const;
    GridPosition AddCursorX(int32_t step);
    GridPosition AddCursorY(int32_t step);
    // Every attempt to leave the grid: where to, the column or row that was asked for, the last one that there is.
    const Subject<RotateDirection, int32_t, int32_t>& Overflow() const { return _overflow; }

private:
    int32_t Step(int32_t to, int32_t max, RotateType type, RotateDirection back, RotateDirection on) const;
    GridPosition _lastPosition, _size;
    Subject<RotateDirection, int32_t, int32_t> _overflow;
};

class GridListViewWithCursor : public ListView {
public:
    int32_t ScrollSpeedMesc = 120;  // milliseconds that it takes to scroll to the cursor
    pelmora::Cursor Cursor;

    using ListView::SetDataContext;
    void SetDataContext(AnyModel list, GridPosition position) {  // with the cursor there
        Cursor.CursorPosition = position;
        SetDataContext(std::move(list));
    }
    void SetCursor(GridPosition position);
    void SetCursor(int32_t index) { SetCursor(Cursor.ToPosition(index)); }
    void AddCursorX(int32_t step) { SetCursor(Cursor.AddCursorX(step)); }
    void AddCursorY(int32_t step) { SetCursor(Cursor.AddCursorY(step)); }
    engine::SceneObject* GetSelectedGameObject() const {
        return GetCellView(size_t(Cursor.CalcIndex(Cursor.CursorPosition)));
    }
    bool ShowsCursor() const { return _showsCursor; }
    void SetShowsCursor(bool shows);
    const Subject<int32_t, engine::SceneObject&>& CursorChanged() const { return _cursorChanged; }

protected:
    void OnItemsUpdated() override;
    void UpdateItems() override;

private:
    void MoveCursor(GridPosition position, TimeSpan scrollTime);
    void SelectItem();
    void UnmarkView();
    static void SetToggleContent(engine::SceneObject* view, bool isOn);
    bool _showsCursor = true;
    int32_t _prevCursorIndex = -1;
    engine::Handle<engine::SceneObject> _prevGo;
    Subject<int32_t, engine::SceneObject&> _cursorChanged;
};

}  // namespace pelmora

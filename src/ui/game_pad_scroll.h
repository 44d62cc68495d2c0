#pragma once
#include "ui/list_view.h"

namespace pelmora {

class GamePadController;

// Walks through the list beside it: up and down go from row to row, in a grid left and right too; A presses the one
// that is lit. Where there is nothing to press, the list scrolls. All lists have it.
// The cursor stays on its thing when the list changes, and there is one light: the mouse takes it along.
class GamePadScroll final : public TypedBehaviour {
public:
    void UpdateCursor(int32_t addIndex);
    void SetCursor(size_t index);  // and scrolls there. Another tab, page or order begins at 0.
    void MoveCursorIntoView();     // onto the first whole row in sight, unless it is in sight

protected:
    void Start() override;
    void Step() override;

private:
    bool HasButtons() const;                          // false: its rows are only read
    engine::Selectable* FindRow(size_t index) const;  // its button; null while it has no view
    std::optional<size_t> FindLitRow() const;         // by the cursor, or by the mouse
    void FindItem();                                  // where the cursor's thing is now
    void Light();                                     // the cursor's row, if the player uses keys or a pad
    engine::Handle<ListView> _listView;
    engine::Handle<GamePadController> _pad;
    size_t _cursorIndex = 0;
    AnyModel _cursorItem;
};

}  // namespace pelmora

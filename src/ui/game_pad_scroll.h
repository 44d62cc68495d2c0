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
    bool HasButtons() const;          // or rows that are only read
    engine::Selectable* Row() const;  // the button of the cursor's row; null while it has no view
    void FindItem();                  // where the cursor's thing is now
    // Puts the cursor on the row that is lit, by the mouse perhaps. False without one, and where it was half out of
    // sight: then it only comes in.
    bool FindLight();
    void Light();  // the cursor's row, if the player uses keys or a pad
    engine::Handle<ListView> _listView;
    engine::Handle<GamePadController> _pad;
    size_t _cursorIndex = 0;
    AnyModel _cursorItem;
};

}  // namespace pelmora

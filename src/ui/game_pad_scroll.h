#pragma once
#include "ui/list_view.h"

namespace pelmora {

class GamePadController;

// Walks through the list beside it: up and down go from row to row, in a grid left and right too; A presses the one
// that is lit. Where there is nothing to press, the list scrolls. All lists have it.
class GamePadScroll final : public TypedBehaviour {
public:
    int32_t FirstIndex = 0;  // the row on which the cursor begins

    void UpdateCursor(int32_t addIndex);
    void MoveCursorIntoView();  // onto the first whole row in sight, after the list was scrolled for the player

protected:
    void Start() override;

private:
    engine::Selectable* Row() const;  // the button of the cursor's row; null while it has no view
    engine::Handle<ListView> _listView;
    engine::Handle<GamePadController> _pad;
    int32_t _cursorIndex = 0;
};

}  // namespace pelmora

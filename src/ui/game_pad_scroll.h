#pragma once
#include "ui/list_view.h"

namespace pelmora {

class CommonButton;
class GamePadController;

// How a list was left, for when its dialog comes back.
struct ListPlace {
    float ScrollPosition = 1;  // its start
    AnyModel CursorItem;
};

// Walks through the list beside it: up and down go from row to row, in a grid left and right too; A presses the one
// that is lit. Where there is nothing to press, the list scrolls. All lists have it.
// The cursor stays on its thing when the list changes, and there is one light: the mouse takes it along.
class GamePadScroll final : public TypedBehaviour {
public:
    void UpdateCursor(int32_t addIndex);
    void SetCursor(size_t index);  // and scrolls there. Another tab, page or order begins at 0.
    void MoveCursorIntoView();     // onto the first whole row in sight, unless it is in sight
    ListPlace Place() const;
    void ReturnTo(const ListPlace& place);  // once the rows have their sizes
    // From the last row, another press of Down leads to the button that goes on with what the list was for, and Up
    // leads back. A list without rows has the cursor itself, so that pressing the confirm key on and on never presses
    // the button; after a pause it leads there, too.
    void LeadTo(CommonButton& button);

protected:
    void Start() override;
    void Step() override;
    void LateStep() override;

private:
    bool HasButtons() const;                          // false: its rows are only read
    engine::Selectable* FindRow(size_t index) const;  // its button; null while it has no view
    std::optional<size_t> FindLitRow() const;         // by the cursor, or by the mouse
    void FindItem();                                  // where the cursor's thing is now
    void Light();                                     // the cursor's row
    void Select(engine::SceneObject& object);         // if the player uses keys or a pad
    void GoToButton(bool byArrow);
    bool IsOnButton() const;
    engine::Handle<ListView> _listView;
    engine::Handle<GamePadController> _pad;
    engine::Handle<CommonButton> _button;  // below the list
    bool _isLedByArrow = false;            // there; else the confirm key has led to it
    engine::Handle<engine::SceneObject> _frame;
    size_t _cursorIndex = 0;
    AnyModel _cursorItem;
};

}  // namespace pelmora

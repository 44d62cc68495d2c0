#include "ui/game_pad_scroll.h"

#include <algorithm>

#include "engine/events.h"
#include "ui/game_pad_controller.h"

namespace pelmora {

void GamePadScroll::Start() {
    _listView = GetComponent<ListView>();
    _pad = GetDataBagValue<GamePadController>(*this);
    if (!_listView || !_pad) return;
    using enum GamePad::DPadButtonType;
    const auto walk = [this](GamePad::DPadButtonType direction, int32_t way) {
        Disposables() += _pad->ButtonDown(direction, *this, [=, this] { UpdateCursor(way); });
    };
    walk(Up, -_listView->ConstraintCount());
    walk(Down, _listView->ConstraintCount());
    if (_listView->ConstraintCount() > 1) {
        walk(Left, -1);
        walk(Right, 1);
    }
    Disposables() += _pad->ButtonDown(GamePad::ButtonType::A, *this, [this] {
        const auto lit = FindLitRow();
        auto* row = lit && _listView->IsInView(*lit) ? FindRow(*lit) : nullptr;
        if (!row || !_pad->IsButtonClickable(*row)) return UpdateCursor(0);
        SetCursor(*lit);
        if (auto* button = dynamic_cast<engine::Button*>(row)) button->Press();
    });
    const auto follow = [this] {
        FindItem();
        if (!Engine().Events().Selected()) Light();  // not while a list above this one has the light
    };
    Disposables() += _listView->ItemsSourceChanged().Subscribe(follow);
    follow();
}

// A list that is on top again, or has just been filled, gets the light back.
void GamePadScroll::Step() {
    if (_pad && _listView && _pad->IsInUse() && !Engine().Events().Selected() && HasButtons() &&
        _pad->IsButtonClickable(*this))
        MoveCursorIntoView();
}

void GamePadScroll::SetCursor(size_t index) {
    auto* list = GetComponent<ListView>();
    if (!list || index >= list->ItemsSource().size()) return;
    _cursorIndex = index;
    _cursorItem = list->ItemsSource()[index];
    list->BringIntoView(index);
    Light();
}

void GamePadScroll::MoveCursorIntoView() {
    if (!_listView || _listView->ItemsSource().empty()) return;
    FindItem();
    SetCursor(_listView->IsInView(_cursorIndex) ? _cursorIndex : _listView->FirstInView());
}

bool GamePadScroll::HasButtons() const {
    return _listView->ItemsContainer().GetComponentInChildren<engine::Selectable>() != nullptr;
}

engine::Selectable* GamePadScroll::FindRow(size_t index) const {
    const auto* view = _listView->GetCellView(index);
    return view ? view->GetComponentInChildren<engine::Selectable>() : nullptr;
}

std::optional<size_t> GamePadScroll::FindLitRow() const {
    const auto* selected = Engine().Events().Selected();
    const size_t first = _listView->FirstShown(), last = first + _listView->ShownCount();
    for (size_t i = first; i < last; i++) {
        const auto* row = FindRow(i);
        const bool isLit =
            row && (selected ? selected == &row->Object() : row->State() == engine::SelectionState::Highlighted);
        if (isLit && _listView->IsPartlyInView(i)) return i;
    }
    return {};
}

void GamePadScroll::FindItem() {
    const auto& items = _listView->ItemsSource();
    const auto isItem = [this](const AnyModel& item) { return IsSameRow(item, _cursorItem); };
    if (items.empty() || (_cursorIndex < items.size() && isItem(items[_cursorIndex]))) return;
    const auto found = std::ranges::find_if(items, isItem);
    _cursorIndex = found != items.end() ? size_t(found - items.begin()) : std::min(_cursorIndex, items.size() - 1);
    _cursorItem = items[_cursorIndex];
}

void GamePadScroll::Light() {
    if (auto* row = _pad && _pad->IsInUse() ? FindRow(_cursorIndex) : nullptr) {
        Engine().Events().SetSelected(&row->Object());
        Engine().Events().RestMouse();
    }
}

void GamePadScroll::UpdateCursor(int32_t addIndex) {
    const auto count = int32_t(_listView->ItemsSource().size());
    if (count == 0) return;
    if (auto* area = _listView->ScrollView(); area && !HasButtons())
        return area->SetVerticalNormalizedPosition(
            std::clamp(area->VerticalNormalizedPosition() - float(addIndex) * 0.1f, 0.f, 1.f));
    // After a touch, the first press only shows the cursor; a lit row that is half out of sight only comes in.
    const auto lit = FindLitRow();
    if (!lit) return MoveCursorIntoView();
    if (!_listView->IsInView(*lit)) return SetCursor(*lit);
    const int32_t target = int32_t(*lit) + addIndex, lineLength = _listView->ConstraintCount();
    const bool hasLine = target >= 0 && target / lineLength <= (count - 1) / lineLength;
    // A step down into a shorter last line ends on its last cell.
    SetCursor(hasLine ? size_t(std::min(target, count - 1)) : *lit);
}

}  // namespace pelmora

#include "ui/game_pad_scroll.h"

#include <algorithm>
#include <cmath>

#include "engine/events.h"
#include "ui/game_pad_controller.h"

namespace pelmora {

void GamePadScroll::Start() {
    _listView = GetComponent<ListView>();
    _pad = GetDataBagValue<GamePadController>(*this);
    if (!_listView || !_pad) return;
    using enum GamePad::DPadButtonType;
    Disposables() += _pad->ButtonDown(Up, *this, [this] { UpdateCursor(-_listView->ConstraintCount()); });
    Disposables() += _pad->ButtonDown(Down, *this, [this] { UpdateCursor(_listView->ConstraintCount()); });
    if (_listView->ConstraintCount() > 1) {
        Disposables() += _pad->ButtonDown(Left, *this, [this] { UpdateCursor(-1); });
        Disposables() += _pad->ButtonDown(Right, *this, [this] { UpdateCursor(1); });
    }
    Disposables() += _pad->ButtonDown(GamePad::ButtonType::A, *this, [this] {
        if (auto* button = dynamic_cast<engine::Button*>(Row())) button->Press();
    });
    const auto begin = [this] {
        _cursorIndex = FirstIndex;
        if (_pad->IsInUse()) UpdateCursor(0);
    };
    Disposables() += _listView->ItemsSourceChanged().Subscribe(begin);
    begin();
}

void GamePadScroll::MoveCursorIntoView() {
    const auto* area = _pad && _listView ? _listView->ScrollView() : nullptr;
    if (!area || _listView->ItemsSource().empty()) return;
    const float height = area->Content->Size().y, hidden = std::max(0.f, height - area->ViewRect()->Size().y);
    const float above = hidden * std::clamp(1 - area->VerticalNormalizedPosition(), 0.f, 1.f);
    const auto count = int32_t(_listView->ItemsSource().size());
    _cursorIndex = above < 1 ? 0 : std::min(count - 1, int32_t(std::ceil(above / height * float(count))));
    if (_pad->IsInUse()) UpdateCursor(0);
}

engine::Selectable* GamePadScroll::Row() const {
    const auto* view = _listView->GetCellView(size_t(_cursorIndex));
    return view ? view->GetComponentInChildren<engine::Selectable>() : nullptr;
}

void GamePadScroll::UpdateCursor(int32_t addIndex) {
    const auto count = int32_t(_listView->ItemsSource().size());
    if (count == 0) return;
    if (auto* area = _listView->ScrollView();
        area && !_listView->ItemsContainer().GetComponentInChildren<engine::Selectable>())
        return area->SetVerticalNormalizedPosition(
            std::clamp(area->VerticalNormalizedPosition() - float(addIndex) * 0.1f, 0.f, 1.f));
    auto& events = Engine().Events();
    const int32_t target = _cursorIndex + addIndex, lineLength = _listView->ConstraintCount();
    const bool hasLine = target >= 0 && target / lineLength <= (count - 1) / lineLength;
    // After a touch, the first press only shows the cursor. A step down into a shorter last line ends on its last cell.
    if (const auto* row = Row(); row && events.Selected() == &row->Object() && hasLine)
        _cursorIndex = std::min(target, count - 1);
    _listView->BringIntoView(size_t(_cursorIndex));
    if (auto* row = Row()) events.SetSelected(&row->Object());
    events.RestMouse();
}

}  // namespace pelmora

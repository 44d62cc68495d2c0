#include "debug/debug_list_view.h"

#include "navigation/text_row.h"

namespace pelmora {

struct DebugListView::Entry final : TextRowModel {
    Entry(std::string title, std::function<bool()> action)
        : TextRowModel(std::move(title)), Action(std::move(action)) {}
    std::function<bool()> Action;
};

void DebugListView::AwakeInternal() {
    ListView::AwakeInternal();
    Disposables() += ItemClicked().Subscribe([this](CommonView&, const AnyModel& row) {
        const auto entry = std::dynamic_pointer_cast<Entry>(row);  // its action may empty the list
        _itemClick.OnNext(entry->Action());
    });
}
void DebugListView::Clear(bool resetScrollPosition) {
    _entries.clear();
    _isChanged = true;
    if (resetScrollPosition && ScrollView()) ScrollView()->SetVerticalNormalizedPosition(1);
}
void DebugListView::AddContent(std::string title, std::function<bool()> action) {
    _entries.push_back(std::make_shared<Entry>(std::move(title), std::move(action)));
    _isChanged = true;
}
// All changes of a tick at once: a list that is empty for a moment would lose its scroll position.
void DebugListView::Step() {
    if (std::exchange(_isChanged, false)) Put(*this, _entries);
}

}  // namespace pelmora

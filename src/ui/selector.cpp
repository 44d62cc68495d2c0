#include "ui/selector.h"

#include <algorithm>

namespace pelmora {

namespace {
bool Contains(const std::vector<AnyModel>& items, const AnyModel& item) {
    return std::find(items.begin(), items.end(), item) != items.end();
}
}  // namespace

void Selector::OnViewCreated(engine::SceneObject& object) {
    _viewCreated.OnNext(object);
    for (auto* view : object.GetComponents<CommonView>()) {  // the subscriptions live as long as the view
        auto& scope = view->Disposables();
        scope +=
            (IsHoldEnabled ? view->ShortClick() : view->Click()).Subscribe([this](CommonView& v) { OnItemClicked(v); });
        if (IsHoldEnabled)
            scope += view->Hold().Subscribe([this](CommonView& v) {
                if (const AnyModel item = v.DataContext()) _itemHeld.OnNext(v, item);
            });
        if (auto* toggle = dynamic_cast<IToggleContent*>(view); toggle && SelectionMode == ItemsSelectionMode::Single)
            scope += view->Click().Subscribe([this, toggle](CommonView&) {
                for (auto* other : Items())
                    if (auto* t = other->GetComponent<IToggleContent>(); t && t != toggle) t->SetIsOn(false);
            });
    }
}

void Selector::OnItemClicked(CommonView& view) {
    const AnyModel item = view.DataContext();
    if (!item) return;
    const DateTime now = Engine().Now();
    if (IsDoubleClickEnabled && _lastClickedTarget.Get() == &view && now - _lastClickedTime < DoubleClickThreshold) {
        _lastClickedTarget = nullptr;
        return _itemDoubleClicked.OnNext(view, item);
    }
    _itemClicked.OnNext(view, item);
    _lastClickedTime = now;
    _lastClickedTarget = view;
    if (!Contains(ItemsSource(), item)) return;  // the click has changed the list
    if (SelectionMode == ItemsSelectionMode::Single) {
        SetSelectedItem(item);
    } else if (SelectionMode == ItemsSelectionMode::Multiple) {
        const bool wasSelected = std::erase(_selectedItems, item) > 0;
        if (!wasSelected) _selectedItems.push_back(item);
        wasSelected ? _selectionChanged.OnNext({}, {item}) : _selectionChanged.OnNext({item}, {});
    }
    if (auto* list = dynamic_cast<ISelectableCollection*>(DataContext().get())) list->SetSelectedItem(item);
}

void Selector::SetSelectedItem(const AnyModel& item) {
    if (!_selectedItems.empty() && _selectedItems.front() == item) return;
    if (!item) return RemoveAllSelected();
    if (!Contains(ItemsSource(), item)) throw std::invalid_argument("Selected value does not contain ItemsSource.");
    std::vector<AnyModel> removed;
    if (_selectedItems.empty())
        _selectedItems.push_back(item);
    else
        removed.push_back(std::exchange(_selectedItems.front(), item));
    _selectionChanged.OnNext({item}, removed);
}

void Selector::RemoveAllSelected() {
    _selectionChanged.OnNext({}, std::exchange(_selectedItems, {}));
}

void Selector::SetData(const AnyModel& data) {
    RemoveAllSelected();
    ItemsControl::SetData(data);
}

void Selector::ClearItemViews() {
    RemoveAllSelected();
    ItemsControl::ClearItemViews();
}

bool Selector::IsItemSelected(const AnyModel& item) const {
    return ItemsControl::IsItemSelected(item) || Contains(_selectedItems, item);
}

// What has left the list is no longer selected.
void Selector::OnItemsUpdated() {
    ItemsControl::OnItemsUpdated();
    std::vector<AnyModel> removed;
    std::erase_if(_selectedItems, [&](const AnyModel& item) {
        const bool isGone = !Contains(ItemsSource(), item);
        if (isGone) removed.push_back(item);
        return isGone;
    });
    if (!removed.empty()) _selectionChanged.OnNext({}, removed);
}

}  // namespace pelmora

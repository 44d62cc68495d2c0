#include "ui/items_control.h"

#include <algorithm>
#include <limits>

#include "engine/scroll.h"

namespace pelmora {

engine::SceneObject& ItemsControl::ItemsContainer() const {
    const auto* scroll = GetComponent<engine::ScrollRect>();
    return scroll && scroll->Content ? scroll->Content->Object() : Object();
}

const std::vector<AnyModel>& ItemsControl::ItemsSource() const {
    static const std::vector<AnyModel> none;
    return _list ? _list->Items() : none;
}

std::vector<engine::SceneObject*> ItemsControl::Items() const {
    std::vector<engine::SceneObject*> views;
    for (const auto& row : _rows)
        if (row.view) views.push_back(row.view.Get());
    return views;
}

engine::SceneObject* ItemsControl::GetCellView(size_t index) const {
    return index >= _first && index - _first < _rows.size() ? _rows[index - _first].view.Get() : nullptr;
}

engine::SceneObject* ItemsControl::GetViewByViewModel(const AnyModel& item) const {
    for (const auto& row : _rows)
        if (row.item == item) return row.view.Get();
    return nullptr;
}

void ItemsControl::Reset() {
    const auto reset = [](const auto& view) {
        if (auto* reusable = view ? view->template GetComponent<IReusableView>() : nullptr) reusable->Reset();
    };
    for (const auto& row : _rows) reset(row.view);
    for (const auto& view : _pool) reset(view);  // they will be shown again
}

void ItemsControl::SetDataContext(AnyModel list) {
    if (list && list == DataContext()) return SetData(list);
    CommonPanel::SetDataContext(std::move(list));
}

void ItemsControl::SetData(const AnyModel& data) {
    auto list = std::dynamic_pointer_cast<BindableList>(data);
    if (data && !list) throw std::invalid_argument(Object().Name() + " shows nothing but lists");
    _listEvents.Clear();
    _list = std::move(list);
    _selectable = std::dynamic_pointer_cast<ISelectableCollection>(_list);
    ClearItemViews();
    OnItemsUpdated();
    _itemsSourceChanged.OnNext();
    if (_list)
        _listEvents += _list->CollectionChanged().Subscribe([this](bool isReset) {
            if (isReset && ResetMode == CollectionResetMode::ResetAll) ClearItemViews();
            OnItemsUpdated();
            TrimExcess();
        });
    if (_selectable)
        _listEvents += _selectable->SelectionChanged().Subscribe(
            [this](auto) { OnSelectionChanged(_selectable->AnySelectedItem()); });
    TrimExcess();
}

void ItemsControl::PoolViews() {
    for (const auto& row : std::exchange(_rows, {}))
        if (row.view) {
            DisableView(*row.view);
            _pool.push_back(row.view);
        }
}

void ItemsControl::ShowItems(size_t first, size_t last) {
    const auto& items = ItemsSource();
    if (first == _first && last - first == _rows.size() &&
        std::equal(_rows.begin(), _rows.end(), items.begin() + ptrdiff_t(first),
                   [](const Row& row, const AnyModel& item) { return row.item == item; }))
        return;
    auto before = std::exchange(_rows, {});
    std::vector<Row> rows, added;
    auto next = before.begin();  // rows mostly stay in their order
    for (size_t i = first; i < last; i++) {
        auto& row = rows.emplace_back(Row{items[i], {}});
        const auto isSame = [&](const Row& old) { return old.view && old.item == row.item; };
        auto old = std::find_if(next, before.end(), isSame);
        if (old == before.end()) old = std::find_if(before.begin(), next, isSame);
        if (old == before.end() || !isSame(*old)) continue;
        row.view = std::exchange(old->view, {});
        next = old + 1;
    }
    _first = first;
    _rows = std::move(before);
    PoolViews();
    for (auto& row : rows)
        if (!row.view && (row.view = TakeView(row.item))) added.push_back(row);
    int bound = std::numeric_limits<int>::max();
    for (auto row = rows.rbegin(); row != rows.rend(); ++row) {
        if (!row->view) continue;
        if (row->view->SiblingIndex() > bound || bound == std::numeric_limits<int>::max())
            row->view->SetSiblingIndex(bound);
        bound = row->view->SiblingIndex();
    }
    _rows = std::move(rows);
    for (const auto& row : added) Invoke([&] { EnableView(*row.view, row.item); });
}

engine::Handle<engine::SceneObject> ItemsControl::TakeView(const AnyModel& item) {
    if (!item) return {};
    std::erase_if(_pool, [](const auto& view) { return !view; });
    const BindableBase& shown = *item;
    const auto takes = [&](const auto& view, bool exactly) {
        const auto* element = view->template GetComponent<AsyncFrameworkElement>();
        const auto* made = element ? element->DataContextType() : nullptr;
        const std::type_info* type = &typeid(shown);
        while (made && type && *type != *made) type = exactly ? nullptr : BaseOf(*type);
        return type != nullptr;
    };
    engine::Handle<engine::SceneObject> view;
    for (const bool exactly : {true, false}) {
        const auto found = std::find_if(_pool.begin(), _pool.end(), [&](const auto& v) { return takes(v, exactly); });
        if (found == _pool.end()) continue;
        view = *found;
        _pool.erase(found);
        break;
    }
    if (!view) {
        const std::string prefab = GetPrefab(item);
        if (prefab.empty()) return {};
        view = CreateView(prefab, ItemsContainer());
        OnViewCreated(*view);
        Engine().StartNow(*view);
    }
    if (auto* toggle = view->GetComponent<IToggleContent>()) toggle->SetIsOn(IsItemSelected(item));
    return view;
}

bool ItemsControl::IsItemSelected(const AnyModel& item) const {
    return _selectable && item == _selectable->AnySelectedItem();
}

// What becomes selected is on before what was selected goes off.
void ItemsControl::OnSelectionChanged(const AnyModel& selected) {
    IToggleContent* off = nullptr;
    for (const auto& row : _rows) {
        auto* toggle = row.view ? row.view->GetComponent<IToggleContent>() : nullptr;
        if (!toggle || toggle->IsOn() == (row.item == selected)) continue;
        if (row.item == selected)
            toggle->SetIsOn(true);
        else
            off = toggle;
    }
    if (off && off->IsOn()) off->SetIsOn(false);
}

void ItemsControl::TrimExcess() {
    if (RecyclingMode == ItemRecyclingMode::Recycling ||
        (RecyclingMode == ItemRecyclingMode::ClearWhenEmpty && !ItemsSource().empty()))
        return;
    for (auto& view : std::exchange(_pool, {}))
        if (view) view->Destroy();
}

}  // namespace pelmora

// Lists as data contexts of items controls.
#pragma once
#include <optional>

#include "ui/element.h"

namespace pelmora {

// Follows the collection that it is made from, if that tells its changes.
class BindableList : public BindableBase {
public:
    template <class T>
    explicit BindableList(const std::vector<std::shared_ptr<T>>& items) : _items(items.begin(), items.end()) {}
    template <class T>
    explicit BindableList(const RangeObservableCollection<std::shared_ptr<T>>& items)
        : _items(items.begin(), items.end()) {
        _source = items.CollectionChanged().Subscribe([this, &items](const auto& change) {
            _items.assign(items.begin(), items.end());
            _collectionChanged.OnNext(change.What == std::decay_t<decltype(change)>::Action::Reset);
        });
    }
    const std::vector<AnyModel>& Items() const { return _items; }
    const Subject<bool>& CollectionChanged() const { return _collectionChanged; }  // true: all of it may be new

protected:
    std::vector<AnyModel> _items;

private:
    Subscription _source;
    Subject<bool> _collectionChanged;
};

// A row that is made anew whenever its list changes tells what it stands for, so that the list knows it again.
struct ILastingRow {
    virtual int32_t RowId() const = 0;

protected:
    ~ILastingRow() = default;
};
inline bool IsSameRow(const AnyModel& a, const AnyModel& b) {
    if (a == b) return true;
    const auto *one = dynamic_cast<const ILastingRow*>(a.get()), *other = dynamic_cast<const ILastingRow*>(b.get());
    return one && other && one->RowId() == other->RowId();
}

// With at most one selected item. An items control shows which, and a selector changes it with every click.
class ISelectableCollection : public BindableList {
public:
    using BindableList::BindableList;
    std::optional<int32_t> SelectedIndex() const { return _selectedIndex; }
    void SetSelectedIndex(std::optional<int32_t> index) {
        if (std::exchange(_selectedIndex, index) != index) _selectionChanged.OnNext(index);
    }
    AnyModel AnySelectedItem() const { return _selectedIndex ? Items().at(size_t(*_selectedIndex)) : nullptr; }
    void SetSelectedItem(const AnyModel& item) { SetSelectedIndex(IndexOf(item)); }
    int32_t IndexOf(const AnyModel& item) const {  // their count when it is none of them
        return int32_t(std::find(_items.begin(), _items.end(), item) - _items.begin());
    }
    bool Contains(const AnyModel& item) const { return IndexOf(item) < int32_t(_items.size()); }
    const Subject<std::optional<int32_t>>& SelectionChanged() const { return _selectionChanged; }

private:
    std::optional<int32_t> _selectedIndex;
    Subject<std::optional<int32_t>> _selectionChanged;
};

template <class T>
class SelectableCollection final : public ISelectableCollection {
public:
    explicit SelectableCollection(const std::vector<std::shared_ptr<T>>& items, bool selectsFirst = false)
        : ISelectableCollection(items) {
        if (selectsFirst && !items.empty()) SetSelectedIndex(0);
    }
    std::shared_ptr<T> SelectedItem() const { return std::static_pointer_cast<T>(AnySelectedItem()); }
    std::shared_ptr<T> operator[](size_t index) const { return std::static_pointer_cast<T>(Items().at(index)); }
    void Replace(size_t index, std::shared_ptr<T> item) { _items.at(index) = std::move(item); }
    using ISelectableCollection::IndexOf;
    template <std::predicate<const T&> Test>
    int32_t IndexOf(Test test) const {  // -1: none
        for (size_t i = 0; i < Items().size(); i++)
            if (test(*(*this)[i])) return int32_t(i);
        return -1;
    }
};

}  // namespace pelmora

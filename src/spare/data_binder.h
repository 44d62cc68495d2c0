#pragma once
#include <algorithm>
#include <functional>
#include <map>
#include <vector>

#include "ui/element.h"

namespace pelmora {

// Where a DataBinder keeps its containers unless it is given another holder.
template <class Container>
class ContainerHolder {
public:
    void Insert(Container container, size_t index) {
        _list.insert(_list.begin() + ptrdiff_t(index), std::move(container));
    }
    void RemoveAt(size_t index) { _list.erase(_list.begin() + ptrdiff_t(index)); }
    Container& operator[](size_t index) { return _list.at(index); }
    size_t Count() const { return _list.size(); }
    auto begin() const { return _list.begin(); }
    auto end() const { return _list.end(); }

private:
    std::vector<Container> _list;
};

// Holds views, and destroys a view's object when the view is removed or the holder goes.
template <class TItemView>
class ItemsHolder final : public ContainerHolder<engine::Handle<TItemView>> {
public:
    ItemsHolder() = default;
    ItemsHolder(const ItemsHolder&) = delete;
    ~ItemsHolder() {
        while (this->Count() > 0) RemoveAt(0);
    }
    void RemoveAt(size_t index) {
        const auto view = (*this)[index];
        ContainerHolder<engine::Handle<TItemView>>::RemoveAt(index);
        if (view) view->Object().Destroy();
    }
};

// Views by the ids of their items. It destroys none of them.
class InventoryViewHolder {
public:
    void Add(int32_t id, AsyncFrameworkElement& target) {
        if (!_items.emplace(id, target).second) throw std::invalid_argument("two views for " + std::to_string(id));
    }
    void Remove(int32_t id) { _items.erase(id); }
    AsyncFrameworkElement* operator[](int32_t id) const { return _items.at(id).Get(); }  // null once it is destroyed
    size_t Count() const { return _items.size(); }

private:
    std::map<int32_t, engine::Handle<AsyncFrameworkElement>> _items;
};

// Makes a view for each item. Views that were in the list before are left alone.
template <class TView, class T, class Factory>
void CreateListView(std::vector<TView*>& views, const std::vector<std::shared_ptr<T>>& items, Factory create) {
    views.clear();
    for (const auto& item : items) views.emplace_back(&create(item))->SetDataContext(item);
}

// Keeps a container for every item of a collection, at the item's place, and tells it what changes. For lists without
// an items control; T is a shared_ptr to whatever has a PropertyChanged.
template <class T, class Container, class Holder = ContainerHolder<Container>>
class DataBinder {
public:
    using CreateFunc = std::function<Container(const T& item, size_t index)>;
    // The old item is empty for a new one and the same when one of its properties has changed, which is then named.
    using UpdateAction =
        std::function<void(const T& old, const T& item, std::string_view property, Container& container)>;

    static Container CreateDefault(const T&, size_t) { return Container(); }
    // For containers that show a change themselves.
    static void InvalidateData(const T& old, const T& item, std::string_view property, Container& container) {
        if constexpr (requires { container.InvalidateData(old, item, property); })
            container.InvalidateData(old, item, property);
    }

    explicit DataBinder(const RangeObservableCollection<T>& items, CreateFunc create = CreateDefault,
                        UpdateAction update = InvalidateData, std::function<void()> begin = {},
                        std::function<void()> end = {})
        : _create(std::move(create)), _update(std::move(update)), _begin(std::move(begin)), _end(std::move(end)) {
        Insert(0, {items.begin(), items.end()});
        _source = items.CollectionChanged().Subscribe([this](const auto& change) {
            using Action = typename CollectionChange<T>::Action;
            if (change.What == Action::Add) Insert(change.Index, change.Items);
            if (change.What == Action::Remove) RemoveRange(change.Index, change.Items.size());
            if (change.What == Action::Replace) ReplaceRange(change.Index, change.Items);
        });
    }
    size_t Count() const { return _entries.size(); }
    Container& operator[](size_t index) { return _itemsHolder[index]; }
    void Update(size_t index, std::string_view property = {}) {
        const T& item = _entries.at(index)->item;
        _update(item, item, property, _itemsHolder[index]);
    }
    void UpdateAll(std::string_view property = {}) {
        const Batch batch(*this);
        for (size_t i = 0; i < Count(); i++) Update(i, property);
    }

private:
    struct Entry {
        T item;
        Subscription changes;
    };
    struct Batch {  // an error cuts it short, and then it has no end
        explicit Batch(DataBinder& binder) : binder(binder) {
            if (binder._begin) binder._begin();
        }
        ~Batch() {
            if (binder._end && std::uncaught_exceptions() == errors) binder._end();
        }
        DataBinder& binder;
        int errors = std::uncaught_exceptions();
    };
    void Follow(Entry& entry) {
        entry.changes = entry.item->PropertyChanged().Subscribe([this, &entry](std::string_view property) {
            const auto found =
                std::find_if(_entries.begin(), _entries.end(), [&](const auto& e) { return e.get() == &entry; });
            Update(size_t(found - _entries.begin()), property);
        });
    }
    void Insert(size_t index, const std::vector<T>& items) {
        if (items.empty()) return;
        const Batch batch(*this);
        for (const T& item : items) {
            Container container = _create(item, index);
            _update({}, item, {}, container);
            _itemsHolder.Insert(std::move(container), index);
            auto entry = std::make_unique<Entry>(Entry{item, {}});
            Follow(*entry);
            _entries.insert(_entries.begin() + ptrdiff_t(index++), std::move(entry));
        }
    }
    void RemoveRange(size_t index, size_t count) {
        const Batch batch(*this);
        for (size_t i = 0; i < count; i++) _itemsHolder.RemoveAt(index);
        _entries.erase(_entries.begin() + ptrdiff_t(index), _entries.begin() + ptrdiff_t(index + count));
    }
    void ReplaceRange(size_t index, const std::vector<T>& items) {
        const Batch batch(*this);
        for (const T& item : items) {
            auto& entry = *_entries.at(index);
            const T old = std::exchange(entry.item, item);
            _update(old, item, {}, _itemsHolder[index++]);
            if (old != item) Follow(entry);
        }
    }

    CreateFunc _create;
    UpdateAction _update;
    std::function<void()> _begin, _end;
    Holder _itemsHolder;
    std::vector<std::unique_ptr<Entry>> _entries;
    Subscription _source;
};

}  // namespace pelmora

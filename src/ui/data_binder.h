#pragma once
#include <functional>
#include <vector>

#include "tasks/bindable.h"

namespace pelmora {

// Keeps a container for every item of a collection, at the item's place, and tells it what changes. For lists without
// an items control; T is a shared_ptr to whatever has a PropertyChanged.
template <class T, class Container>
class DataBinder {
public:
    using CreateFunc = std::function<Container(const T& item, size_t index)>;
    // The old item is empty for a new one and the same when one of its properties has changed, which is then named.
    using UpdateAction =
        std::function<void(const T& old, const T& item, std::string_view property, Container& container)>;

    DataBinder(const RangeObservableCollection<T>& items, CreateFunc create, UpdateAction update,
               std::function<void()> begin = {}, std::function<void()> end = {})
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
    Container& operator[](size_t index) { return _entries.at(index)->container; }
    void UpdateAll(std::string_view property = {}) {
        const Batch batch(*this);
        for (auto& entry : _entries) _update(entry->item, entry->item, property, entry->container);
    }

private:
    struct Entry {
        T item;
        Container container;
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
        entry.changes = entry.item->PropertyChanged().Subscribe(
            [this, &entry](std::string_view property) { _update(entry.item, entry.item, property, entry.container); });
    }
    void Insert(size_t index, const std::vector<T>& items) {
        if (items.empty()) return;
        const Batch batch(*this);
        for (const T& item : items) {
            auto entry = std::make_unique<Entry>(Entry{item, _create(item, index), {}});
            _update({}, item, {}, entry->container);
            Follow(*entry);
            _entries.insert(_entries.begin() + ptrdiff_t(index++), std::move(entry));
        }
    }
    void RemoveRange(size_t index, size_t count) {
        const Batch batch(*this);
        _entries.erase(_entries.begin() + ptrdiff_t(index), _entries.begin() + ptrdiff_t(index + count));
    }
    void ReplaceRange(size_t index, const std::vector<T>& items) {
        const Batch batch(*this);
        for (const T& item : items) {
            auto& entry = *_entries.at(index++);
            const T old = std::exchange(entry.item, item);
            _update(old, item, {}, entry.container);
            if (old != item) Follow(entry);
        }
    }

    CreateFunc _create;
    UpdateAction _update;
    std::function<void()> _begin, _end;
    std::vector<std::unique_ptr<Entry>> _entries;
    Subscription _source;
};

}  // namespace pelmora

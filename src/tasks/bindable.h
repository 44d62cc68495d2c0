// The bases of view models. Values that change while they are shown are Property members (events.h); BindableBase
// notifies of any change by its name.
#pragma once
#include <stdexcept>
#include <string_view>
#include <vector>

#include "base/type_name.h"
#include "tasks/cancellation.h"
#include "tasks/interval_updater.h"

namespace pelmora {

class BindableBase {
public:
    BindableBase() = default;
    BindableBase(const BindableBase&) = delete;
    virtual ~BindableBase() = default;
    const Subject<std::string_view>& PropertyChanged() const { return _propertyChanged; }

protected:
    // Silent, and false, when the value is equal; handlers find the new value in place.
    template <class T>
    bool SetProperty(T& storage, T value, std::string_view name) {
        if (storage == value) return false;
        storage = std::move(value);
        _propertyChanged.OnNext(name);
        return true;
    }
    void OnPropertyChanged(std::string_view name) { _propertyChanged.OnNext(name); }

private:
    Subject<std::string_view> _propertyChanged;
};

// Knows whether any view shows it. Several may, and only the first and the last one count.
class AttachableBase : public BindableBase {
public:
    void OnAttaching() {
        if (_attachedCount == 0) OnFirstAttaching();
        ++_attachedCount;
    }
    void OnDetaching() {
        if (_attachedCount == 0) throw std::logic_error("too many OnDetaching call " + ShortName(typeid(*this)));
        if (--_attachedCount == 0) OnLastDetaching();
    }

protected:
    virtual void OnFirstAttaching() {}
    virtual void OnLastDetaching() {}

private:
    int _attachedCount = 0;
};

// Owns subscriptions and timers that live only while it is shown.
class DisposeOnDetachingBindableBase : public AttachableBase {
public:
    Scope& Disposables() { return _disposables; }
    const CancellationToken& CancelOnLastDetaching() const { return _cancelOnLastDetaching.Token(); }
    void AddIntervalUpdate(std::function<void()> update, TimeSpan interval) {
        _disposables += IntervalUpdater::Start(std::move(update), interval);
    }

protected:
    void OnFirstAttaching() override { _cancelOnLastDetaching = {}; }
    void OnLastDetaching() override {
        _cancelOnLastDetaching.Cancel();
        _disposables.Clear();
    }

private:
    Scope _disposables;
    CancellationTokenSource _cancelOnLastDetaching;
};

template <class T>
struct CollectionChange {
    enum class Action { Add, Remove, Replace, Reset } What = Action::Reset;
    size_t Index = 0;      // of the first item concerned
    std::vector<T> Items;  // that came in or, of a Remove, went out
};

// A list that tells its changes, one event a batch.
template <class T>
class RangeObservableCollection {
public:
    using Change = CollectionChange<T>;
    const Subject<const Change&>& CollectionChanged() const { return _changed; }

    size_t Count() const { return _items.size(); }
    const T& operator[](size_t index) const { return _items[index]; }
    auto begin() const { return _items.begin(); }
    auto end() const { return _items.end(); }

    void Add(T item) { AddRange({std::move(item)}); }
    void AddRange(std::vector<T> items) { InsertRange(_items.size(), std::move(items)); }
    void Insert(size_t index, T item) { InsertRange(index, {std::move(item)}); }
    bool Remove(const T& item) {
        const auto found = std::find(_items.begin(), _items.end(), item);
        if (found == _items.end()) return false;
        RemoveAt(size_t(found - _items.begin()));
        return true;
    }
    void RemoveAt(size_t index) {
        Change change{Change::Action::Remove, index, {std::move(_items.at(index))}};
        _items.erase(_items.begin() + ptrdiff_t(index));
        _changed.OnNext(change);
    }
    void Replace(size_t index, T item) {
        _items.at(index) = item;
        _changed.OnNext({Change::Action::Replace, index, {std::move(item)}});
    }
    void RemoveAll() { _changed.OnNext({Change::Action::Remove, 0, std::exchange(_items, {})}); }
    void Reset(std::vector<T> items) {
        _items = std::move(items);
        _changed.OnNext({Change::Action::Reset, 0, _items});
    }

private:
    void InsertRange(size_t index, std::vector<T> items) {
        _items.insert(_items.begin() + ptrdiff_t(index), items.begin(), items.end());
        _changed.OnNext({Change::Action::Add, index, std::move(items)});
    }
    std::vector<T> _items;
    Subject<const Change&> _changed;
};

}  // namespace pelmora

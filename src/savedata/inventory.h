// Observable containers: one value (ItemHolder) or many by id (DictionaryInventory). Both change at once and notify
// with a change record; a deferred change notifies when its ActionDisposable is called, so that a whole batch can be in
// place before any subscriber sees it.
#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/identity.h"
#include "tasks/events.h"

namespace pelmora {

// Notifies of a deferred change, each time it is called. Null when nothing has changed or nothing was deferred.
using ActionDisposable = std::function<void()>;

enum class InventoryItemChangedAction : uint8_t { Add, Remove, Update, Reset };

template <class T>
struct InventoryItemChangedArg {
    InventoryItemChangedAction Action = InventoryItemChangedAction::Reset;
    T Item{};                 // of everything but a Reset
    std::vector<T> AllItems;  // of a Reset: the new content
    std::vector<T> NewItems;  // of a Reset: what wasn't there before
    std::vector<T> OldItems;  // of a Reset: what is gone; of an Update: what it replaced

    static InventoryItemChangedArg Add(T item) { return {InventoryItemChangedAction::Add, std::move(item)}; }
    static InventoryItemChangedArg Remove(T item) { return {InventoryItemChangedAction::Remove, std::move(item)}; }
    static InventoryItemChangedArg Update(T item) { return {InventoryItemChangedAction::Update, std::move(item)}; }
    static InventoryItemChangedArg Update(T item, T old) {
        return {InventoryItemChangedAction::Update, std::move(item), {}, {}, {std::move(old)}};
    }
    static InventoryItemChangedArg Reset(std::vector<T> all) {
        return {InventoryItemChangedAction::Reset, T{}, std::move(all)};
    }
};

namespace detail {
// A record without a text form of its own is written as its id.
template <class T>
std::string ItemText(const T& item) {
    if constexpr (requires { *item; })
        return item ? ItemText(*item) : "";
    else if constexpr (requires { item.ToString(); })
        return item.ToString();
    else if constexpr (std::is_same_v<T, std::string>)
        return item;
    else if constexpr (std::is_same_v<T, bool>)
        return item ? "True" : "False";
    else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
        return std::to_string(int64_t(item));
    else if constexpr (requires { item.Ticks; })
        return std::to_string(item.Ticks);
    else
        return ItemText(IdentityOf(item));
}
}  // namespace detail

// For logs: "Add item:5", "Reset oldItems:1,2,newItems:3,".
template <class T>
std::string ToString(const InventoryItemChangedArg<T>& change) {
    constexpr const char* names[] = {"Add ", "Remove ", "Update ", "Reset "};
    std::string text = names[size_t(change.Action)];
    if constexpr (requires { *change.Item; })
        if (change.Action == InventoryItemChangedAction::Remove && !change.Item) return text + "id:";
    if (change.Action != InventoryItemChangedAction::Reset) return text + "item:" + detail::ItemText(change.Item);
    const auto list = [&](const char* label, const std::vector<T>& items) {
        if (!items.empty()) text += label;
        for (const T& item : items) text += detail::ItemText(item) + ",";
    };
    list("oldItems:", change.OldItems);
    list("newItems:", change.NewItems);
    return text;
}

template <class T>
class IChangeable {
public:
    using Arg = InventoryItemChangedArg<T>;
    virtual ~IChangeable() = default;
    virtual ActionDisposable Change(Arg change, bool deferred = false) = 0;
    const Subject<const Arg&>& Changed() const { return _changed; }

    ActionDisposable Add(T item, bool deferred = false) { return Change(Arg::Add(std::move(item)), deferred); }
    ActionDisposable Remove(T item, bool deferred = false) { return Change(Arg::Remove(std::move(item)), deferred); }
    ActionDisposable Update(T item, bool deferred = false) { return Change(Arg::Update(std::move(item)), deferred); }
    ActionDisposable Reset(std::vector<T> all, bool deferred = false) {
        return Change(Arg::Reset(std::move(all)), deferred);
    }

protected:
    ActionDisposable Publish(Arg change, bool deferred) {
        if (deferred) return [changed = _changed, change = std::move(change)] { changed.OnNext(change); };
        _changed.OnNext(change);
        return nullptr;
    }

private:
    Subject<const Arg&> _changed;
};

// Holds one value. std::optional is what makes a value that can be absent.
template <class T>
class ItemHolder final : public IChangeable<T> {
public:
    using typename IChangeable<T>::Arg;
    explicit ItemHolder(T item = {}) : _item(std::move(item)) {}
    const T& Item() const { return _item; }

    // Add counts only while the value is empty, Remove only while it isn't; Reset takes the first item.
    ActionDisposable Change(Arg change, bool deferred = false) override {
        T next{};
        switch (change.Action) {
            case InventoryItemChangedAction::Add:
                if (!IsEmpty()) return nullptr;
                next = change.Item;
                break;
            case InventoryItemChangedAction::Remove:
                if (IsEmpty()) return nullptr;
                change.Item = _item;
                break;
            case InventoryItemChangedAction::Update:
                next = change.Item;
                change = Arg::Update(next, _item);
                break;
            case InventoryItemChangedAction::Reset: {
                if (!change.AllItems.empty()) next = change.AllItems.front();
                if (IsAbsent(next) && IsAbsent(_item)) return nullptr;
                change = IsAbsent(next) ? Arg::Remove(_item) : IsAbsent(_item) ? Arg::Add(next) : Arg::Update(next);
                break;
            }
        }
        _item = std::move(next);
        return this->Publish(std::move(change), deferred);
    }

private:
    bool IsEmpty() const {
        if constexpr (requires { _item.IsNever(); }) return _item.IsNever();
        return _item == T{};
    }
    static bool IsAbsent(const T& item) {
        if constexpr (requires { item.has_value(); }) return !item.has_value();
        return false;
    }
    T _item;
};

// At most one item of each identity. Items stand in slots, and a new one takes the slot that was freed last: saves are
// written in this order.
template <class T>
class DictionaryInventory final : public IChangeable<T> {
public:
    using typename IChangeable<T>::Arg;
    using Key = std::remove_cvref_t<decltype(IdentityOf(std::declval<const T&>()))>;

    std::vector<T> Items() const {
        std::vector<T> all;
        for (const auto& slot : _slots)
            if (slot) all.push_back(*slot);
        return all;
    }
    size_t Count() const { return _index.size(); }
    const T* TryGetItem(const Key& id) const {
        const auto found = _index.find(id);
        return found == _index.end() ? nullptr : &*_slots[found->second];
    }
    T GetItem(const Key& id) const {  // an empty one when there is none
        const T* item = TryGetItem(id);
        return item ? *item : T{};
    }

    // Add counts only for a new identity, Remove only for a known one; Update does whatever it takes.
    ActionDisposable Change(Arg change, bool deferred = false) override {
        const T* stored =
            change.Action == InventoryItemChangedAction::Reset ? nullptr : TryGetItem(IdentityOf(change.Item));
        switch (change.Action) {
            case InventoryItemChangedAction::Add:
                if (stored) return nullptr;
                Store(change.Item);
                break;
            case InventoryItemChangedAction::Remove:
                if (!stored) return nullptr;
                Erase(IdentityOf(change.Item));
                break;
            case InventoryItemChangedAction::Update:
                change = stored ? Arg::Update(change.Item, *stored) : Arg::Add(change.Item);
                Store(change.Item);
                break;
            case InventoryItemChangedAction::Reset: {
                DictionaryInventory old;
                std::swap(_slots, old._slots);
                std::swap(_index, old._index);
                _free.clear();
                change.NewItems.clear();
                for (const T& item : change.AllItems) {
                    Store(item);
                    if (!old.Erase(IdentityOf(item))) change.NewItems.push_back(item);
                }
                change.OldItems = old.Items();
                break;
            }
        }
        return this->Publish(std::move(change), deferred);
    }

private:
    void Store(const T& item) {
        const auto [entry, isNew] = _index.try_emplace(IdentityOf(item), _slots.size());
        if (isNew && !_free.empty()) {
            entry->second = _free.back();
            _free.pop_back();
        } else if (isNew) {
            _slots.emplace_back();
        }
        _slots[entry->second] = item;
    }
    bool Erase(const Key& id) {
        const auto found = _index.find(id);
        if (found == _index.end()) return false;
        _slots[found->second].reset();
        _free.push_back(found->second);
        _index.erase(found);
        return true;
    }
    std::vector<std::optional<T>> _slots;
    std::vector<size_t> _free;
    std::unordered_map<Key, size_t> _index;
};

// Calls back with every item that is added or updated, by any kind of change.
template <class T>
Subscription ItemUpdated(const IChangeable<T>& source, std::function<void(const T&)> handler) {
    return source.Changed().Subscribe([handler = std::move(handler)](const InventoryItemChangedArg<T>& change) {
        if (change.Action == InventoryItemChangedAction::Reset)
            for (const T& item : change.AllItems) handler(item);
        else if (change.Action != InventoryItemChangedAction::Remove)
            handler(change.Item);
    });
}

}  // namespace pelmora

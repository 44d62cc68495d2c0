// Synchronous streams. Delivery goes over a snapshot in subscription order and skips what ended meanwhile.
#pragma once
#include <algorithm>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace pelmora {

// Ends something when it goes away: a subscription, a registration, a borrowed state.
class [[nodiscard]] Subscription {
public:
    Subscription() = default;
    explicit Subscription(std::function<void()> end) : _end(std::move(end)) {}
    Subscription(Subscription&& other) noexcept : _end(std::exchange(other._end, nullptr)) {}
    Subscription& operator=(Subscription&& other) noexcept {
        if (this != &other) {
            Dispose();
            _end = std::exchange(other._end, nullptr);
        }
        return *this;
    }
    ~Subscription() { Dispose(); }
    void Dispose() {
        if (auto end = std::exchange(_end, nullptr)) end();
    }
    explicit operator bool() const { return _end != nullptr; }

private:
    std::function<void()> _end;
};

// What belongs to one view, data context, floor or run and ends with it. Clear makes it reusable.
class Scope {
public:
    Scope() = default;
    Scope(Scope&&) = default;
    Scope& operator=(Scope&&) = default;
    ~Scope() { Clear(); }
    void Add(Subscription s) { _all.push_back(std::move(s)); }
    Scope& operator+=(Subscription s) {
        Add(std::move(s));
        return *this;
    }
    void Clear() {
        for (auto all = std::exchange(_all, {}); auto& s : all) s.Dispose();
    }

private:
    std::vector<Subscription> _all;
};

template <class... Args>
class Subject {
public:
    using Handler = std::function<void(Args...)>;

    Subscription Subscribe(Handler handler) const {
        const auto added = std::make_shared<Entry>(Entry{std::move(handler)});
        _list->push_back(added);
        // The subject alone owns its handlers: when it goes, whoever waits inside one of them is let go.
        return Subscription([list = std::weak_ptr(_list), weak = std::weak_ptr(added)] {
            const auto entry = weak.lock();
            if (!entry) return;
            entry->alive = false;
            if (const auto all = list.lock()) std::erase(*all, entry);
        });
    }
    void OnNext(Args... args) const {
        if (_list->empty()) return;
        for (const auto snapshot = *_list; const auto& entry : snapshot)
            if (entry->alive) entry->handler(args...);
    }
    bool HasObservers() const { return !_list->empty(); }

private:
    struct Entry {
        Handler handler;
        bool alive = true;
    };
    std::shared_ptr<std::vector<std::shared_ptr<Entry>>> _list =
        std::make_shared<std::vector<std::shared_ptr<Entry>>>();
};

// An observable value: a new subscriber gets it at once, and setting an equal one notifies nobody.
template <class T>
class Property {
public:
    Property() = default;
    explicit Property(T value) : _value(std::move(value)) {}
    const T& Value() const { return _value; }
    operator const T&() const { return _value; }
    Property& operator=(T value) {
        Set(std::move(value));
        return *this;
    }
    void Set(T value) {
        if (_value == value) return;
        _value = std::move(value);
        _changed.OnNext(_value);
    }
    Subscription Subscribe(std::function<void(const T&)> handler) const {
        handler(_value);
        return _changed.Subscribe(std::move(handler));
    }
    // Only what comes after now.
    const Subject<const T&>& Changed() const { return _changed; }

private:
    T _value{};
    Subject<const T&> _changed;
};

}  // namespace pelmora

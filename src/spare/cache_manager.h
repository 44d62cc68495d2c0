// A table of records for one version of its source, looked up by id. Asking for another version loads it anew; until
// that is there, look-ups answer from the old one.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "base/compact_dictionary.h"
#include "base/identity.h"
#include "tasks/task.h"

namespace pelmora {

template <class T>
class CacheManager {
public:
    using Loader = std::function<Task<std::vector<T>>(std::string version, CancellationToken token)>;
    explicit CacheManager(Loader load, std::string localPath = {})
        : _getAsync(std::move(load)), _localPath(std::move(localPath)) {}
    explicit CacheManager(std::vector<T> records)
        : CacheManager([records = std::move(records)](std::string, CancellationToken) { return FromResult(records); }) {
    }

    const std::vector<T>& Items() const { return _items; }  // in the loader's order
    template <class Key>
    const T* GetItem(const Key& id) const {  // of two with one id, the first
        const auto* number = _table.TryGet(id);
        return number ? &_items[*number] : nullptr;
    }

    // Fails, with the reason inside, when the loader does, or when another version is asked for meanwhile.
    Task<> Load(std::string version, CancellationToken token = {}) {
        if (version != _loadedVersion) {
            if (_loadTask) std::exchange(_loadTask, nullptr)->cancel.Cancel();
            const auto fresh = _loadTask = std::make_shared<Loading>(token);
            _loadedVersion = version;
            fresh->task = LoadInternal(version, fresh->cancel.Token());
        }
        const auto loading = _loadTask;
        try {
            co_await loading->task;
        } catch (...) {
            if (loading == _loadTask) _loadTask = nullptr, _loadedVersion.reset();
            std::throw_with_nested(
                std::runtime_error("Load has Exception version:" + version + " localPath:" + _localPath));
        }
    }

private:
    struct Loading {
        explicit Loading(const CancellationToken& token) : cancel(token) {}
        CancellationTokenSource cancel;
        Task<> task;
    };
    Task<> LoadInternal(std::string version, CancellationToken token) {
        auto items = co_await _getAsync(version, token);
        token.ThrowIfCancellationRequested();
        _items = std::move(items);
        _table = decltype(_table)(_items.size());
        for (size_t i = 0; i < _items.size(); i++) _table.Add(IdentityOf(_items[i]), i);
    }

    Loader _getAsync;
    std::string _localPath;
    std::vector<T> _items;
    CompactDictionary<std::decay_t<decltype(IdentityOf(std::declval<const T&>()))>, size_t> _table;
    std::shared_ptr<Loading> _loadTask;
    std::optional<std::string> _loadedVersion;
};

}  // namespace pelmora

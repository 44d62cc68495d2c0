// A cache of views whose templates have to be fetched first. Whoever asks for a template that is being fetched waits
// for it, too, and one that has failed is fetched anew.
#pragma once
#include "tasks/combinators.h"
#include "ui/content_cache.h"

namespace pelmora {

class AsyncContentCacheMap {
public:
    // Brings what the view needs, and gives the path of its template.
    using Loader = std::function<Task<std::string>(std::string key, CancellationToken token)>;
    explicit AsyncContentCacheMap(Loader load, engine::SceneObject& cacheLayer, ContentCacheReleaseMode mode = {})
        : _load(std::move(load)), _views(std::make_shared<ContentCacheMap>(cacheLayer, mode)) {}

    // Cancelled when the cache is disposed or the parent goes, or with the token of whoever asked first.
    Task<engine::SceneObject*> GetContentAsync(std::string key, engine::Handle<engine::SceneObject> parent,
                                               CancellationToken token = {}) {
        const std::weak_ptr views = _views;  // the cache itself may go during the wait
        const auto path = co_await PreloadAsync(key, token);
        const auto alive = views.lock();
        if (!alive || !parent) throw Cancelled{};
        co_return &alive->GetContent(path, *parent);
    }
    Task<std::string> PreloadAsync(const std::string& key, const CancellationToken& token = {}) {
        if (!_views || token.IsCancellationRequested()) return TaskSource<std::string>().Task();
        auto& path = _templates[key];
        if (!path || path.IsFaulted() || path.IsCanceled()) path = _load(key, token);
        return path;
    }
    void ReleaseContent(const std::string& key, engine::SceneObject& content) {
        if (!_views) return content.Destroy();
        const auto known = _templates.find(key);
        if (known == _templates.end()) throw std::logic_error("Not construct ContentCache : " + key);
        _views->ReleaseContent(known->second.Result(), content);
    }
    void Dispose() { _views = nullptr; }  // views that are in use stay

private:
    Loader _load;
    std::map<std::string, Task<std::string>> _templates;
    std::shared_ptr<ContentCacheMap> _views;
};

}  // namespace pelmora

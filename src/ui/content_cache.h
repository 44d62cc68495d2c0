// Views that are handed out again instead of being made anew.
#pragma once
#include "ui/view_registry.h"

namespace pelmora {

enum class ContentCacheReleaseMode : int32_t {
    ClearDataContextRecursive = 0,
    ClearDataContext = 1,
    IgnoreDataContext = 2
};

// For views in a cache: what belongs to one use of them ends when they are given back.
class CacheableBehaviour : public TypedBehaviour {
public:
    CancellationToken CancelOnRelease() const { return _cts ? _cts->Token() : CancellationToken(); }
    Scope& OnReleaseDisposables() { return _releaseDisposables; }
    virtual void Initialize();
    virtual void Dispose();

private:
    std::optional<CancellationTokenSource> _cts;
    Scope _releaseDisposables;
};

// One pool for each template. Idle views wait, switched off, under the cache layer.
class ContentCacheMap {
public:
    explicit ContentCacheMap(engine::SceneObject& cacheLayer, ContentCacheReleaseMode mode = {})
        : CacheLayer(cacheLayer), _releaseMode(mode) {}
    ContentCacheMap(const ContentCacheMap&) = delete;
    ~ContentCacheMap() { ClearCache(); }
    engine::SceneObject& CacheLayer;

    engine::SceneObject& GetContent(const std::string& path, engine::SceneObject& parent);
    void PreloadContents(const std::string& path, int32_t count = 1);
    void ReleaseContent(const std::string& path, engine::SceneObject& content);
    void ClearCache();  // views that are in use stay

private:
    const ContentCacheReleaseMode _releaseMode;
    std::map<std::string, std::vector<engine::Handle<engine::SceneObject>>> _cacheDictionary;
};

}  // namespace pelmora

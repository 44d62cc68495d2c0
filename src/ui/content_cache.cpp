#include "ui/content_cache.h"

#include "engine/scene_helpers.h"

namespace pelmora {

void CacheableBehaviour::Initialize() {
    if (_cts) throw std::logic_error("can not initialize twice");
    _cts.emplace();
}

void CacheableBehaviour::Dispose() {
    if (auto cts = std::exchange(_cts, std::nullopt)) cts->Cancel();
    _releaseDisposables.Clear();
}

engine::SceneObject& ContentCacheMap::GetContent(const std::string& path, engine::SceneObject& parent) {
    auto& idle = _cacheDictionary[path];
    while (!idle.empty() && !idle.back()) idle.pop_back();
    engine::SceneObject* content = nullptr;
    if (idle.empty()) {
        content = &CreateView(path, parent);
    } else {
        content = idle.back().Get();
        idle.pop_back();
        content->SetParent(parent);
        engine::SetLayerRecursively(*content, parent.Layer);
        content->SetActive(true);
    }
    if (auto* cacheable = content->GetComponent<CacheableBehaviour>()) cacheable->Initialize();
    return *content;
}

void ContentCacheMap::PreloadContents(const std::string& path, int32_t count) {
    while (count-- > 0) {
        auto& content = CreateView(path, CacheLayer);
        content.SetActive(false);
        _cacheDictionary[path].emplace_back(content);
    }
}

void ContentCacheMap::ReleaseContent(const std::string& path, engine::SceneObject& content) {
    const auto idle = _cacheDictionary.find(path);
    if (idle == _cacheDictionary.end()) throw std::logic_error("Not construct ContentCache : " + path);
    if (auto* cacheable = content.GetComponent<CacheableBehaviour>()) cacheable->Dispose();
    content.SetActive(false);
    if (_releaseMode == ContentCacheReleaseMode::ClearDataContextRecursive) ClearDataContextRecursive(content);
    if (_releaseMode == ContentCacheReleaseMode::ClearDataContext)
        for (auto* element : content.GetComponents<AsyncFrameworkElement>()) element->SetDataContext(nullptr);
    content.SetParent(CacheLayer);
    idle->second.emplace_back(content);
}

void ContentCacheMap::ClearCache() {
    for (auto& [path, idle] : _cacheDictionary)
        for (auto& content : std::exchange(idle, {}))
            if (content) content->Destroy();
}

}  // namespace pelmora

#include "storage/resource_provider.h"

#include <algorithm>
#include <filesystem>
#include <iostream>
#include <stdexcept>

#include "base/format.h"
#include "engine/assets.h"
#include "engine/audio.h"
#include "engine/engine.h"
#include "storage/storage.h"

namespace pelmora {

namespace fs = std::filesystem;

Task<AssetList> ResourceProviderGroup::Load(const std::string& path, AssetKind kind) {
    for (const auto& child : Children)
        if (auto task = child->Load(path, kind)) return task;
    return {};
}

Task<AssetList> FilterResourceProvider::Load(const std::string& path, AssetKind kind) {
    auto loading = _inner->Load(path, kind);
    return loading ? Run(path, std::move(loading)) : loading;
}
Task<AssetList> FilterResourceProvider::Run(std::string path, Task<AssetList> loading) {
    co_await BeginLoad(path);
    co_return co_await EndLoad(path, co_await loading);
}

Task<> DebugResourceProvider::BeginLoad(std::string path) {
    std::clog << Format(_format, "BeginLoad", path) << "\n";
    return CompletedTask();
}
Task<AssetList> DebugResourceProvider::EndLoad(std::string path, AssetList assets) {
    std::clog << Format(_format, "EndLoad", path) << "\n";
    return FromResult(std::move(assets));
}

Task<AssetList> BraskResourcesResourceProvider::Load(const std::string& path, AssetKind kind) {
    const fs::path wanted = fs::path(engine::Engine::Current().Options().viewFolder) / _rootPath / path;
    const bool isFolder = fs::is_directory(wanted);
    const fs::path folder = isFolder ? wanted : wanted.parent_path();
    if (kind == AssetKind::Picture || !fs::is_directory(folder)) return {};
    std::vector<fs::path> files;
    for (const auto& file : fs::directory_iterator(folder))
        if (file.is_regular_file() && (isFolder || file.path().stem() == wanted.filename())) files.push_back(file);
    std::sort(files.begin(), files.end());
    AssetList assets;
    for (const auto& file : files) {
        auto bytes = LocalFolderStorage(folder).Read(file);
        if (kind == AssetKind::Bytes)
            assets.push_back(std::make_shared<std::string>(std::move(bytes)));
        else if (file.extension() == ".ogg")
            assets.push_back(std::make_shared<engine::AudioClip>(file.stem(), std::move(bytes)));
    }
    return assets.empty() ? Task<AssetList>() : FromResult(std::move(assets));
}

Task<> AssetBundleAssetLoader::InitializeAsync(std::vector<std::string> bundles) {
    for (const auto& bundle : bundles) engine::Engine::Current().Assets().Add(bundle);
    co_return;
}

bool AssetBundleAssetLoader::IsContains(const std::string& name) {
    return engine::Engine::Current().Assets().Contains(name);
}

AssetList AssetBundleAssetLoader::Load(const std::string& name, AssetKind kind) {
    auto& assets = engine::Engine::Current().Assets();
    if (!assets.Contains(name)) throw std::out_of_range("アセットが見つからない name=" + name);
    if (kind == AssetKind::Sound) return {assets.Clip(name)};
    if (kind == AssetKind::Bytes) return {std::make_shared<std::string>(assets.Bytes(name).value())};
    const auto pictures = assets.Sprites(name);
    return {pictures.begin(), pictures.end()};
}

Task<AssetList> AssetBundleResourceProvider::Load(const std::string& path, AssetKind kind) {
    const std::string name = _rootPath.empty() ? path : _rootPath + "/" + path;
    if (!AssetBundleAssetLoader::IsContains(name)) return {};
    return [](std::string name, AssetKind kind) -> Task<AssetList> {
        co_return AssetBundleAssetLoader::Load(name, kind);
    }(name, kind);
}

}  // namespace pelmora

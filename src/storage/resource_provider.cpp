#include "storage/resource_provider.h"

#include <algorithm>
#include <filesystem>
#include <iostream>
#include <stdexcept>

#include "base/format.h"
#include "engine/assets.h"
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
Task<AssetList> FilterResourceProvider::Begin(std::string path, Task<AssetList> loading) {
    co_await BeginLoad(path);
    co_return co_await loading;
}
Task<AssetList> FilterResourceProvider::Run(std::string path, Task<AssetList> loading) {
    auto assets = co_await OnLoading(path, Begin(path, std::move(loading)));
    co_return co_await EndLoad(path, std::move(assets));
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
    if (kind != AssetKind::Bytes) return AssetBundleResourceProvider().Load(fs::path(_rootPath) / path, kind);
    const fs::path wanted = fs::path(engine::Engine::Current().Options().viewFolder) / _rootPath / path;
    const bool isFolder = fs::is_directory(wanted);
    const fs::path folder = isFolder ? wanted : wanted.parent_path();
    if (!fs::is_directory(folder)) return {};
    std::vector<fs::path> files;
    for (const auto& file : fs::directory_iterator(folder))
        if (file.is_regular_file() && (isFolder || file.path().stem() == wanted.filename())) files.push_back(file);
    std::sort(files.begin(), files.end());
    AssetList assets;
    for (const auto& file : files)
        assets.push_back(std::make_shared<std::string>(LocalFolderStorage(folder).Read(file)));
    return assets.empty() ? Task<AssetList>() : FromResult(std::move(assets));
}

Task<AssetList> AssetBundleResourceProvider::Load(const std::string& path, AssetKind kind) {
    auto& bundles = _assets ? *_assets : engine::Engine::Current().Assets();
    const std::string name = _rootPath.empty() ? path : _rootPath + "/" + path;
    AssetList assets;
    if (kind == AssetKind::Sound) {
        if (auto clip = bundles.Clip(name)) assets.push_back(std::move(clip));
    } else if (kind == AssetKind::Bytes) {
        if (auto bytes = bundles.Bytes(name)) assets.push_back(std::make_shared<std::string>(*std::move(bytes)));
    } else {
        for (auto& sprite : bundles.Sprites(name)) assets.push_back(std::move(sprite));
    }
    if (!assets.empty()) return FromResult(std::move(assets));
    if (!bundles.Contains(name)) return {};
    const TaskSource<AssetList> failure;
    failure.TrySetException(std::make_exception_ptr(std::invalid_argument(name + " is an asset of another kind")));
    return failure.Task();
}

engine::SpriteRef LoadTexture2D(const std::string& path) {
    return engine::Engine::Current().Assets().Sprite("Textures/" + path);
}

}  // namespace pelmora

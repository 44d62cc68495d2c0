// Where assets come from, by path. Providers stack: a group asks one after another.
//     ResourceProviderGroup tables;
//     tables.Children = {std::make_shared<AssetBundleResourceProvider>("Binary/en"),
//                        std::make_shared<AssetBundleResourceProvider>("Binary")};
//     const auto bytes = tables.LoadAsync<std::string>("ItemMaster.ItemMaster");
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "tasks/combinators.h"

namespace pelmora {

namespace engine {
class Assets;
struct AudioClip;
struct Sprite;
}  // namespace engine

enum class AssetKind { Bytes, Picture, Sound };
template <class T>
constexpr AssetKind kAssetKind = [] { static_assert(!sizeof(T), "assets are texts, pictures and sounds"); }();
template <>
inline constexpr AssetKind kAssetKind<std::string> = AssetKind::Bytes;  // a text file, too
template <>
inline constexpr AssetKind kAssetKind<engine::Sprite> = AssetKind::Picture;
template <>
inline constexpr AssetKind kAssetKind<engine::AudioClip> = AssetKind::Sound;

using AssetList = std::vector<std::shared_ptr<const void>>;

class IResourceProvider {
public:
    virtual ~IResourceProvider() = default;

    // An empty task means that the path is unknown, and a group asks its next provider. Any other task is the answer,
    // even when it fails or brings null.
    template <class T>
    Task<std::shared_ptr<const T>> LoadAsync(const std::string& path) {
        const auto all = Load(path, kAssetKind<T>);
        if (!all) return {};
        return OnSuccess(all, [](const AssetList& list) {
            return list.empty() ? nullptr : std::static_pointer_cast<const T>(list.front());
        });
    }
    // With the parts of a sheet.
    template <class T>
    Task<std::vector<std::shared_ptr<const T>>> LoadAllAsync(const std::string& path) {
        const auto all = Load(path, kAssetKind<T>);
        if (!all) return {};
        return OnSuccess(all, [](const AssetList& list) {
            std::vector<std::shared_ptr<const T>> typed;
            for (const auto& asset : list) typed.push_back(std::static_pointer_cast<const T>(asset));
            return typed;
        });
    }

    virtual Task<AssetList> Load(const std::string& path, AssetKind kind) = 0;
};

class ResourceProviderGroup final : public IResourceProvider {
public:
    explicit ResourceProviderGroup(std::vector<std::shared_ptr<IResourceProvider>> children = {})
        : Children(std::move(children)) {}
    std::vector<std::shared_ptr<IResourceProvider>> Children;
    Task<AssetList> Load(const std::string& path, AssetKind kind) override;
};

// Does something around every load of another provider.
class FilterResourceProvider : public IResourceProvider {
public:
    explicit FilterResourceProvider(std::shared_ptr<IResourceProvider> inner) : _inner(std::move(inner)) {}
    Task<AssetList> Load(const std::string& path, AssetKind kind) final;

protected:
    virtual Task<> BeginLoad(std::string) { return CompletedTask(); }
    // Gets BeginLoad and the inner load as one task, and returns what is awaited in its place.
    virtual Task<AssetList> OnLoading(std::string, Task<AssetList> loading) { return loading; }
    virtual Task<AssetList> EndLoad(std::string, AssetList assets) { return FromResult(std::move(assets)); }

private:
    Task<AssetList> Begin(std::string path, Task<AssetList> loading);
    Task<AssetList> Run(std::string path, Task<AssetList> loading);
    std::shared_ptr<IResourceProvider> _inner;
};

// Tells the log what is loaded.
class DebugResourceProvider final : public FilterResourceProvider {
public:
    explicit DebugResourceProvider(std::shared_ptr<IResourceProvider> inner, std::string format = "{0}: Path={1}")
        : FilterResourceProvider(std::move(inner)), _format(std::move(format)) {}

private:
    Task<> BeginLoad(std::string path) override;
    Task<AssetList> EndLoad(std::string path, AssetList assets) override;
    std::string _format;
};

// What comes with the program below a folder: files as they lie beside it, of which a folder gives all, and its own
// pictures and sounds.
class BraskResourcesResourceProvider final : public IResourceProvider {
public:
    explicit BraskResourcesResourceProvider(std::string rootPath = {}) : _rootPath(std::move(rootPath)) {}
    Task<AssetList> Load(const std::string& path, AssetKind kind) override;

private:
    std::string _rootPath;
};

// What the asset bundles hold below a folder, in any case.
class AssetBundleResourceProvider final : public IResourceProvider {
public:
    explicit AssetBundleResourceProvider(std::string rootPath = {}, engine::Assets* assets = nullptr)
        : _rootPath(std::move(rootPath)), _assets(assets) {}
    Task<AssetList> Load(const std::string& path, AssetKind kind) override;

private:
    std::string _rootPath;
    engine::Assets* _assets;  // null: the game's own
};

// The picture "Textures/PATH"; null when there is none.
std::shared_ptr<const engine::Sprite> LoadTexture2D(const std::string& path);

}  // namespace pelmora

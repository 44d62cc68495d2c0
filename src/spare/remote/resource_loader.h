// Resources that are downloaded once, checked and kept on the disk. Loaders are put together:
//     const auto bundle = co_await AssetBundleLoader(StoragedResourceLoader(DownloadLoader(info), storage),
//     storage).LoadAsync();
#pragma once
#include <any>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/fraction.h"
#include "base/serializer.h"
#include "engine/asset_bundle.h"
#include "engine/assets.h"
#include "engine/screen.h"
#include "storage/resource_provider.h"
#include "storage/storage.h"
#include "tasks/combinators.h"
#include "tasks/errors.h"

namespace pelmora {

struct ResourceInfo {
    std::string Hash;  // the beginning of its MD5 sum; empty: anything will do
    std::string Version, Url;
    int32_t ContentLength = 0;
    std::string ContentType;
};

template <class T>
struct ResourceLoader {
    ResourceInfo Info;
    std::function<Task<T>()> LoadAsync;
    operator ResourceLoader<std::any>() const
        requires(!std::is_same_v<T, std::any>)
    {
        return {Info,
                [load = LoadAsync] { return OnSuccess(load(), [](T value) { return std::any(std::move(value)); }); }};
    }
};
using BytesLoader = ResourceLoader<std::string>;
using AssetBundleRef = std::shared_ptr<const engine::AssetBundle>;
using BitmapRef = std::shared_ptr<const engine::Bitmap>;

// Fails when nothing arrives for so long; zero waits for ever. The progress goes from 0 to 1.
BytesLoader DownloadLoader(ResourceInfo info, TimeSpan timeout = {},
                           std::function<void(float progress)> onProgress = {});

// In a download cache each resource has a folder, named like the last part of its address, for its newest version.
std::string ToFilePath(const ResourceInfo& info);  // fails for names that would lead elsewhere
bool IsCached(const ResourceInfo& info, IStorage& storage);
BytesLoader StoragedPathResourceLoader(BytesLoader inner, std::shared_ptr<IStorage> storage);  // where it lies
BytesLoader StoragedResourceLoader(BytesLoader inner, std::shared_ptr<IStorage> storage);      // what it holds

// Keeps any value in the form of a factory: StoragedResourceLoader(JsonSerializerFactory(), loader, storage).
template <class Factory, class T>
ResourceLoader<T> StoragedResourceLoader(Factory factory, ResourceLoader<T> inner, std::shared_ptr<IStorage> storage) {
    const auto serialize = [=](T value) { return SerializeToBytes(factory, value); };
    const auto stored = StoragedResourceLoader(
        BytesLoader{inner.Info, [=] { return OnSuccess(inner.LoadAsync(), serialize); }}, std::move(storage));
    const auto deserialize = [=](std::string bytes) { return DeserializeFromBytes<T>(factory, bytes).value(); };
    return {inner.Info, [=] { return OnSuccess(stored.LoadAsync(), deserialize); }};
}

// What cannot be opened is taken out of the cache and fetched again, a few times; then it is null.
ResourceLoader<AssetBundleRef> AssetBundleLoader(BytesLoader bytes, std::shared_ptr<IStorage> storage);
ResourceLoader<BitmapRef> Texture2DLoader(BytesLoader bytes, std::shared_ptr<IStorage> storage);

// By its content type; nothing for an unknown one.
std::optional<ResourceLoader<std::any>> GetLoader(const ResourceInfo& info, std::shared_ptr<IStorage> storage);

// A file of this device, enciphered when there is a password: as a whole (AesDecrypt) or read on demand
// (SeekableAesStream).
ResourceLoader<AssetBundleRef> LocalAssetBundleLoader(std::string path, std::string password = {},
                                                      std::string salt = {});
ResourceLoader<AssetBundleRef> LocalAssetBundleStreamLoader(std::string path, std::string password = {},
                                                            std::string salt = {});

// Adds a bundle's assets to a table of them, where AssetBundleResourceProvider finds them. Fails when the
// loader brings no bundle.
Task<> AddAssetBundleAsync(engine::Assets& assets, ResourceLoader<AssetBundleRef> loader);

// Takes assets out of the bundle that a loader brings, without keeping the bundle. A picture comes as a BitmapRef,
// everything else as its bytes.
class AssetBundleResourcePackage {
public:
    explicit AssetBundleResourcePackage(ResourceLoader<std::any> loader) : _loader(std::move(loader)) {}
    // By its path or its file name without the extension; without a name, the bundle's first. Empty when it is missing
    // or of another kind. When the loader brings something else than a bundle, that is the result.
    Task<std::any> LoadAsync(std::string assetName, AssetKind kind) const;
    Task<std::vector<std::any>> LoadAllAsync(AssetKind kind) const;  // fails when the loader brings something else

private:
    ResourceLoader<std::any> _loader;
};

// Fetches into the cache what isn't there yet.
class AssetBundlePreloader {
public:
    AssetBundlePreloader(const std::vector<ResourceInfo>& resources, std::shared_ptr<IStorage> storage);
    std::vector<ResourceInfo> TargetResources;
    Property<Fraction<int>> LoadingInfo;  // loaded, of all

    // After so many failures in a row it asks whether to go on; without anybody to ask it fails.
    using ConfirmRetry = std::function<Task<bool>(ConfirmRetryArg)>;
    // The progress is told after each resource: how many were there before it, of all.
    Task<> PreloadAllAsync(int retries, ConfirmRetry confirm = {}, CancellationToken token = {},
                           std::function<void(float progress)> onProgress = {});

private:
    std::shared_ptr<IStorage> _storage;
};

}  // namespace pelmora

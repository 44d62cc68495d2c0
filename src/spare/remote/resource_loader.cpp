#include "spare/remote/resource_loader.h"

#include <gdk-pixbuf/gdk-pixbuf.h>
#include <openssl/evp.h>
#include <strings.h>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "base/type_name.h"
#include "spare/remote/cipher.h"
#include "spare/remote/download.h"
#include "storage/resource_loader_exception.h"
#include "tasks/task_helper.h"

namespace pelmora {

namespace {

constexpr int kRetryMax = 5;
constexpr std::string_view kNotInNames("/\\\0", 3);  // the system would end a name at a zero

Task<std::string> DownloadBytes(ResourceInfo info, TimeSpan timeout, std::function<void(float)> onProgress) {
    const auto& clock = Scheduler::Current();
    std::string bytes;
    for (int i = 0; i < kRetryMax && bytes.empty(); i++) {
        const char* mark = info.Url.find('?') == info.Url.npos ? "?" : "&";
        Download download(info.Url + mark + "time=" + std::to_string(clock.Now().Ticks));  // bypasses caches on the way
        size_t seen = 0;
        float progress = 0;
        auto lastProgress = clock.Now();
        co_await WaitUntil([&] {
            const bool isDone = download.IsDone();
            const float now = download.Progress();
            if (std::exchange(progress, now) != now && onProgress) onProgress(now);
            if (isDone) return true;
            if (std::exchange(seen, download.Bytes().size()) != download.Bytes().size()) lastProgress = clock.Now();
            if (timeout > TimeSpan{} && clock.Now() - lastProgress > timeout)
                throw TimeoutException(info.Url + " has stopped answering");
            return false;
        });
        download.ThrowUnlessAccepted();
        bytes = download.Bytes();
    }
    co_return bytes;
}

std::string ToFolderPath(const ResourceInfo& info) {
    auto name = info.Url.substr(info.Url.rfind('/') + 1);
    name.erase(std::min(name.find('?'), name.size()));
    if (name.empty() || name == "." || name == ".." || name.find_first_of(kNotInNames) != name.npos)
        throw ResourceLoaderException("The address names no file", info.Url);
    return name;
}

void DeleteCache(const ResourceInfo& info, IStorage& storage) {
    DeleteAll(*storage.OpenFolder(ToFolderPath(info)));
}

void Validate(const ResourceInfo& info, const std::string& bytes) {
    if (info.Url.ends_with(".png")) return;
    unsigned char sum[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    EVP_Digest(bytes.data(), bytes.size(), sum, &length, EVP_md5(), nullptr);
    std::string text;
    for (unsigned i = 0; i < length; i++)
        text += "0123456789abcdef"[sum[i] >> 4], text += "0123456789abcdef"[sum[i] & 15];
    if (info.Hash.size() <= text.size() && strncasecmp(text.c_str(), info.Hash.c_str(), info.Hash.size()) == 0) return;
    throw ResourceLoaderException("ダウンロードしたリソースのバージョンが異なります。\r\n  ResourceInfo.Version: '" +
                                      info.Version + "'\r\n  ComputedHash: '" + text + "'",
                                  info.Url);
}

// The cache is not checked when it is read, so only verified data is written, and is verified again as the disk has it.
void SaveToStorage(const ResourceInfo& info, const std::string& path, const std::string& bytes, IStorage& storage) {
    try {
        Validate(info, bytes);
        storage.Write(path, bytes);
        Validate(info, storage.Read(path));
    } catch (const std::exception&) {
        storage.Delete(path);
        std::throw_with_nested(std::runtime_error(  // bytes are stored as they are, without a serializer
            "\r\nFilePath: '" + path + "'\r\nStorage is not null: 'True'\r\nStorage type is: '" +
            ShortName(typeid(storage)) +
            "'\r\nSerializer is not null: 'False'\r\nSerializer type is: ''\r\nData is not null: 'True'\r\nBuffer is "
            "not null: 'True'\r\n"));
    }
}

Task<std::string> LoadToStorage(BytesLoader inner, std::shared_ptr<IStorage> storage) {
    const auto path = ToFilePath(inner.Info);
    if (storage->Exists(path)) co_return path;
    DeleteCache(inner.Info, *storage);
    const auto bytes = co_await inner.LoadAsync();
    SaveToStorage(inner.Info, path, bytes, *storage);
    co_return path;
}

Task<std::string> LoadFromStorage(BytesLoader inner, std::shared_ptr<IStorage> storage) {
    const auto path = co_await LoadToStorage(inner, storage);
    if (!storage->Exists(path)) throw ResourceLoaderException("リソースの保存に失敗しました。", inner.Info.Url);
    co_return storage->Read(path);
}

BytesLoader GetBytesLoader(const ResourceInfo& info, const std::shared_ptr<IStorage>& storage) {
    const auto download = DownloadLoader(info, TimeSpan::FromSeconds(60));
    return storage ? StoragedResourceLoader(download, storage) : download;
}

template <class T>
Task<T> OpenBytes(BytesLoader bytes, std::shared_ptr<IStorage> storage, T (*open)(std::string bytes)) {
    for (int i = 0; i < kRetryMax; i++) {
        if (auto opened = open(co_await bytes.LoadAsync())) co_return opened;
        if (storage) DeleteCache(bytes.Info, *storage);
    }
    co_return nullptr;
}

AssetBundleRef OpenBundle(std::string bytes) {
    return engine::AssetBundle::LoadFromStream(std::make_unique<std::istringstream>(std::move(bytes)));
}

BitmapRef OpenPicture(std::string bytes) {
    const std::unique_ptr<GdkPixbufLoader, decltype(&g_object_unref)> loader(gdk_pixbuf_loader_new(), g_object_unref);
    const bool read =
        gdk_pixbuf_loader_write(loader.get(), reinterpret_cast<const guchar*>(bytes.data()), bytes.size(), nullptr);
    if (!gdk_pixbuf_loader_close(loader.get(), nullptr) || !read) return nullptr;
    const std::unique_ptr<GdkPixbuf, decltype(&g_object_unref)> picture(
        gdk_pixbuf_add_alpha(gdk_pixbuf_loader_get_pixbuf(loader.get()), false, 0, 0, 0), g_object_unref);
    auto bitmap = std::make_shared<engine::Bitmap>();
    bitmap->width = gdk_pixbuf_get_width(picture.get());
    bitmap->height = gdk_pixbuf_get_height(picture.get());
    if (bitmap->width <= 8 && bitmap->height <= 8) return nullptr;  // what servers send in place of a picture
    const size_t row = size_t(bitmap->width) * 4;
    for (int y = 0; y < bitmap->height; y++) {
        const auto* from =
            gdk_pixbuf_read_pixels(picture.get()) + size_t(y) * size_t(gdk_pixbuf_get_rowstride(picture.get()));
        bitmap->pixels.insert(bitmap->pixels.end(), from, from + row);
    }
    return bitmap;
}

Task<AssetBundleRef> OpenLocalBundle(std::string path, std::string password, std::string salt, bool whole) {
    auto file = std::make_unique<std::fstream>(path, std::ios::in | std::ios::binary);
    if (!*file) throw ResourceLoaderException("There is no file", path);
    if (password.empty()) co_return engine::AssetBundle::LoadFromStream(std::move(file));
    if (whole) co_return OpenBundle(AesDecrypt({std::istreambuf_iterator<char>(*file), {}}, password, salt));
    co_return engine::AssetBundle::LoadFromStream(std::make_unique<SeekableAesStream>(std::move(file), password, salt));
}

// Empty when the asset is of another kind.
std::any LoadFromBundle(const engine::AssetBundle& bundle, size_t number, AssetKind wanted) {
    const auto& name = bundle.GetAllAssetNames()[number];
    const auto kind = name.ends_with(".png")   ? AssetKind::Picture
                      : name.ends_with(".ogg") ? AssetKind::Sound
                                               : AssetKind::Bytes;
    if (kind != wanted) return {};
    if (kind == AssetKind::Picture) return OpenPicture(bundle.Load(number));
    return bundle.Load(number);
}

[[noreturn]] void Fail(const std::exception_ptr& error, const std::string& url) {
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& e) {
        std::throw_with_nested(ResourceLoaderException(e, url));
    }
}

}  // namespace

BytesLoader DownloadLoader(ResourceInfo info, TimeSpan timeout, std::function<void(float)> onProgress) {
    return {info, [=] { return DownloadBytes(info, timeout, onProgress); }};
}

std::string ToFilePath(const ResourceInfo& info) {
    if (info.Hash.find_first_of(kNotInNames) != info.Hash.npos)
        throw ResourceLoaderException("The hash names no file", info.Url);
    return ToFolderPath(info) + "/" + info.Hash + ".cache";
}

bool IsCached(const ResourceInfo& info, IStorage& storage) {
    return storage.Exists(ToFilePath(info));
}

BytesLoader StoragedPathResourceLoader(BytesLoader inner, std::shared_ptr<IStorage> storage) {
    return {inner.Info, [=] { return LoadToStorage(inner, storage); }};
}
BytesLoader StoragedResourceLoader(BytesLoader inner, std::shared_ptr<IStorage> storage) {
    return {inner.Info, [=] { return LoadFromStorage(inner, storage); }};
}

ResourceLoader<AssetBundleRef> AssetBundleLoader(BytesLoader bytes, std::shared_ptr<IStorage> storage) {
    return {bytes.Info, [=] { return OpenBytes(bytes, storage, OpenBundle); }};
}
ResourceLoader<BitmapRef> Texture2DLoader(BytesLoader bytes, std::shared_ptr<IStorage> storage) {
    return {bytes.Info, [=] { return OpenBytes(bytes, storage, OpenPicture); }};
}

std::optional<ResourceLoader<std::any>> GetLoader(const ResourceInfo& info, std::shared_ptr<IStorage> storage) {
    const auto bytes = GetBytesLoader(info, storage);
    const auto& type = info.ContentType;
    if (type == "application/vnd.brask") return AssetBundleLoader(bytes, storage);
    if (type == "image/png" || type == "image/jpeg" || type == "image/gif") return Texture2DLoader(bytes, storage);
    if (type == "application/octet-stream") return bytes;
    return {};
}

ResourceLoader<AssetBundleRef> LocalAssetBundleLoader(std::string path, std::string password, std::string salt) {
    return {{.Url = path}, [=] { return OpenLocalBundle(path, password, salt, true); }};
}
ResourceLoader<AssetBundleRef> LocalAssetBundleStreamLoader(std::string path, std::string password, std::string salt) {
    return {{.Url = path}, [=] { return OpenLocalBundle(path, password, salt, false); }};
}

Task<> AddAssetBundleAsync(engine::Assets& assets, ResourceLoader<AssetBundleRef> loader) {
    auto bundle = co_await loader.LoadAsync();
    if (!bundle) throw ResourceLoaderException("The file is no asset bundle", loader.Info.Url);
    assets.Add(std::move(bundle));
}

Task<std::any> AssetBundleResourcePackage::LoadAsync(std::string assetName, AssetKind kind) const {
    const std::any loaded = co_await _loader.LoadAsync();
    if (loaded.type() != typeid(AssetBundleRef)) co_return loaded;
    const auto bundle = std::any_cast<AssetBundleRef>(loaded);
    const auto isNamed = [&](const std::string& name) { return strcasecmp(name.c_str(), assetName.c_str()) == 0; };
    for (size_t i = 0; bundle && i < bundle->GetAllAssetNames().size(); i++) {
        const std::filesystem::path path = bundle->GetAllAssetNames()[i];
        if (!assetName.empty() && !isNamed(path) && !isNamed(path.stem())) continue;
        if (auto asset = LoadFromBundle(*bundle, i, kind); asset.has_value() || assetName.empty()) co_return asset;
    }
    co_return std::any();
}

Task<std::vector<std::any>> AssetBundleResourcePackage::LoadAllAsync(AssetKind kind) const {
    const auto bundle = std::any_cast<AssetBundleRef>(co_await _loader.LoadAsync());
    std::vector<std::any> assets;
    for (size_t i = 0; bundle && i < bundle->GetAllAssetNames().size(); i++)
        if (auto asset = LoadFromBundle(*bundle, i, kind); asset.has_value()) assets.push_back(std::move(asset));
    co_return assets;
}

AssetBundlePreloader::AssetBundlePreloader(const std::vector<ResourceInfo>& resources,
                                           std::shared_ptr<IStorage> storage)
    : _storage(std::move(storage)) {
    for (const auto& info : resources)
        if (!IsCached(info, *_storage)) TargetResources.push_back(info);
    LoadingInfo = {0, int(TargetResources.size())};
}

Task<> AssetBundlePreloader::PreloadAllAsync(int retries, ConfirmRetry confirm, CancellationToken token,
                                             std::function<void(float)> onProgress) {
    const auto targets = TargetResources;
    const int total = int(targets.size());
    for (int i = 0; i < total; i++) {
        const auto& info = targets[size_t(i)];
        const auto loader = GetBytesLoader(info, _storage);
        for (int failures = 0, confirmed = 0;;) {
            token.ThrowIfCancellationRequested();
            std::exception_ptr error;
            try {
                co_await loader.LoadAsync();
                LoadingInfo = {i + 1, total};
                if (onProgress) onProgress(float(i) / float(total));
                break;
            } catch (const std::exception&) {
                error = std::current_exception();
            }
            if (++failures < retries) continue;
            if (!confirm || !co_await confirm({error, info.Url, "", ++confirmed})) Fail(error, info.Url);
            failures = 0;
        }
    }
    token.ThrowIfCancellationRequested();
}

}  // namespace pelmora

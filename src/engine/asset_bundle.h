// The files that ship with the game: ordinary zip files, so that any tool opens them.
#pragma once
#include <istream>
#include <map>
#include <memory>
#include <string>
#include <vector>

struct zip;
struct zip_source;

namespace pelmora::engine {

class AssetBundle {
public:
    // Null when it is none. A stream is read on demand, at any place.
    static std::shared_ptr<const AssetBundle> LoadFromFile(const std::string& path);
    static std::shared_ptr<const AssetBundle> LoadFromStream(std::unique_ptr<std::istream> stream);
    ~AssetBundle();

    const std::vector<std::string>& GetAllAssetNames() const { return _names; }  // whole paths, in lower case
    std::string Load(size_t number) const;                                       // the asset of that name

private:
    static std::shared_ptr<const AssetBundle> Open(zip_source* source);
    zip* _file = nullptr;
    std::vector<std::string> _names;
};

// Opens each bundle of a folder once, and with it those that it depends on. The bundle named like the folder lists
// them: in its asset AssetBundleManifest, each line names a bundle and what that one needs.
class AssetBundleManager {
public:
    explicit AssetBundleManager(std::string folder) : _folder(std::move(folder)) {}
    std::shared_ptr<const AssetBundle> LoadAssetBundle(const std::string& name);

private:
    std::string _folder;
    std::map<std::string, std::shared_ptr<const AssetBundle>> _loaded;
    std::map<std::string, std::vector<std::string>> _dependencies;
};

}  // namespace pelmora::engine

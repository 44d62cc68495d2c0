// The files that ship with the game: ordinary zip files, so that any tool opens them.
#pragma once
#include <istream>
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

// The bundles of a folder. The one named like the folder tells in its asset AssetBundleManifest what each needs: a line
// holds a bundle's name and those of all others that it depends on.
class AssetBundleManager {
public:
    explicit AssetBundleManager(std::string folder) : _folder(std::move(folder)) {}
    std::vector<std::shared_ptr<const AssetBundle>> LoadAssetBundle(const std::string& name) const;  // it comes last

private:
    std::shared_ptr<const AssetBundle> Open(const std::string& name) const;
    std::string _folder;
};

}  // namespace pelmora::engine

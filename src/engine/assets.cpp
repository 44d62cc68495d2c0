#include "engine/assets.h"

#include <zip.h>

#include <algorithm>
#include <filesystem>
#include <stdexcept>
#include <unordered_map>
#include <utility>

#include "engine/packed_art.h"

namespace pelmora::engine {

namespace {

std::string Lower(std::string_view text) {
    std::string out(text);
    for (char& c : out)
        if (c >= 'A' && c <= 'Z') c = char(c + 32);
    return out;
}

// What callers name: the path below the bundle's source folder, without the extension, in lower case.
std::string ShortName(std::string_view entry) {
    std::string name = Lower(entry);
    constexpr std::string_view root = "resourcesofassetbundlesource/";
    if (const auto at = name.rfind(root); at != name.npos) name.erase(0, at + root.size());
    if (const auto dot = name.rfind('.'); dot != name.npos && name.find('/', dot) == name.npos) name.erase(dot);
    return name;
}

}  // namespace

struct Assets::Bundle {
    zip_t* file = nullptr;
    std::unordered_map<std::string, zip_uint64_t> entries;
    std::unordered_map<std::string, std::vector<SpriteRef>> sheets;
    bool sheetsRead = false;

    ~Bundle() {
        if (file) zip_discard(file);
    }

    std::optional<std::string> Read(const std::string& name) {
        const auto found = entries.find(name);
        if (found == entries.end()) return {};
        zip_stat_t about;
        zip_file_t* entry = zip_stat_index(file, found->second, 0, &about) == 0 ? zip_fopen_index(file, found->second, 0) : nullptr;
        if (!entry) throw std::runtime_error("Asset " + name + " cannot be read: " + zip_strerror(file));
        std::string bytes(about.size, '\0');
        const auto got = zip_fread(entry, bytes.data(), bytes.size());
        zip_fclose(entry);
        if (got != zip_int64_t(bytes.size())) throw std::runtime_error("Asset " + name + " is damaged");
        return bytes;
    }

    const std::unordered_map<std::string, std::vector<SpriteRef>>& Sheets() {
        if (std::exchange(sheetsRead, true)) return sheets;
        if (const auto bytes = Read("art/sprites")) {
            std::vector<SpriteSheet> all;
            PackReader read(*bytes);
            read(all);
            for (auto& sheet : all)
                for (auto& sprite : sheet.sprites) sheets[sheet.name].push_back(std::make_shared<engine::Sprite>(std::move(sprite)));
        }
        return sheets;
    }
};

Assets::Assets(std::string folder) : _bundle(std::make_unique<Bundle>()) {
    const std::string file = folder + "/AssetBundles/Linux/pelmora";
    if (!std::filesystem::exists(file)) return;  // tests of the engine need none
    int error = 0;
    _bundle->file = zip_open(file.c_str(), ZIP_RDONLY, &error);
    if (!_bundle->file) throw std::runtime_error(file + " is no bundle of assets");
    for (zip_int64_t i = 0, count = zip_get_num_entries(_bundle->file, 0); i < count; i++)
        _bundle->entries[ShortName(zip_get_name(_bundle->file, zip_uint64_t(i), ZIP_FL_ENC_RAW))] = zip_uint64_t(i);
}
Assets::~Assets() = default;

std::vector<SpriteRef> Assets::Sprites(std::string_view name) {
    const auto& sheets = _bundle->Sheets();
    const auto found = sheets.find(Lower(name));
    return found == sheets.end() ? std::vector<SpriteRef>{} : found->second;
}

SpriteRef Assets::Sprite(std::string_view name) {
    const auto& sheets = _bundle->Sheets();
    const std::string wanted = Lower(name);
    if (const auto found = sheets.find(wanted); found != sheets.end()) return found->second.front();
    // A sheet's picture may be named with its sheet: "ui/pad/arrow".
    const auto slash = wanted.rfind('/');
    const auto sheet = slash == wanted.npos ? sheets.end() : sheets.find(wanted.substr(0, slash));
    if (sheet != sheets.end())
        for (const auto& sprite : sheet->second)
            if (Lower(sprite->name) == wanted.substr(slash + 1)) return sprite;
    return {};
}

std::shared_ptr<const PuppetRig> Assets::Rig(std::string_view name) {
    const std::string key = Lower(name);
    auto& known = _rigs[key];
    if (known) return known;
    const auto bytes = _bundle->Read("art/rigs/" + key);
    if (!bytes) return {};
    auto rig = std::make_shared<PuppetRig>();
    PackReader read(*bytes);
    read(*rig);
    rig->Check();
    return known = std::move(rig);
}

std::optional<std::string> Assets::Bytes(std::string_view name) { return _bundle->Read(Lower(name)); }

bool Assets::Contains(std::string_view name) const {
    const std::string key = Lower(name);
    return _bundle->entries.contains(key) || _bundle->Sheets().contains(key);
}

std::string Assets::Page(int texture) {
    auto bytes = _bundle->Read("art/pages/" + std::to_string(texture));
    if (!bytes) throw std::runtime_error("Atlas page " + std::to_string(texture) + " is missing");
    return *std::move(bytes);
}

}  // namespace pelmora::engine

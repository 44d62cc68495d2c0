#include "engine/assets.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>
#include <unordered_map>
#include <utility>

#include "engine/asset_bundle.h"
#include "engine/audio.h"
#include "engine/packed_art.h"

namespace pelmora::engine {

namespace {

constexpr std::string_view kRigFolder = "art/rigs/", kPageFolder = "art/pages/";

std::string Lower(std::string_view text) {
    std::string out(text);
    for (char& c : out)
        if (c >= 'A' && c <= 'Z') c = char(c + 32);
    return out;
}

// What callers name: the path below the bundle's source folder, without the extension, in lower case.
std::string ShortName(std::string_view entry) {
    std::string name = Lower(entry);
    std::ranges::replace(name, '\\', '/');
    constexpr std::string_view root = "resourcesofassetbundlesource/";
    if (const auto at = name.rfind(root); at != name.npos) name.erase(0, at + root.size());
    if (const auto dot = name.rfind('.'); dot != name.npos && name.find('/', dot) == name.npos) name.erase(dot);
    return name;
}

}  // namespace

struct Assets::Bundle {
    struct Entry {
        std::shared_ptr<const AssetBundle> bundle;
        size_t number;
        int firstPage;  // each bundle counts its atlas pages from 0; here they follow those of earlier bundles
        std::string Load() const { return bundle->Load(number); }
    };
    AssetBundleManager bundles;
    std::unordered_map<std::string, Entry> entries;
    std::unordered_map<std::string, std::vector<SpriteRef>> sheets;
    std::unordered_map<std::string, std::string> names;  // what the game calls a drawing, and its own path
    std::map<int, Entry> pages;
    std::vector<Entry> artIndexes, soundIndexes;  // not read yet, in the order of their bundles

    std::optional<std::string> Read(const std::string& name) const {
        const auto found = entries.find(name);
        if (found == entries.end()) return {};
        return found->second.Load();
    }

    void ReadIndex() {
        for (const Entry& index : std::exchange(artIndexes, {})) {
            std::vector<SpriteSheet> all;
            std::vector<std::pair<std::string, std::string>> others;
            const std::string bytes = index.Load();
            PackReader read(bytes);
            read(all, others);
            for (auto& sheet : all) {
                std::vector<SpriteRef> sprites;
                for (auto& sprite : sheet.sprites) {
                    if (sprite.texture >= 0) sprite.texture += index.firstPage;
                    sprites.push_back(std::make_shared<engine::Sprite>(std::move(sprite)));
                }
                names.erase(sheet.name);
                if (!sprites.empty()) sheets[sheet.name] = std::move(sprites);
            }
            for (auto& [name, path] : others) names[name] = std::move(path);
        }
    }

    std::string Path(std::string_view name) {
        ReadIndex();
        std::string path = Lower(name);
        const auto known = names.find(path);
        return known == names.end() ? path : known->second;
    }

    const std::vector<SpriteRef>* Sheet(const std::string& path) const {
        const auto found = sheets.find(path);
        return found == sheets.end() ? nullptr : &found->second;
    }
};

Assets::Assets(std::string folder) : _bundle(new Bundle{AssetBundleManager(folder + "/AssetBundles/Linux")}) {
    if (!folder.empty()) Add("pelmora");  // tests of the engine need none
}
Assets::~Assets() = default;

void Assets::Add(const std::string& name) {
    for (auto& bundle : _bundle->bundles.LoadAssetBundle(name)) Add(std::move(bundle));
}
void Assets::Add(std::shared_ptr<const AssetBundle> bundle) {
    const int firstPage = _bundle->pages.empty() ? 0 : _bundle->pages.rbegin()->first + 1;
    for (size_t i = 0; i < bundle->GetAllAssetNames().size(); i++) {
        const std::string name = ShortName(bundle->GetAllAssetNames()[i]);
        const auto& entry = _bundle->entries[name] = {bundle, i, firstPage};
        if (name == "art/index") _bundle->artIndexes.push_back(entry);
        if (name == "sounds/index") _bundle->soundIndexes.push_back(entry);
        if (name.starts_with(kRigFolder)) _rigs.erase(name.substr(kRigFolder.size()));
        if (name.starts_with(kPageFolder)) {
            uint16_t page = 0;
            std::from_chars(name.data() + kPageFolder.size(), name.data() + name.size(), page);
            _bundle->pages[firstPage + page] = entry;
        }
    }
}

void Assets::Note(int texture) {
    if (texture < 0) return;
    if (std::size_t(texture) >= _noted.size()) _noted.resize(std::size_t(texture) + 1);
    if (!std::exchange(_noted[std::size_t(texture)], true)) _newPages.push_back(texture);
}

std::vector<int> Assets::TakeNewPages() {
    return std::exchange(_newPages, {});
}

void Assets::ForgetPage(int texture) {
    if (std::size_t(texture) < _noted.size()) _noted[std::size_t(texture)] = false;
}

std::vector<SpriteRef> Assets::Sprites(std::string_view name) {
    const auto* sheet = _bundle->Sheet(_bundle->Path(name));
    if (!sheet) return {};
    Note(sheet->front()->texture);
    return *sheet;
}

SpriteRef Assets::Sprite(std::string_view name) {
    const std::string path = _bundle->Path(name);
    const auto take = [&](const SpriteRef& sprite) {
        Note(sprite->texture);
        return sprite;
    };
    if (const auto* sheet = _bundle->Sheet(path)) return take(sheet->front());
    // One of a sheet's pictures is named with its sheet: "ui/pad/arrow".
    const auto slash = path.rfind('/');
    if (slash == path.npos) return {};
    if (const auto* sheet = _bundle->Sheet(_bundle->Path(path.substr(0, slash))))
        for (const auto& sprite : *sheet)
            if (Lower(sprite->name) == path.substr(slash + 1)) return take(sprite);
    return {};
}

std::shared_ptr<const PuppetRig> Assets::Rig(std::string_view name) {
    const std::string path = _bundle->Path(name);
    auto& known = _rigs[path];
    if (!known) {
        const auto entry = _bundle->entries.find("art/rigs/" + path);
        if (entry == _bundle->entries.end()) return {};
        auto rig = std::make_shared<PuppetRig>();
        const std::string bytes = entry->second.Load();
        PackReader read(bytes);
        read(*rig);
        rig->Check();
        for (auto& view : rig->views)
            for (auto& piece : view.pieces)
                if (piece.sprite.texture >= 0) piece.sprite.texture += entry->second.firstPage;
        known = std::move(rig);
    }
    for (const auto& piece : known->views[0].pieces)
        if (!piece.slot) Note(piece.sprite.texture);
    return known;
}

std::shared_ptr<const AudioClip> Assets::Clip(std::string_view name) {
    for (const auto& index : std::exchange(_bundle->soundIndexes, {})) {
        std::vector<AudioClip> all;
        const std::string bytes = index.Load();
        PackReader read(bytes);
        read(all);
        for (auto& clip : all) _clips[Lower(clip.name)] = std::make_shared<AudioClip>(clip);
    }
    const auto found = _clips.find(Lower(name));
    return found == _clips.end() ? nullptr : found->second;
}

std::optional<std::string> Assets::Bytes(std::string_view name) {
    return _bundle->Read(Lower(name));
}

bool Assets::Contains(std::string_view name) const {
    const std::string path = _bundle->Path(name);
    return _bundle->entries.contains(Lower(name)) || _bundle->Sheet(path) ||
           _bundle->entries.contains("art/rigs/" + path);
}

std::vector<std::string> Assets::Pictures() const {
    _bundle->ReadIndex();
    std::vector<std::string> all;
    for (const auto& [name, sheet] : _bundle->sheets) all.push_back(name);
    std::sort(all.begin(), all.end());
    return all;
}

std::vector<std::string> Assets::Rigs() const {
    std::vector<std::string> all;
    for (const auto& [name, index] : _bundle->entries)
        if (name.starts_with(kRigFolder)) all.push_back(name.substr(kRigFolder.size()));
    std::sort(all.begin(), all.end());
    return all;
}

std::string Assets::Page(int texture) {
    const auto page = _bundle->pages.find(texture);
    if (page == _bundle->pages.end()) throw std::runtime_error("Atlas page " + std::to_string(texture) + " is missing");
    return page->second.Load();
}

}  // namespace pelmora::engine

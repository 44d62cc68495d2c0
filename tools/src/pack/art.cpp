#include "art.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <set>
#include <stdexcept>
#include <thread>

#include "atlas.h"
#include "drawing.h"
#include "dungeon/view/bundle_path.h"
#include "engine/packed_art.h"
#include "figure.h"
#include "floor.h"

namespace BundlePath = pelmora::BundlePath;
using pelmora::engine::PackWriter;
using pelmora::engine::Sprite;
using pelmora::engine::SpriteSheet;

namespace {

std::string Lower(std::string text) {
    for (char& c : text)
        if (c >= 'A' && c <= 'Z') c = char(c + 32);
    return text;
}

class Packer {
public:
    explicit Packer(const std::filesystem::path& art) : _drawings(art) {}

    void Collect() {
        // What is shown together shares its pages.
        Pictures("ui", {"ui", "icons"}, 2, false);
        Pictures("popups", {"ui/popups.svg", "ui/popup-words.svg"}, 2, true);
        Pictures("title", {"ui/logo.svg"}, 2, true);
        Pictures("start", UiOfTheStart(), 2, false);
        Pictures("expeditions", {"expeditions"}, 2, false);
        Pictures("items", {"items"}, 2, true);
        Pictures("equipment", {"equipment"}, 2, true, true);
        for (const auto& file : _drawings.List("backgrounds"))
            Pictures("backgrounds/" + Stem(file), {"backgrounds/" + file}, 1, false);
        for (const auto& file : _drawings.List("tiles"))
            if (file.ends_with(".svg")) Tiles("tiles/" + Stem(file));
        for (const auto& file : _drawings.List("portraits"))
            if (file.ends_with(".svg") && file != "faces.svg") Portrait("portraits/" + Stem(file));
        for (const char* folder : {"actors", "effects"})
            for (const auto& name : _drawings.List(folder))
                if (_drawings.Exists(folder + ("/" + name) + "/rig.json"))
                    Figures(folder + ("/" + name), {folder + ("/" + name)});
        CheckFlinches();
        Stills("enemy", "Images/Gallery/GalleryThumbnailAtlas", 3, "");
        Stills("player", "Images/Character/MenuIcon", 2, "head");
        TrapSigns();
        for (const char* folder : {"objects", "status"}) {
            std::vector<std::string> all;
            for (const auto& file : _drawings.List(folder))
                if (file.ends_with(".svg") && HasRig(folder, Stem(file))) all.push_back(folder + ("/" + Stem(file)));
            if (!all.empty()) Figures(folder, all);
        }
    }

    // Each group on its own, as many at a time as there are cores.
    void Render(const std::filesystem::path& cache) {
        std::filesystem::create_directories(cache);
        _pages.resize(_groups.size());
        std::vector<std::string> errors(_groups.size());
        // The largest first, so that no core waits long for the last one.
        std::vector<std::size_t> order(_groups.size());
        for (std::size_t i = 0; i < order.size(); i++) order[i] = i;
        std::stable_sort(order.begin(), order.end(),
                         [&](auto a, auto b) { return _groups[a].pictures.size() > _groups[b].pictures.size(); });
        std::atomic<std::size_t> next = 0;
        std::vector<std::thread> crew;
        for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); i++)
            crew.emplace_back([&] {
                for (std::size_t at; (at = next++) < order.size();) try {
                        _pages[order[at]] = Paint(_groups[order[at]], cache);
                    } catch (const std::exception& e) {
                        errors[order[at]] = e.what();
                    }
            });
        for (auto& worker : crew) worker.join();
        std::string all;
        for (const auto& e : errors)
            if (!e.empty()) all += (all.empty() ? "" : "\n") + e;
        if (!all.empty()) throw std::runtime_error(all);

        // Several builds share the cache, so what one of them does not need stays for a while.
        std::set<std::string> used;
        for (const auto& group : _groups) used.insert(CacheName(group));
        const auto now = std::filesystem::file_time_type::clock::now();
        std::error_code gone;  // another build may clear up too
        for (const auto& entry : std::filesystem::directory_iterator(cache))
            if (used.contains(entry.path().filename().string()))
                std::filesystem::last_write_time(entry.path(), now, gone);
            else if (const auto time = entry.last_write_time(gone); !gone && now - time > std::chrono::hours(48))
                std::filesystem::remove(entry.path(), gone);
    }

    void Write(Bundle& bundle) {
        std::vector<int> first;
        std::string scales;  // pixels a unit, a byte for each page
        for (std::size_t group = 0; group < _pages.size(); group++) {
            first.push_back(int(scales.size()));
            for (const auto& png : _pages[group].png) {
                bundle.Add("Art/Pages/" + std::to_string(scales.size()) + ".png", png);
                scales += char(_groups[group].scale);
            }
        }
        bundle.Add("Art/PageScales.bin", std::move(scales));
        for (auto& [group, pending] : _pending)
            Place(_sheets[pending.sheet].sprites[pending.sprite], pending, _pages[group].places[pending.picture],
                  first[group]);
        for (auto& [group, figure] : _figures) {
            figure.Place(_pages[group], first[group]);
            PackWriter write;
            write(figure.rig);
            bundle.Add("Art/Rigs/" + figure.name + ".rig", std::move(write.Out));
        }
        Name();
        PackWriter write;
        write(_sheets, _names);
        bundle.Add("Art/Index.bin", std::move(write.Out));
    }

private:
    struct Pending {  // a picture that is not rendered yet
        std::size_t sheet, sprite, picture;
        Rect box;     // the viewBox
        bool origin;  // its pivot is the drawing's origin, not its middle
    };

    // On pages of their own, or only lent to others.
    static bool IsApart(const std::string& path) {
        return path == "ui/digits.svg" || path == "ui/logo.svg" || path == "ui/popups.svg" ||
               path == "ui/popup-words.svg" || IsUiOfTheStart(path);
    }

    // All that the main scene and the title ask of "ui", so that the start does not read that large page.
    static bool IsUiOfTheStart(const std::string& path) {
        return path.starts_with("ui/button-") || path == "ui/board.svg" || path == "ui/loading.svg";
    }
    std::vector<std::string> UiOfTheStart() {
        std::vector<std::string> paths;
        for (const auto& file : _drawings.List("ui"))
            if (IsUiOfTheStart("ui/" + file)) paths.push_back("ui/" + file);
        return paths;
    }

    static std::string Stem(const std::string& file) { return file.substr(0, file.rfind('.')); }

    Group& NewGroup(std::string name, int scale = 2) {
        _groups.push_back({std::move(name), scale, {}, {}});
        return _groups.back();
    }

    static Group::File FileOf(std::string svg, std::string_view viewBox) {
        const auto box = Words(viewBox);
        return {std::move(svg), std::stod(box.at(0)), std::stod(box.at(1)), std::stod(box.at(2)), std::stod(box.at(3))};
    }

    void Add(const std::string& sheet, const std::string& name, Group::Picture picture, bool origin = false) {
        if (_sheets.empty() || _sheets.back().name != sheet) _sheets.push_back({sheet, {}});
        Group& group = _groups.back();
        const auto [left, top, right, bottom] = picture.slice;
        const Sprite sprite{
            .name = name, .scale = float(group.scale), .left = left, .top = top, .right = right, .bottom = bottom};
        const auto& file = group.files[std::size_t(picture.file)];
        _pending.emplace_back(_groups.size() - 1,
                              Pending{_sheets.size() - 1,
                                      _sheets.back().sprites.size(),
                                      group.pictures.size(),
                                      {float(file.left), float(file.top), float(file.width), float(file.height)},
                                      origin});
        _sheets.back().sprites.push_back(sprite);
        group.pictures.push_back(std::move(picture));
    }

    // A file is one picture, or one for each of its groups when all have names.
    void Pictures(const std::string& groupName, const std::vector<std::string>& folders, int scale, bool trim,
                  bool origin = false) {
        Group& group = NewGroup(groupName, scale);
        std::vector<std::string> paths;
        for (const auto& folder : folders) {
            if (folder.ends_with(".svg") && _drawings.Exists(folder)) paths.push_back(folder);
            for (const auto& file : folder.ends_with(".svg") ? std::vector<std::string>{} : _drawings.List(folder))
                if (const std::string path = folder + "/" + file; file.ends_with(".svg") && !IsApart(path))
                    paths.push_back(path);
        }
        for (const auto& path : paths) {
            const auto svg = _drawings.Source(path);
            pugi::xml_document scratch;
            std::vector<pugi::xml_node> elements;
            bool named = true;
            for (const auto& element : svg.children()) {
                if (element.type() != pugi::node_element) continue;
                elements.push_back(_drawings.Copy(element, scratch));
                named = named && element.attribute("id");
            }
            const std::string viewBox = svg.attribute("viewBox").value();
            std::array<float, 4> slice{};
            const auto borders = Words(svg.attribute("data-slice").value());
            for (std::size_t i = 0; i < std::min(slice.size(), borders.size()); i++) slice[i] = std::stof(borders[i]);
            const int file = int(group.files.size());
            group.files.push_back(FileOf(_drawings.File(elements, viewBox, svg.attribute("class").value()), viewBox));
            const auto edge = (trim || named) && borders.empty() ? Group::Edge::Trimmed : Group::Edge::Whole;
            if (!named) {
                Add(Stem(path), path.substr(path.rfind('/') + 1, path.rfind('.') - path.rfind('/') - 1),
                    {file, "", edge, slice}, origin);
                continue;
            }
            for (const auto& element : elements) {
                const std::string id = element.attribute("id").value();
                Add(Stem(path), id, {file, id, edge, slice}, origin);
            }
        }
    }

    // A chip's place in its sheet is its number.
    void Tiles(const std::string& path) {
        pugi::xml_document scratch;
        auto chips = ChipSet(_drawings, path + ".svg", scratch);
        Group& group = NewGroup(path);
        const std::string look = _drawings.Source(path + ".svg").attribute("class").value();
        for (int number = 0; number <= chips.rbegin()->first; number++) {
            auto chip = chips.contains(number) ? chips[number] : chips[0];
            group.files.push_back(FileOf(_drawings.File({chip}, "0 0 90 90", look), "0 0 90 90"));
            Add(path, path.substr(path.find('/') + 1) + "_" + std::to_string(number),
                {int(group.files.size()) - 1, "", Group::Edge::Tile});
        }
    }

    // What lies behind the face, each face, and what lies before it; all have the same size.
    void Portrait(const std::string& path) {
        const auto svg = _drawings.Source(path + ".svg");
        const std::string viewBox = svg.attribute("viewBox").value(), look = svg.attribute("class").value();
        Group& group = NewGroup(path, 1);
        const auto add = [&](const std::string& name, const std::vector<pugi::xml_node>& elements) {
            if (elements.empty()) return;
            group.files.push_back(FileOf(_drawings.File(elements, viewBox, look), viewBox));
            Add(path, name, {int(group.files.size()) - 1, "", Group::Edge::Trimmed});
        };
        pugi::xml_document scratch;
        std::vector<pugi::xml_node> layers[2];
        pugi::xml_node frame;
        for (const auto& element : svg.children("g"))
            if (std::string_view(element.attribute("id").value()) == "face")
                frame = element;
            else
                layers[frame ? 1 : 0].push_back(_drawings.Copy(element, scratch));
        add("back", layers[0]);
        for (const auto& [state, parts] : _drawings.Data("portraits/faces.json").items()) {
            std::vector<pugi::xml_node> face;
            for (const auto& part : _drawings.Face(frame, state)) face.push_back(_drawings.Copy(part, scratch));
            if (state != "00") add(state == "blink" ? "01_1" : state, face);  // "00" is "01", blinking
        }
        add("front", layers[1]);
    }

    bool HasRig(const std::string& folder, std::string name) {
        if (!_drawings.Exists(folder + "/rig.json")) return false;
        const OrderedJson& rigs = _drawings.Data(folder + "/rig.json");
        if (rigs.contains("motions")) return true;
        while (!rigs.contains(name) && name.find('_') != name.npos) name.erase(name.rfind('_'));
        return rigs.contains(name);
    }

    void Figures(const std::string& groupName, const std::vector<std::string>& paths) {
        Group& group = NewGroup(groupName);
        for (const auto& path : paths) {
            try {
                Figure figure = ReadFigure(_drawings, path, group);
                if (!figure.pieces.empty()) _figures.emplace_back(_groups.size() - 1, std::move(figure));
            } catch (const OrderedJson::exception& e) {
                throw std::runtime_error("the rig of " + path + ": " + e.what());
            }
        }
        if (group.pictures.empty()) _groups.pop_back();  // a family that only lends its motions
    }

    // One of each of the cast, named by its number.
    void Stills(const std::string& kind, const std::string& sheet, std::size_t digits, const std::string& part) {
        Group& group = NewGroup(kind + " stills");
        for (const auto& [number, actor] : _drawings.Data("actors/cast.json").at(kind).items()) {
            group.files.push_back(Still(_drawings, "actors/" + actor.get<std::string>(), part));
            Add(Lower(sheet), std::string(digits - std::min(digits, number.size()), '0') + number,
                {int(group.files.size()) - 1, ""});
        }
    }

    // A trap at rest, as dialogs show it.
    void TrapSigns() {
        Group& group = NewGroup("trap signs");
        pugi::xml_document scratch;
        for (const auto& file : _drawings.List("objects")) {
            if (!file.starts_with("trap_") || !file.ends_with(".svg")) continue;
            const auto svg = _drawings.Source("objects/" + file);
            const std::string viewBox = svg.attribute("viewBox").value();
            const auto sign = _drawings.Copy(svg.find_child_by_attribute("id", "off"), scratch);
            group.files.push_back(FileOf(_drawings.File({sign}, viewBox), viewBox));
            Add("images/trap", Stem(file), {int(group.files.size()) - 1, ""});
        }
    }

    static void Place(Sprite& sprite, const Pending& p, const Placed& placed, int firstPage) {
        const Rect box = p.box, area = placed.area;
        sprite.texture = firstPage + placed.page;
        sprite.region = placed.region;
        sprite.opaque = placed.opaque;
        sprite.size = box.Size();
        sprite.trim = {area.x - box.x, box.Top() - area.Top(), area.w, area.h};
        if (p.origin) sprite.pivot = {-box.x / box.w, box.Top() / box.h};
    }

    // The game's own names, from names.json and the cast.
    void Name() {
        const OrderedJson& names = _drawings.Data("names.json");
        for (const auto& [sheet, members] : names.at("sheets").items()) {
            SpriteSheet made{Lower(sheet), {}};
            for (const auto& [name, path] : members.items()) {
                const auto found = std::find_if(_sheets.begin(), _sheets.end(),
                                                [&](const auto& s) { return s.name == path.get<std::string>(); });
                if (found == _sheets.end())
                    throw std::runtime_error("names.json: " + sheet + " asks for " + path.get<std::string>() +
                                             ", which nobody drew");
                made.sprites.push_back(found->sprites.front());
                made.sprites.back().name = name;
            }
            _sheets.push_back(std::move(made));
        }
        std::set<std::string> paths;
        for (const auto& sheet : _sheets) {
            paths.insert(sheet.name);
            for (const auto& sprite : sheet.sprites) paths.insert(sheet.name + "/" + Lower(sprite.name));
        }
        for (const auto& [group, figure] : _figures) paths.insert(figure.name);
        for (const auto& row : names.at("names")) {
            const std::string from = row.at(0), to = row.at(1);
            const auto star = from.find('*');
            for (const auto& path : paths) {
                if (star == from.npos ? path != from
                                      : !path.starts_with(from.substr(0, star)) || path.find('/', star) != path.npos)
                    continue;
                std::string name = to;
                if (const auto at = name.find('*'); at != name.npos && star != from.npos)
                    name.replace(at, 1, path.substr(star));
                _names.emplace_back(Lower(name), path);
            }
        }
        for (const auto& [kind, cast] : _drawings.Data("actors/cast.json").items())
            for (const auto& [number, actor] : cast.items()) {
                const std::string path = "actors/" + actor.get<std::string>();
                if (!paths.contains(path))
                    throw std::runtime_error("actors/cast.json: " + kind + " " + number + " is " + path +
                                             ", which nobody drew");
                const auto nameOf = kind == "player" ? BundlePath::GetPlayerCharacter
                                    : kind == "npc"  ? BundlePath::GetNpcCharacter
                                                     : BundlePath::GetEnemyCharacter;
                _names.emplace_back(Lower(nameOf(std::stoi(number))), path);
            }
    }

    // An enemy dies, and draws what it drops, when its flinch is over. Replays need this order to stay.
    void CheckFlinches() {
        constexpr int kFlinch = 11;
        std::set<std::string> fighters;
        for (const char* kind : {"player", "enemy"})
            for (const auto& actor : _drawings.Data("actors/cast.json").at(kind))
                fighters.insert("actors/" + actor.get<std::string>());
        for (const auto& [group, figure] : _figures) {
            const int flinch = figure.rig.FindMotion("damage");
            if (fighters.contains(figure.name) &&
                (flinch < 0 || figure.rig.motions[std::size_t(flinch)].length != kFlinch))
                throw std::runtime_error(figure.name + ": the motion damage must last " + std::to_string(kFlinch) +
                                         " frames, as everybody's does");
        }
    }

    Drawings _drawings;
    std::vector<Group> _groups;
    std::vector<Pages> _pages;
    std::vector<SpriteSheet> _sheets;
    std::vector<std::pair<std::size_t, Pending>> _pending;  // with their groups
    std::vector<std::pair<std::size_t, Figure>> _figures;
    std::vector<std::pair<std::string, std::string>> _names;
};

}  // namespace

void PackArt(const std::filesystem::path& art, const std::filesystem::path& cache, Bundle& bundle) {
    Packer packer(art);
    packer.Collect();
    packer.Render(cache);
    packer.Write(bundle);
}

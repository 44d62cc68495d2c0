#include "figure.h"

#include <algorithm>
#include <set>
#include <stdexcept>

using pelmora::engine::Matrix;
using pelmora::engine::PuppetRig;

namespace {

constexpr const char* kViews[] = {"front", "side", "back"};
// Wide enough for what flies out of a figure's own box.
constexpr const char* kBox = "-600 -900 1320 1800";

std::string Folder(const std::string& path) {
    return path.substr(0, path.rfind('/'));
}

// The figure itself, then the one that its rig names in "from", and so on.
std::vector<std::string> Family(Drawings& drawings, std::string path) {
    std::vector<std::string> all;
    while (!path.empty()) {
        if (std::find(all.begin(), all.end(), path) != all.end())
            throw std::runtime_error(path + ": its family goes round in a circle");
        all.push_back(path);
        const OrderedJson& rig = drawings.Data(path + "/rig.json");
        path = rig.contains("from") ? Folder(path) + "/" + rig["from"].get<std::string>() : "";
    }
    return all;
}

using Parts = std::vector<std::pair<std::string, pugi::xml_node>>;

// What is inherited is repainted; own groups replace those of their name or lie on top.
Parts Drawn(Drawings& drawings, const std::vector<std::string>& family, std::string view, pugi::xml_document& into) {
    if (std::none_of(family.begin(), family.end(),
                     [&](const auto& f) { return drawings.Exists(f + "/" + view + ".svg"); }))
        view = "front";  // round bodies need no other
    Parts parts;
    for (auto member = family.rbegin(); member != family.rend(); ++member) {
        const std::string swap = drawings.Data(*member + "/rig.json").value("swap", "");
        for (auto& [name, group] : parts) {
            group = into.append_copy(group);
            Recolour(group, swap);
        }
        if (!drawings.Exists(*member + "/" + view + ".svg")) continue;
        for (const auto& group : drawings.Source(*member + "/" + view + ".svg").children()) {
            const std::string name = group.attribute("id").value();
            if (group.type() != pugi::node_element) continue;
            const auto copy = drawings.Copy(group, into);
            const auto same = std::find_if(parts.begin(), parts.end(), [&](const auto& p) { return p.first == name; });
            same == parts.end() ? void(parts.emplace_back(name, copy)) : void(same->second = copy);
        }
    }
    return parts;
}

// "translate(36 106) rotate(-14)": where a worn thing is held.
Matrix Transform(const std::string& text) {
    Matrix all;
    for (std::size_t at = 0; (at = text.find_first_not_of(" ,", at)) != text.npos;) {
        const auto open = text.find('(', at), close = text.find(')', at);
        if (open == text.npos || close == text.npos) throw std::runtime_error("transform=\"" + text + "\"");
        const std::string name = text.substr(at, open - at);
        std::string inside = text.substr(open + 1, close - open - 1);
        std::replace(inside.begin(), inside.end(), ',', ' ');
        std::vector<float> v;
        for (const auto& word : Words(inside)) v.push_back(std::stof(word));
        const auto number = [&](std::size_t i, float other) { return i < v.size() ? v[i] : other; };
        if (name == "translate") {
            all = all * Matrix{1, 0, 0, 1, number(0, 0), number(1, 0)};
        } else if (name == "scale") {
            all = all * Matrix{number(0, 1), 0, 0, number(1, number(0, 1))};
        } else if (name == "rotate") {
            const float turn = number(0, 0) * 0.0174532925f, c = std::cos(turn), s = std::sin(turn), x = number(1, 0),
                        y = number(2, 0);
            all = all * Matrix{1, 0, 0, 1, x, y} * Matrix{c, s, -s, c} * Matrix{1, 0, 0, 1, -x, -y};
        } else {
            throw std::runtime_error("transform=\"" + text + "\" holds more than translate, rotate and scale");
        }
        at = close + 1;
    }
    return all;
}

Vec2 Point(const OrderedJson& json) {
    return {json.at(0), json.at(1)};
}
PuppetRig::Shift ShiftOf(const OrderedJson& json) {
    return {json.at(0), json.at(1), json.size() > 2 ? json[2].get<float>() : 1};
}

PuppetRig::Key KeyOf(const OrderedJson& json) {
    PuppetRig::Key key;
    float* const values[] = {&key.frame,       &key.pose.turn,   &key.pose.x,      &key.pose.y,
                             &key.pose.scaleX, &key.pose.scaleY, &key.pose.opacity};
    if (json.empty() || json.size() > std::size(values))
        throw std::runtime_error("a key of " + std::to_string(json.size()) + " numbers");
    for (std::size_t i = 0; i < json.size(); i++) *values[i] = json[i];  // a short key ends in rest values
    return key;
}

}  // namespace

Figure ReadFigure(Drawings& drawings, const std::string& path, Group& group) {
    // An object is one file; its folder's rig.json holds one rig for all, or rigs by the beginning of their names.
    const bool single = drawings.Exists(path + ".svg");
    std::vector<std::string> family;
    OrderedJson json;
    if (single) {
        const OrderedJson& all = drawings.Data(Folder(path) + "/rig.json");
        std::string name = path.substr(path.rfind('/') + 1);
        while (!all.contains(name) && name.find('_') != name.npos) name.erase(name.rfind('_'));
        json = all.contains("motions") ? all : all.at(name);
    } else {
        family = Family(drawings, path);
        for (auto member = family.rbegin(); member != family.rend(); ++member)
            json.merge_patch(drawings.Data(*member + "/rig.json"));
    }

    Figure out{path, {}, {}};
    PuppetRig& rig = out.rig;
    const Vec2 feet = Point(json.at("feet"));
    rig.turns = json.value("turns", 0.f);
    float height = 0;

    pugi::xml_document scratch;
    Parts drawn[3];
    std::set<std::string> names;
    for (int v = 0; v < 3; v++) {
        if (single) {
            for (const auto& element : drawings.Source(path + ".svg").children("g"))
                drawn[v].emplace_back(element.attribute("id").value(), drawings.Copy(element, scratch));
        } else {
            drawn[v] = Drawn(drawings, family, kViews[v], scratch);
        }
        for (const auto& [name, element] : drawn[v]) names.insert(name);
    }
    // Where the game puts a figure is half a cell above its feet; one that fills two cells by two stands a little
    // higher.
    height = feet.y > 200 ? 68 : 45;
    rig.origin = {feet.x, feet.y - height};

    // Parents first.
    const OrderedJson parts = json.value("parts", OrderedJson::object());
    for (const auto& [name, about] : parts.items()) names.insert(name);
    const auto add = [&](const auto& self, const std::string& name, int depth) -> int {
        if (const int known = rig.FindPart(name); known >= 0) return known;
        if (depth > 20) throw std::runtime_error(path + ": part " + name + " hangs on itself");
        const OrderedJson& about = parts.contains(name) ? parts[name] : OrderedJson::object();
        const int parent = about.contains("on") ? self(self, about["on"], depth + 1) : -1;
        rig.parts.push_back(name);
        rig.parents.push_back(parent);
        return int(rig.parts.size()) - 1;
    };
    for (const auto& name : names) add(add, name, 0);

    for (int v = 0; v < 3; v++) {
        auto& view = rig.views[std::size_t(v)];
        const OrderedJson own = json.value(kViews[v], OrderedJson::object());
        for (const auto& [name, about] : own.items())
            if (about.contains("on")) throw std::runtime_error(path + ": " + name + " hangs on one part in all views");
        for (const auto& name : rig.parts) {
            OrderedJson about = parts.value(name, OrderedJson::object());
            about.update(own.value(name, OrderedJson::object()));
            PuppetRig::Part part;
            part.pivot = about.contains("pivot") ? Point(about["pivot"]) : feet;
            part.opacity = about.value("opacity", 1.f);
            const std::string show = about.value("show", "");
            part.shown = show == "never"      ? PuppetRig::Shown::Never
                         : show == "straight" ? PuppetRig::Shown::Straight
                         : show == "diagonal" ? PuppetRig::Shown::Diagonal
                                              : PuppetRig::Shown::Always;
            if (about.contains("shift")) part.shift = ShiftOf(about["shift"]);
            if (const OrderedJson turned =
                    json.value("diagonal", OrderedJson::object()).value(kViews[v], OrderedJson::object());
                turned.contains(name))
                part.diagonal = ShiftOf(turned[name]);
            view.parts.push_back(part);
        }
        std::vector<pugi::xml_node> layers;
        const int file = int(group.files.size());
        for (auto& [name, element] : drawn[v]) {
            PuppetRig::Piece piece;
            piece.part = rig.FindPart(name);
            OrderedJson about = parts.value(name, OrderedJson::object());
            about.update(own.value(name, OrderedJson::object()));
            if (about.contains("slot")) {
                piece.slot = true;
                piece.slotPlace = Transform(element.attribute("transform").value());
            } else {
                const std::string id = "p" + std::to_string(layers.size());
                element.remove_attribute("id");
                element.append_attribute("id") = id.c_str();
                layers.push_back(element);
                out.pieces.push_back({v, int(view.pieces.size()), int(group.pictures.size())});
                group.pictures.push_back({file, id});
            }
            view.pieces.push_back(piece);
        }
        const auto box = Words(kBox);
        try {
            group.files.push_back({drawings.File(layers, kBox), std::stod(box[0]), std::stod(box[1]), std::stod(box[2]),
                                   std::stod(box[3])});
        } catch (const std::exception& e) {
            throw std::runtime_error(path + ": " + e.what());
        }
    }

    for (const auto& [name, about] : json.at("motions").items()) {
        PuppetRig::Motion motion{name, about.at("length"), about.value("loop", false), {}};
        for (int v = 0; v < 3; v++) {
            OrderedJson keys = about.value("keys", OrderedJson::object());
            keys.update(about.value(kViews[v], OrderedJson::object()));
            for (const auto& [part, list] : keys.items()) {
                const int found = rig.FindPart(part);
                if (found < 0) throw std::runtime_error(path + ": motion " + name + " moves the unknown part " + part);
                motion.tracks[std::size_t(v)].push_back({found, int(rig.keys.size()), int(list.size())});
                try {
                    for (const auto& key : list) rig.keys.push_back(KeyOf(key));
                } catch (const std::exception& e) {
                    throw std::runtime_error(path + ": motion " + name + ", part " + part + ": " + e.what());
                }
            }
        }
        if (name == "idle")
            rig.motions.insert(rig.motions.begin(), motion);
        else
            rig.motions.push_back(std::move(motion));
    }
    rig.Check();
    return out;
}

void Figure::Place(const Pages& pages, int firstPage) {
    for (const auto& p : pieces) {
        const Placed& placed = pages.places[std::size_t(p.picture)];
        auto& sprite = rig.views[std::size_t(p.view)].pieces[std::size_t(p.piece)].sprite;
        sprite.texture = firstPage + placed.page;
        sprite.region = placed.region;
        sprite.size = {placed.area.w, placed.area.h};
        sprite.trim = {0, 0, placed.area.w, placed.area.h};
        sprite.pivot = {-placed.area.x / placed.area.w, placed.area.Top() / placed.area.h};  // the drawing's own origin
    }
}

Group::File Still(Drawings& drawings, const std::string& path, const std::string& part) {
    Group unused;
    const PuppetRig rig = ReadFigure(drawings, path, unused).rig;
    const auto placed = rig.At(rig.motions[0], 0, pelmora::engine::PuppetView::Front, false);
    const int root = part.empty() ? -1 : rig.FindPart(part);
    const auto shown = [&](int at) {
        while (at >= 0 && at != root) at = rig.parents[std::size_t(at)];
        return at == root;
    };
    pugi::xml_document scratch;
    std::vector<pugi::xml_node> elements;
    const auto& pieces = rig.views[0].pieces;
    const Parts drawn = Drawn(drawings, Family(drawings, path), "front", scratch);
    for (std::size_t i = 0; i < pieces.size(); i++) {
        const auto& at = placed[std::size_t(pieces[i].part)];
        if (at.opacity <= 0 || pieces[i].slot || !shown(pieces[i].part)) continue;
        auto group = scratch.append_child("g");
        char transform[128];
        std::snprintf(transform, sizeof transform, "matrix(%g %g %g %g %g %g)", at.place.a, at.place.b, at.place.c,
                      at.place.d, at.place.x0, at.place.y0);
        group.append_attribute("transform") = transform;
        group.append_attribute("opacity") = at.opacity;
        group.append_copy(drawn[i].second).remove_attribute("id");
        elements.push_back(group);
    }
    const bool large = rig.origin.y > 150;
    // Heads are all alike; hats, blades and glows reach a little beyond a figure's own box.
    const std::string box = root >= 0 ? "12 -4 96 96" : large ? "-2 -8 244 260" : "-3 -4 126 147";
    const auto sides = Words(box);
    return {drawings.File(elements, box), std::stod(sides[0]), std::stod(sides[1]), std::stod(sides[2]),
            std::stod(sides[3])};
}

#include "drawing.h"

#include <algorithm>
#include <fstream>
#include <set>
#include <sstream>
#include <stdexcept>

namespace {

std::string Read(const std::filesystem::path& path) {
    std::ifstream in(path, std::ios::binary);
    if (!in) throw std::runtime_error(path.string() + " is missing");
    return {std::istreambuf_iterator<char>(in), {}};
}

std::string Number(double v) {
    char text[32];
    std::snprintf(text, sizeof text, "%.6g", v);
    return text;
}

// "sky:ember bone:tide": what takes the place of what.
std::map<std::string, std::string, std::less<>> Pairs(std::string_view swap) {
    std::map<std::string, std::string, std::less<>> pairs;
    for (const auto& pair : Words(swap)) pairs[pair.substr(0, pair.find(':'))] = pair.substr(pair.find(':') + 1);
    return pairs;
}

std::string Translated(double x, double y) {
    return "translate(" + Number(x) + " " + Number(y) + ")";
}

}  // namespace

std::vector<std::string> Words(std::string_view text) {
    std::istringstream in{std::string(text)};
    return {std::istream_iterator<std::string>(in), {}};
}

Drawings::Drawings(std::filesystem::path root) : _root(std::move(root)) {
    _paints = Paints();
}

pugi::xml_node Drawings::Source(const std::string& path) {
    auto [found, fresh] = _sources.try_emplace(path);
    if (fresh) {
        const std::string text = Read(_root / path);
        const auto result = found->second.load_buffer(text.data(), text.size());
        if (!result) {
            const auto line = std::count(text.begin(), text.begin() + result.offset, '\n') + 1;
            throw std::runtime_error(path + ":" + std::to_string(line) + ": " + result.description());
        }
    }
    return found->second.document_element();
}

const OrderedJson& Drawings::Data(const std::string& path) {
    auto [found, fresh] = _data.try_emplace(path);
    if (fresh) {
        try {
            found->second = OrderedJson::parse(Read(_root / path));
        } catch (const OrderedJson::exception& e) {
            throw std::runtime_error(path + ": " + e.what());
        }
    }
    return found->second;
}

std::vector<std::string> Drawings::List(const std::string& folder) const {
    std::set<std::string> names;
    if (Exists(folder))
        for (const auto& entry : std::filesystem::directory_iterator(_root / folder))
            names.insert(entry.path().filename().string());
    return {names.begin(), names.end()};
}

// The paints and classes that every picture gets: url(#sky) for round forms, url(#sky-flat) for boards, and so on.
std::string Drawings::Paints() {
    const OrderedJson& colours = Data("palette.json");
    std::ostringstream out, css;
    css << Read(_root / "style.css");
    const auto paint = [&](const char* kind, const std::string& name, const char* place,
                           const std::vector<std::string>& stops) {
        out << '<' << kind << "Gradient id=\"" << name << "\" " << place << '>';
        for (const auto& stop : stops) {
            const auto words = Words(stop);
            out << "<stop offset=\"" << words.at(0) << "\" stop-color=\"" << words.at(1) << "\"/>";
        }
        out << "</" << kind << "Gradient>";
    };
    for (const auto& [name, tones] : colours.at("ramps").items()) {
        const std::string light = tones[0], base = tones[1], shade = tones[2];
        const auto stops = [&](double a, double b) {
            return std::vector<std::string>{"0 " + light, Number(a) + " " + base, Number(b) + " " + base,
                                            Number(b + .03) + " " + shade};
        };
        paint("radial", name, "cx=\".5\" cy=\".12\" r=\".95\"", stops(.45, .77));
        paint("linear", name + "-flat", "x2=\"0\" y2=\"1\"", stops(.3, .7));
        for (const auto& [tone, colour] : {std::pair{"light", light}, {"base", base}, {"shade", shade}})
            css << '.' << name << '-' << tone << "{fill:" << colour << "}." << name << '-' << tone
                << "-line{stroke:" << colour << '}';
    }
    for (const auto& [name, stops] : colours.at("flames").items())
        paint("radial", name, "cx=\".5\" cy=\".75\" r=\".8\"", stops);
    for (const auto& [name, stops] : colours.at("glows").items()) paint("radial", name, "", stops);
    for (const auto& [name, stops] : colours.at("skies").items()) paint("linear", name, "x2=\"0\" y2=\"1\"", stops);
    for (const auto& [stage, shades] : colours.at("stages").items()) {
        const auto words = Words(shades.get<std::string>());
        const std::string inside = stage == "normal" ? "" : "." + stage + " ";
        for (std::size_t i = 0; i < words.size(); i++) {
            const std::string name = colours.at("stage colours").at(i);
            const bool line = name == "kerb" || name == "ripple" || name == "foam";
            css << inside << '.' << name << '{' << (line ? "stroke:" : "fill:") << words[i] << '}';
            if (name == "slab-gap") css << inside << ".crack{stroke:" << words[i] << '}';
        }
    }
    return "<defs>" + out.str() + "<style>" + css.str() + "</style></defs>";
}

std::string Drawings::File(const std::vector<pugi::xml_node>& elements, std::string_view viewBox,
                           std::string_view look) {
    const auto box = Words(viewBox);
    std::ostringstream out;
    out << "<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"" << viewBox << "\" width=\"" << box.at(2)
        << "\" height=\"" << box.at(3) << "\" class=\"" << look << "\">" << _paints;
    for (const auto& element : elements) element.print(out, "", pugi::format_raw);
    out << "</svg>";
    const std::string svg = out.str();
    for (auto at = svg.find("url(#"); at != svg.npos; at = svg.find("url(#", at + 1)) {
        const auto paint = svg.substr(at + 5, svg.find(')', at) - at - 5);
        if (svg.find("id=\"" + paint + "\"") == svg.npos)
            throw std::runtime_error("art/palette.json has no colour " + paint);
    }
    return svg;
}

pugi::xml_node Drawings::Copy(pugi::xml_node from, pugi::xml_node into) {
    const std::string_view name = from.name();
    if (name == "art" || name == "letters") {
        auto group = into.append_child("g");
        name == "art" ? Art(from, group) : Letters(from, group);
        return group;
    }
    if (name.empty()) return into.append_copy(from);  // text
    auto copy = into.append_child(from.name());
    for (const auto& a : from.attributes()) copy.append_attribute(a.name()) = a.value();
    for (const auto& child : from.children()) Copy(child, copy);
    return copy;
}

std::vector<pugi::xml_node> Drawings::Face(pugi::xml_node frame, const std::string& state) {
    const auto other = Pairs(frame.attribute("swap").value());
    std::vector<pugi::xml_node> parts;
    for (auto part : Words(Data("portraits/faces.json").at(state).get<std::string>())) {
        if (const auto found = other.find(part); found != other.end()) part = found->second;
        parts.push_back(Source("portraits/faces.svg").find_child_by_attribute("id", part.c_str()));
        if (!parts.back()) throw std::runtime_error("portraits/faces.svg draws no \"" + part + "\"");
    }
    return parts;
}

void Drawings::Art(pugi::xml_node element, pugi::xml_node group) {
    const std::string path = element.attribute("src").value();
    const auto svg = Source(path);
    const auto box = Words(svg.attribute("viewBox").value());
    const double left = std::stod(box.at(0)), top = std::stod(box.at(1)), width = std::stod(box.at(2));
    const double scale = element.attribute("width").as_double(width) / width;
    group.append_attribute("transform") =
        (Translated(element.attribute("x").as_double(), element.attribute("y").as_double()) + "scale(" + Number(scale) +
         ")" + Translated(-left, -top))
            .c_str();
    if (const auto look = svg.attribute("class")) group.append_attribute("class") = look.value();

    const auto wanted = Words(element.attribute("part").value());
    for (const auto& id : wanted)
        if (!svg.find_child_by_attribute("id", id.c_str()))
            throw std::runtime_error(path + " has no part \"" + id + "\"");
    for (const auto& child : svg.children()) {
        const std::string id = child.attribute("id").value();
        if (!wanted.empty() && std::find(wanted.begin(), wanted.end(), id) == wanted.end()) continue;
        auto copy = Copy(child, group);
        if (id == "face" && element.attribute("face"))
            for (const auto& part : Face(child, element.attribute("face").value())) Copy(part, copy);
    }
    // Ids name the parts of the drawing that is painted, not of what it borrows.
    struct : pugi::xml_tree_walker {
        bool for_each(pugi::xml_node& node) override { return node.remove_attribute("id"), true; }
    } unnamed;
    group.traverse(unnamed);
    Recolour(group, element.attribute("swap").value());
}

void Drawings::Letters(pugi::xml_node element, pugi::xml_node group) {
    const std::string text = element.attribute("text").value(), ramp = element.attribute("ramp").as_string("bone");
    const auto strokes = Source("ui/digits.svg");
    const OrderedJson& widths = Data("ui/digits.json");  // of 48 units
    std::vector<double> wide;
    double all = 0;
    for (const char c : text) {
        wide.push_back(48 * widths.value(std::string(1, c), .9) + element.attribute("gap").as_double());
        all += wide.back();
    }
    group.append_attribute("transform") =
        (Translated(element.attribute("x").as_double(), element.attribute("y").as_double()) + "scale(" +
         Number(element.attribute("size").as_double(64) / 64) + ")" + Translated(-all / 2, 0))
            .c_str();
    const std::pair<std::string, int> looks[] = {{"letter-edge", 0},
                                                 {"letter " + ramp + "-shade-line", 3},
                                                 {"letter " + ramp + "-base-line", 0},
                                                 {"letter-lit " + ramp + "-light-line", -2}};
    for (const auto& [look, down] : looks) {
        double x = 0;
        for (std::size_t i = 0; i < text.size(); i++) {
            const auto stroke = strokes.find_child_by_attribute("id", std::string(1, text[i]).c_str());
            if (!stroke) throw std::runtime_error("ui/digits.svg draws no \"" + std::string(1, text[i]) + "\"");
            auto path = group.append_child("path");
            path.append_attribute("d") = stroke.attribute("d").value();
            path.append_attribute("transform") = Translated(x + wide[i] / 2 - 24, down).c_str();
            path.append_attribute("class") = look.c_str();
            x += wide[i];
        }
    }
}

void Recolour(pugi::xml_node element, std::string_view swap) {
    const auto ramps = Pairs(swap);
    if (ramps.empty()) return;
    // The ramp's name stands before "-light", "-base" or "-shade" in a class, and after "#" in a paint.
    const auto other = [&](const std::string& word, std::size_t from, std::size_t to) {
        const auto found = ramps.find(std::string_view(word).substr(from, to - from));
        return found == ramps.end() ? word : word.substr(0, from) + found->second + word.substr(to);
    };
    struct Walker : pugi::xml_tree_walker {
        decltype(other)& swap;
        explicit Walker(decltype(other)& s) : swap(s) {}
        bool for_each(pugi::xml_node& node) override {
            if (auto fill = node.attribute("fill")) {
                const std::string paint = fill.value();
                if (paint.starts_with("url(#"))
                    fill = swap(paint, 5, std::min(paint.find("-flat)"), paint.size() - 1)).c_str();
            }
            if (auto look = node.attribute("class")) {
                std::string all;
                for (const auto& word : Words(look.value())) {
                    std::size_t dash = word.npos;
                    for (const char* tone : {"-light", "-base", "-shade"}) dash = std::min(dash, word.find(tone));
                    all += (all.empty() ? "" : " ") + (dash == word.npos ? word : swap(word, 0, dash));
                }
                look = all.c_str();
            }
            return true;
        }
    } walker(other);
    walker.for_each(element);
    element.traverse(walker);
}

#include "engine/templates.h"

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <fstream>
#include <pugixml.hpp>

#include "engine/engine.h"
#include "engine/layout.h"

namespace pelmora::engine {

namespace {

using NodeRef = std::shared_ptr<const TemplateNode>;
using AttributeList = std::vector<TemplateNode::Attribute>;

const std::string* FindIn(const AttributeList& list, std::string_view name) {
    for (const auto& a : list)
        if (a.Name == name) return &a.Value;
    return nullptr;
}
void Put(AttributeList& list, std::string_view name, std::string value) {
    for (auto& a : list)
        if (a.Name == name) return void(a.Value = std::move(value));
    list.push_back({std::string(name), std::move(value)});
}

bool IsWordCharacter(char c) {
    return std::isalnum((unsigned char)c) || c == '_';
}

}  // namespace

const std::string* TemplateNode::Find(std::string_view name) const {
    return FindIn(Attributes, name);
}

// ── reading

struct Templates::Source {
    struct File {
        std::string name, text;
        pugi::xml_document xml;
    };
    struct Shared {
        const File* file;
        pugi::xml_node node;
    };
    // The element that uses a part, as the part's body sees it.
    struct Use {
        std::string part, where;
        AttributeList given;
        std::vector<NodeRef> children;
        std::vector<std::string> taken;  // attributes that the body mentions
        bool slot = false;
    };
    std::vector<std::unique_ptr<File>> files;
    std::map<std::string, Shared, std::less<>> parts, styles;

    static std::string Where(const File& file, pugi::xml_node node) {
        const auto end =
            file.text.begin() + std::min<std::ptrdiff_t>(node.offset_debug(), std::ptrdiff_t(file.text.size()));
        return file.name + ":" + std::to_string(1 + std::count(file.text.begin(), end, '\n'));
    }

    File& Read(const std::string& path, const std::string& name) {
        auto& file = *files.emplace_back(std::make_unique<File>());
        file.name = name;
        std::ifstream in(path, std::ios::binary);
        if (!in) throw TemplateError("There is no view " + name);
        file.text.assign(std::istreambuf_iterator<char>(in), {});
        if (const auto result = file.xml.load_buffer(file.text.data(), file.text.size()); !result) {
            const auto line = 1 + std::count(file.text.begin(), file.text.begin() + result.offset, '\n');
            throw TemplateError(name + ":" + std::to_string(line) + ": " + result.description());
        }
        return file;
    }

    void AddShared(File& file) {
        for (const auto node : file.xml.first_child().children()) {
            if (node.type() != pugi::node_element) continue;
            auto& all = std::string_view(node.name()) == "style" ? styles : parts;
            if (!all.emplace(node.attribute("name").value(), Shared{&file, node}).second)
                throw TemplateError(Where(file, node) + ": there are two of the name " +
                                    node.attribute("name").value());
        }
    }

    static std::string Fill(std::string_view text, Use* use, const std::string& where) {
        std::string result;
        for (std::size_t i = 0; i < text.size(); i++) {
            if (text[i] != '$' || !use) {
                result += text[i];
                continue;
            }
            std::size_t end = i + 1;
            while (end < text.size() && IsWordCharacter(text[end])) end++;
            const auto name = text.substr(i + 1, end - i - 1);
            const auto* value = FindIn(use->given, name);
            if (!value)
                throw TemplateError(use->where + ": " + use->part + " needs the attribute " + std::string(name) + " (" +
                                    where + ")");
            use->taken.emplace_back(name);
            result += *value;
            i = end - 1;
        }
        return result;
    }

    std::shared_ptr<TemplateNode> Expand(const File& file, pugi::xml_node xml, Use* use) {
        auto node = std::make_shared<TemplateNode>();
        node->Kind = xml.name();
        node->Where = Where(file, xml);
        if (use) node->Where += ", in " + use->where;
        for (const auto a : xml.attributes()) {
            if (std::string_view(a.name()) == "style") continue;
            Put(node->Attributes, a.name(), Fill(a.value(), use, node->Where));
        }
        AddStyles(*node, Fill(xml.attribute("style").value(), use, node->Where));
        for (const auto child : xml.children()) {
            if (child.type() != pugi::node_element) continue;
            if (std::string_view(child.name()) != "slot") {
                node->Children.push_back(Expand(file, child, use));
            } else if (use) {
                use->slot = true;
                node->Children.insert(node->Children.end(), use->children.begin(), use->children.end());
            }
        }
        return std::isupper((unsigned char)node->Kind[0]) ? UsePart(std::move(*node)) : node;
    }

    void AddStyles(TemplateNode& node, const std::string& names) const {
        for (std::size_t start = 0; start < names.size();) {
            const auto end = std::min(names.find(' ', start), names.size());
            const auto style = styles.find(names.substr(start, end - start));
            if (style == styles.end())
                throw TemplateError(node.Where + ": there is no style " + names.substr(start, end - start));
            for (const auto a : style->second.node.attributes())
                if (std::string_view(a.name()) != "name" && !node.Find(a.name()))
                    node.Attributes.push_back({a.name(), a.value()});
            start = end + 1;
        }
    }

    std::shared_ptr<TemplateNode> UsePart(TemplateNode user) {
        const auto part = parts.find(user.Kind);
        if (part == parts.end()) throw TemplateError(user.Where + ": there is no part " + user.Kind);
        const auto& [file, xml] = part->second;
        Use use{user.Kind, user.Where, user.Attributes, std::move(user.Children), {}};
        for (const auto a : xml.attributes())
            if (!FindIn(use.given, a.name())) use.given.push_back({a.name(), a.value()});
        const auto body = xml.find_child([](pugi::xml_node n) { return n.type() == pugi::node_element; });
        if (!body) throw TemplateError(Where(*file, xml) + ": the part is empty");
        auto root = Expand(*file, body, &use);
        // Attributes that the body does not mention go to its outermost element.
        for (auto& a : user.Attributes)
            if (std::find(use.taken.begin(), use.taken.end(), a.Name) == use.taken.end()) {
                const auto* with = a.Name == "with" ? root->Find("with") : nullptr;
                Put(root->Attributes, a.Name, with ? *with + " " + a.Value : a.Value);
            }
        if (!use.slot) root->Children.insert(root->Children.end(), use.children.begin(), use.children.end());
        return root;
    }
};

Templates::Templates(std::string folder) : _folders{std::move(folder)}, _source(std::make_unique<Source>()) {
    AddEngineKinds();
    std::vector<std::string> shared;
    std::error_code missing;
    for (const auto& entry : std::filesystem::directory_iterator(_folders[0], missing))
        if (const auto name = entry.path().filename().string(); name.starts_with("parts") && name.ends_with(".xml"))
            shared.push_back(name);
    std::sort(shared.begin(), shared.end());
    for (const auto& name : shared) _source->AddShared(_source->Read(_folders[0] + "/" + name, name));
}
Templates::~Templates() = default;

bool Templates::Exists(std::string_view path) {
    return _source->parts.contains(path) || std::filesystem::exists(FileOf(path));
}

std::string Templates::FileOf(std::string_view path) const {
    for (const auto& folder : _folders)
        if (auto file = folder + "/" + std::string(path) + ".xml";
            std::filesystem::exists(file) || &folder == &_folders.back())
            return file;
    return {};
}

std::shared_ptr<const TemplateNode> Templates::Load(std::string_view path) {
    if (const auto known = _loaded.find(path); known != _loaded.end()) return known->second;
    const std::string name(path);
    NodeRef node;
    if (_source->parts.contains(path)) {
        node = _source->UsePart({name, name, {}, {}});
    } else {
        const auto& file = _source->Read(FileOf(path), name + ".xml");
        node = _source->Expand(file, file.xml.document_element(), nullptr);
    }
    return _loaded[name] = node;
}

// ── building

SceneObject& Templates::Create(std::string_view path, SceneObject& parent, const Prepare& prepare) {
    const auto node = Load(path);
    return Create(*node, parent, [&](SceneObject& object) {
        if (!node->Find("name")) object.SetName(std::string(path.substr(path.rfind('/') + 1)));
        if (prepare) prepare(object);
    });
}

SceneObject& Templates::Create(const TemplateNode& node, SceneObject& parent, const Prepare& prepare) {
    auto& object = parent.AddChild(node.Kind);
    object.SetActive(false);
    try {
        Build(node, object);
        if (prepare) prepare(object);
    } catch (...) {
        object.Destroy();
        throw;
    }
    const auto* active = node.Find("active");
    object.SetActive(!active || *active != "false");
    return object;
}

namespace {

// "88", "100%" or "100%-48": a share of the parent and a fixed length.
struct Length {
    float share = 0, fixed = 0;
};

bool Parse(std::string_view word, Length& length) {
    length = {};
    const char *at = word.data(), *end = at + word.size();
    while (at < end) {
        if (*at == '+') at++;
        float value = 0;
        const auto [next, error] = std::from_chars(at, end, value);
        if (error != std::errc()) return false;
        at = next;
        if (at < end && *at == '%') {
            length.share += value / 100;
            at++;
        } else {
            length.fixed += value;
        }
    }
    return true;
}

std::vector<std::string> Words(const std::string& text) {
    std::vector<std::string> words;
    for (std::size_t start = 0; start < text.size();) {
        const auto end = std::min(text.find(' ', start), text.size());
        if (end > start) words.push_back(text.substr(start, end - start));
        start = end + 1;
    }
    return words;
}

// Where an element stands. Places are written as on paper: y grows downward.
void Place(Element& e) {
    auto& rect = e.Object.AddComponent<RectTransform>();
    const auto at = e.Get("at", "fill");
    const auto has = [&](std::string_view word) { return at.find(word) != at.npos; };
    if (at != "fill" && !has("left") && !has("right") && !has("top") && !has("bottom") && at != "center")
        e.Fail("at=\"" + at + "\" is no place");
    const Vec2 side{has("left") ? 0 : has("right") ? 1 : .5f, has("bottom") ? 0 : has("top") ? 1 : .5f};
    Length size[2];
    const bool sized = e.Has("size");
    const auto words = Words(e.Get("size", at == "fill" ? "100% 100%" : "0 0"));
    if (words.size() != 2 || !Parse(words[0], size[0]) || !Parse(words[1], size[1]))
        e.Fail("size=\"" + e.Get("size") + "\" is not two lengths");
    const Vec2 share{size[0].share, size[1].share}, rest{1 - share.x, 1 - share.y};
    rect.SetPivot(e.Pair("pivot", side));
    rect.SetAnchors(side * rest, side * rest + share);
    rect.SetSizeDelta({size[0].fixed, size[1].fixed});
    const Vec2 pos = e.Pair("pos", {});
    rect.SetAnchoredPosition({pos.x, -pos.y});
    e.Object.SetLocalScale(e.Pair("scale", {1, 1}));
    e.Object.SetRotation(e.Number("turn", 0));

    // In a row or column, sizes are what the element asks for; without one it fills the row's height or the column's
    // width.
    const auto* parent = e.Object.Parent()->GetComponent<HorizontalOrVerticalLayoutGroup>();
    const bool loose = e.Flag("loose", false);
    if (!parent && !loose && !e.Has("grow")) return;
    auto& element = e.Object.AddComponent<LayoutElement>();
    element.IgnoreLayout = loose;
    const float grow = e.Number("grow", 0);
    for (const Axis axis : {Axis::X, Axis::Y}) {
        auto& wanted = axis == Axis::X ? element.Width : element.Height;
        const auto& length = size[int(axis)];
        const bool along = parent && parent->MainAxis() == axis;
        if (sized && length.fixed > 0 && length.share == 0) wanted.Min = wanted.Preferred = length.fixed;
        if (sized ? length.share > 0 || (length.fixed == 0 && !along) : !along) wanted.Flexible = 1;
        if (along && grow > 0) wanted.Flexible = grow;
    }
}

}  // namespace

void Templates::Build(const TemplateNode& node, SceneObject& object) {
    Element e(*this, node, object);
    if (e.Has("name")) object.SetName(e.Get("name"));
    Place(e);
    auto kinds = Words(e.Get("with"));
    kinds.insert(kinds.begin(), node.Kind);
    for (const auto& kind : kinds) {
        const auto builder = _builders.find(kind);
        if (builder == _builders.end()) e.Fail("there is nothing called " + kind);
        builder->second(e);
    }
    for (const auto& child : node.Children) {
        if (std::find(e._taken.begin(), e._taken.end(), child->Kind) != e._taken.end()) continue;
        auto& below = object.AddChild(child->Kind);
        Build(*child, below);
        if (const auto* active = child->Find("active"); active && *active == "false") below.SetActive(false);
    }
    e.Finish();
}

// ── what builders see

Element::Element(engine::Templates& templates, const TemplateNode& node, SceneObject& object)
    : Object(object), Templates(templates), Node(node), _read(node.Attributes.size()) {}

void Element::Fail(const std::string& what) const {
    throw TemplateError(Node.Where + ": <" + Node.Kind + "> " + what);
}

const std::string* Element::Read(std::string_view name) const {
    for (std::size_t i = 0; i < Node.Attributes.size(); i++)
        if (Node.Attributes[i].Name == name) {
            _read[i] = true;
            return Node.Attributes[i].Value.empty() ? nullptr : &Node.Attributes[i].Value;
        }
    return nullptr;
}

void Element::Finish() {
    for (const auto& action : _after) action();
    Read("active");
    for (std::size_t i = 0; i < _read.size(); i++)
        if (!_read[i]) Fail("knows no attribute " + Node.Attributes[i].Name);
}

bool Element::Has(std::string_view name) const {
    return Read(name) != nullptr;
}

std::string Element::Get(std::string_view name, std::string_view otherwise) const {
    const auto* value = Read(name);
    return value ? *value : std::string(otherwise);
}

std::vector<float> Element::Numbers(std::string_view name) const {
    std::vector<float> numbers;
    for (const auto& word : Words(Get(name))) {
        float number = 0;
        const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
        if (error != std::errc() || end != word.data() + word.size())
            Fail(std::string(name) + "=\"" + Get(name) + "\" is not made of numbers");
        numbers.push_back(number);
    }
    return numbers;
}

float Element::Number(std::string_view name, float otherwise) const {
    const auto numbers = Numbers(name);
    if (numbers.size() > 1) Fail(std::string(name) + " takes one number");
    return numbers.empty() ? otherwise : numbers[0];
}

Vec2 Element::Pair(std::string_view name, Vec2 otherwise) const {
    const auto numbers = Numbers(name);
    if (numbers.size() > 2) Fail(std::string(name) + " takes two numbers");
    return numbers.empty() ? otherwise : Vec2{numbers.front(), numbers.back()};
}

bool Element::Flag(std::string_view name, bool otherwise) const {
    return OneOf<bool>(name, {{"true", true}, {"false", false}}, otherwise);
}

Color Element::Color(std::string_view name, engine::Color otherwise) const {
    const auto text = Get(name);
    if (text.empty()) return otherwise;
    uint32_t value = 0;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), value, 16);
    if (text[0] != '#' || error != std::errc() || end != text.data() + text.size() ||
        (text.size() != 7 && text.size() != 9))
        Fail(std::string(name) + "=\"" + text + "\" is no colour like #RRGGBB or #RRGGBBAA");
    return text.size() == 7 ? engine::Color::Hex(value) : engine::Color::Hex(value >> 8, float(value & 255) / 255);
}

SpriteRef Element::Sprite(std::string_view name) const {
    if (!Has(name)) return nullptr;
    const auto sprite = Templates.FindSprite ? Templates.FindSprite(Get(name)) : nullptr;
    if (!sprite) Fail("there is no sprite " + Get(name));
    return sprite;
}

std::string Element::Text(std::string_view name) const {
    const auto text = Get(name);
    if (!text.starts_with('@')) return text;
    const auto found = Templates.FindText ? Templates.FindText(std::string_view(text).substr(1)) : std::nullopt;
    if (!found) Fail("there is no text " + text.substr(1));
    return *found;
}

std::vector<const TemplateNode*> Element::Take(std::string_view kind) {
    _taken.push_back(kind);
    std::vector<const TemplateNode*> all;
    for (const auto& child : Node.Children)
        if (child->Kind == kind) all.push_back(child.get());
    return all;
}

SceneObject& Element::Named(const std::string& name) const {
    if (name == "this") return Object;
    if (auto* found = Object.FindDeep(name)) return *found;
    Fail("has nothing below it called " + name);
}

}  // namespace pelmora::engine

// Views are written in XML (content/views). An element is a scene object; its kind and the kinds in its attribute
// `with` are components. A capital letter names a part: a piece of XML shared by all views, where $title stands for the
// attribute that the view gives, <slot/> for its children, and everything else that the view gives lands on the part's
// outermost element.
//   <Dialog title="@Sell">
//     <text text="@WhichOne"/>
//     <Buttons> <PlainButton name="no" text="@Cancel"/> <MainButton name="yes" text="@Sell"/> </Buttons>
//   </Dialog>
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphic.h"

namespace pelmora::engine {

// Says file, line and what is wrong there.
struct TemplateError : std::runtime_error {
    using runtime_error::runtime_error;
};

// An element as written, with everything that its parts and styles gave it.
struct TemplateNode {
    struct Attribute {
        std::string Name, Value;
    };
    std::string Kind, Where;  // "Dialogs/SellDialog.xml:3"
    std::vector<Attribute> Attributes;
    std::vector<std::shared_ptr<const TemplateNode>> Children;
    const std::string* Find(std::string_view name) const;
};

class Templates;

// What a builder sees: the new object and the attributes. Reading one that is malformed fails with file and line, and
// so does, in the end, an attribute that nobody has read.
class Element {
public:
    Element(engine::Templates& templates, const TemplateNode& node, SceneObject& object);
    SceneObject& Object;
    engine::Templates& Templates;
    const TemplateNode& Node;

    bool Has(std::string_view name) const;
    std::string Get(std::string_view name, std::string_view otherwise = {}) const;
    float Number(std::string_view name, float otherwise) const;
    std::vector<float> Numbers(std::string_view name) const;
    Vec2 Pair(std::string_view name, Vec2 otherwise) const;  // one number stands for both
    bool Flag(std::string_view name, bool otherwise) const;
    engine::Color Color(std::string_view name, engine::Color otherwise) const;
    SpriteRef Sprite(std::string_view name) const;  // null when the attribute is absent
    std::string Text(std::string_view name) const;  // "@Name" is looked up in the game's texts
    template <class E>
    E OneOf(std::string_view name, std::initializer_list<std::pair<std::string_view, E>> values, E otherwise) const {
        if (!Has(name)) return otherwise;
        const auto given = Get(name);
        std::string known;
        for (const auto& [word, value] : values) {
            if (word == given) return value;
            known += (known.empty() ? "" : ", ") + std::string(word);
        }
        Fail(std::string(name) + "=\"" + given + "\" is none of: " + known);
    }
    // A component of the element that the attribute names, anywhere below this one; null when the attribute is absent.
    // Only from inside AfterChildren.
    template <class T>
    T* Below(std::string_view name) const {
        if (!Has(name)) return nullptr;
        if (auto* found = Named(Get(name)).template GetComponent<T>()) return found;
        Fail("\"" + Get(name) + "\" is of the wrong kind for " + std::string(name));
    }
    void AfterChildren(std::function<void()> action) { _after.push_back(std::move(action)); }
    // Children that describe something instead of being objects.
    std::vector<const TemplateNode*> Take(std::string_view kind);
    [[noreturn]] void Fail(const std::string& what) const;

private:
    friend engine::Templates;
    const std::string* Read(std::string_view name) const;
    SceneObject& Named(const std::string& name) const;
    void Finish();
    mutable std::vector<bool> _read;
    std::vector<std::string_view> _taken;
    std::vector<std::function<void()>> _after;
};

class Templates {
public:
    using Builder = std::function<void(Element&)>;
    explicit Templates(std::string folder);  // its parts*.xml hold what all views share
    ~Templates();

    // Copies a template under a parent: "Dialogs/CommonDialog" or the name of a part. Its components wake when all of
    // them are there, parents first; those that are no part of the template are added by `prepare`.
    using Prepare = std::function<void(SceneObject&)>;
    SceneObject& Create(std::string_view path, SceneObject& parent, const Prepare& prepare = {});
    SceneObject& Create(const TemplateNode& node, SceneObject& parent, const Prepare& prepare = {});
    bool Exists(std::string_view path);

    // Views of another folder, too; they go before those of the same name.
    void AddFolder(std::string folder) { _folders.insert(_folders.begin(), std::move(folder)); }

    // Another kind of element or component.
    void Add(std::string kind, Builder builder) { _builders[std::move(kind)] = std::move(builder); }
    template <class T>
    void Add(std::string kind) {
        Add(std::move(kind), [](Element& e) { e.Object.AddComponent<T>(); });
    }

    std::function<SpriteRef(std::string_view name)> FindSprite;
    std::function<std::optional<std::string>(std::string_view name)> FindText;

private:
    struct Source;
    void AddEngineKinds();
    std::shared_ptr<const TemplateNode> Load(std::string_view path);
    void Build(const TemplateNode& node, SceneObject& object);

    std::string FileOf(std::string_view path) const;
    std::vector<std::string> _folders;
    std::map<std::string, Builder, std::less<>> _builders;
    std::map<std::string, std::shared_ptr<const TemplateNode>, std::less<>> _loaded;
    std::unique_ptr<Source> _source;
};

// The part of a view that has this name: Part<Button>(view, "ok"), or Part<SceneObject> for the object itself.
template <class T>
T& Part(const SceneObject& view, std::string_view name) {
    if (auto* object = view.FindDeep(name)) {
        if constexpr (std::is_same_v<T, SceneObject>)
            return *object;
        else if (auto* found = object->GetComponent<T>())
            return *found;
    }
    throw TemplateError(view.Name() + " has no part \"" + std::string(name) + "\" of the kind that is asked for");
}

}  // namespace pelmora::engine

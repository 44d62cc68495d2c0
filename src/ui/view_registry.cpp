#include "ui/view_registry.h"

#include "engine/templates.h"

namespace pelmora {

namespace {
std::vector<ViewEntry>& Views() {
    static std::vector<ViewEntry> all;  // complete before main begins
    return all;
}
}  // namespace

const std::vector<ViewEntry>& RegisteredViews() {
    return Views();
}

ViewEntry detail::Register(ViewEntry view) {
    return Views().emplace_back(view);
}

const ViewEntry* FindView(std::string_view path) {
    for (const auto& view : Views())
        if (view.Template == path) return &view;
    return nullptr;
}

const ViewEntry* FindView(const BindableBase& model) {
    for (const auto* type = &typeid(model); type; type = BaseOf(*type)) {
        const ViewEntry* found = nullptr;
        for (const auto& view : Views()) {
            if (!view.Model || *view.Model != *type) continue;
            if (found)
                throw std::logic_error(ShortName(*type) + " is shown by " + std::string(found->Template) + " and by " +
                                       std::string(view.Template) + ": say which one in ContentPrefab");
            found = &view;
        }
        if (found) return found;
    }
    return nullptr;
}

engine::SceneObject& CreateView(std::string_view path, engine::SceneObject& parent) {
    const auto* view = FindView(path);
    return parent.Engine().Templates().Create(path, parent, view ? view->Attach : nullptr);
}

}  // namespace pelmora

// All views of the game, and which one shows a view model.
#pragma once
#include <string_view>
#include <vector>

#include "ui/element.h"

namespace pelmora {

struct ViewEntry {
    std::string_view Template;    // in content/views
    const std::type_info* Model;  // null: it isn't made for one
    void (*Attach)(engine::SceneObject&);
};

const std::vector<ViewEntry>& RegisteredViews();
const ViewEntry* FindView(std::string_view path);
// For the model's class, or else for its nearest base that has a view. Null when there is none.
const ViewEntry* FindView(const BindableBase& model);

// A template together with the class that is registered for it, if there is one.
engine::SceneObject& CreateView(std::string_view path, engine::SceneObject& parent);

namespace detail {
ViewEntry Register(ViewEntry view);
}

template <class T>
ViewEntry RegisterView(std::string_view path) {
    const std::type_info* model = nullptr;
    if constexpr (requires { typename T::ModelType; }) model = &typeid(typename T::ModelType);
    return detail::Register({path, model, [](engine::SceneObject& object) { object.AddComponent<T>(); }});
}

// Nothing else names a view's class, so the build links whatever has a name like this one (see CMakeLists.txt).
#define REGISTER_VIEW(Class, path)                         \
    extern const pelmora::ViewEntry registeredView##Class; \
    const pelmora::ViewEntry registeredView##Class = pelmora::RegisterView<Class>(path)

}  // namespace pelmora

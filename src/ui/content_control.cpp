#include "ui/content_control.h"

namespace pelmora {

std::string ContentFactory::GetPrefab(const AnyModel& model) const {
    if (!model) return {};
    if (ContentPrefab.empty() && ContentPrefabs.empty()) {
        const auto* view = FindView(*model);
        return view ? std::string(view->Template) : "";
    }
    std::map<std::string, std::string> table;
    for (const auto& path : ContentPrefabs) {
        const auto* view = FindView(path);
        if (!view || !view->Model) throw std::logic_error("Missing IDataContextType in " + path);
        if (!table.emplace(view->Model->name(), path).second)
            throw std::logic_error("Two templates for " + ShortName(*view->Model));
    }
    const BindableBase& shown = *model;
    for (const auto* type = &typeid(shown); type; type = BaseOf(*type))
        if (const auto found = table.find(type->name()); found != table.end()) return found->second;
    return ContentPrefab;
}

void EnableView(engine::SceneObject& view, const AnyModel& model) {
    view.SetActive(true);
    for (auto* element : view.GetComponents<AsyncFrameworkElement>()) {
        element->OnDataContextChanging();
        element->SetDataContext(model);
    }
}

void DisableView(engine::SceneObject& view) {
    view.SetActive(false);
    for (auto* element : view.GetComponents<AsyncFrameworkElement>()) element->SetDataContext(nullptr);
}

void ContentControl::SetData(const AnyModel& data) {
    const std::string prefab = GetPrefab(data);
    if (_content && (RecyclingMode == ContentRecyclingMode::Clear || prefab != _currentContentPrefab)) {
        _viewEvents.Clear();
        DisableView(*_content);
        _content->Destroy();
    }
    if (prefab.empty()) return;
    if (!_content) {
        _content = CreateView(prefab, Object());
        _currentContentPrefab = prefab;
        OnViewCreated(*_content);
        if (const auto* view = _content->GetComponent<CommonView>()) _viewEvents = Forward(*view, *this);
        Engine().StartNow(*_content);
    }
    EnableView(*_content, data);
}

}  // namespace pelmora

#pragma once
#include "ui/common_view.h"
#include "ui/view_registry.h"

namespace pelmora {

// Which template shows a view model: one of ContentPrefabs that is made for its class or a base of it, else
// ContentPrefab. Without either, the view that is registered for its class.
struct ContentFactory {
    std::string ContentPrefab;
    std::vector<std::string> ContentPrefabs;
    std::string GetPrefab(const AnyModel& model) const;  // empty: none
};

// Gives a model to all elements of an object that shows it.
void EnableView(engine::SceneObject& view, const AnyModel& model);
void DisableView(engine::SceneObject& view);

// Shows one view, chosen by the class of its data context. The view's gestures are its own, too.
class ContentControl : public CommonView, public ContentFactory {
public:
    enum class ContentRecyclingMode : int32_t { Clear = 0, Recycle = 1 };  // Recycle: a view stays while it fits
    ContentRecyclingMode RecyclingMode = ContentRecyclingMode::Clear;
    engine::SceneObject* Content() const { return _content.Get(); }

    // Leaves it alone when what it shows is equal.
    template <class T, class Equal>
    bool TrySetDatacontext(std::shared_ptr<T> model, Equal equal) {
        const auto* now = dynamic_cast<T*>(DataContext().get());
        if (now && equal(*now, *model)) return false;
        SetDataContext(std::move(model));
        return true;
    }

protected:
    void SetData(const AnyModel& data) override;
    virtual void OnViewCreated(engine::SceneObject&) {}

private:
    engine::Handle<engine::SceneObject> _content;
    std::string _currentContentPrefab;
    Scope _viewEvents;
};

}  // namespace pelmora

// How a screen is written: an XML template in content/views, and a class that names the parts it uses and binds each of
// them in one line.
//     class ShopRow final : public View<ShopRowModel, CommonButton> {
//         Part<engine::Text> _name{this, "name"}, _price{this, "end"};
//         void Bind(ShopRowModel& row) override {
//             Show(_name, row.Name);    // stays as it is, or follows when it is a Property
//             Show(_price, row.Price);
//         }
//     };
//     REGISTER_VIEW(ShopRow, "Contents/ShopRow");
// From then on, whatever shows a ShopRowModel (a list, a content control) finds this view.
#pragma once
#include <concepts>
#include <stdexcept>

#include "engine/selectable.h"
#include "ui/common_view.h"
#include "ui/view_registry.h"

namespace pelmora {

// ── what Show puts where. Another kind of part is another overload, beside the part's class.

inline void Put(engine::Text& text, std::string value) {
    text.SetText(std::move(value));
}
inline void Put(engine::Text& text, std::integral auto value) {
    text.SetText(std::to_string(value));
}
inline void Put(engine::Image& image, engine::SpriteRef value) {
    image.Picture = std::move(value);
}
inline void Put(engine::Slider& slider, float value) {
    slider.SetValue(value);
}
inline void Put(engine::InputField& field, std::string value) {
    field.SetText(std::move(value));
}
inline void Put(AsyncFrameworkElement& view, AnyModel value) {
    view.SetDataContext(std::move(value));
}

// What the player changes there.
inline const Subject<float>& ChangesOf(const engine::Slider& slider) {
    return slider.ValueChanged();
}
inline const Subject<const std::string&>& ChangesOf(const engine::InputField& field) {
    return field.ValueChanged();
}

template <class Model, class Base = CommonView>
class View : public Base {
public:
    using ModelType = Model;
    Model* ViewModel() const { return static_cast<Model*>(this->DataContext().get()); }
    const std::type_info* DataContextType() const override { return &typeid(Model); }

protected:
    virtual void Bind(Model& model) = 0;

    // All of this ends when the view gets another model.
    template <class T, class F>
    void Follow(const T& value, F action) {
        if constexpr (requires { value.Changed(); })
            this->DataContextDisposables() += value.Subscribe(action);
        else
            action(value);
    }
    template <class Target, class T>
    void Show(const Part<Target>& part, const T& value) {
        Follow(value, [&part](const auto& now) { Put(*part, now); });
    }
    // Shows it and takes over what the player does with the part.
    template <class Target, class T>
    void Edit(const Part<Target>& part, Property<T>& value) {
        Show(part, value);
        this->DataContextDisposables() += ChangesOf(*part).Subscribe([&value](const auto& now) { value = now; });
    }
    template <class Target, class T>
    void ShowIf(const Part<Target>& part, const T& condition) {
        Follow(condition, [&part](bool show) { ObjectOf(*part).SetActive(show); });
    }
    template <class Target, class T>
    void EnableIf(const Part<Target>& part, const T& condition) {
        Follow(condition, [&part](bool enable) { part->SetInteractable(enable); });
    }
    template <class Target, class F>
    void OnClick(const Part<Target>& part, F action) {
        this->DataContextDisposables() += part->Click().Subscribe([action](CommonView&) { action(); });
    }
    template <class Target, class F>
    void OnTab(const Part<Target>& tab, F action) {  // when it is chosen
        this->DataContextDisposables() += ChangesOf(*tab).Subscribe([action](bool isOn) {
            if (isOn) action();
        });
    }

    void OnDataContextChanged() override {
        if (const auto& context = this->DataContext()) {
            auto* model = dynamic_cast<Model*>(context.get());
            if (!model)
                throw std::invalid_argument(this->Object().Name() + " can't show a " + ShortName(typeid(*context)));
            Bind(*model);
        }
        Base::OnDataContextChanged();
    }

private:
    static engine::SceneObject& ObjectOf(engine::SceneObject& object) { return object; }
    static engine::SceneObject& ObjectOf(const engine::Component& component) { return component.Object(); }
};

}  // namespace pelmora

// The elements of a scene. Each view follows its view model and changes nothing there.
#include "drama/portrait.h"
#include "drama/view_models.h"
#include "engine/animator.h"
#include "engine/picture_mask.h"
#include "engine/templates.h"
#include "ui/buttons.h"
#include "ui/content_control.h"
#include "ui/images.h"
#include "ui/view.h"

namespace pelmora {

using engine::SceneObject;
using engine::Vec2;

template <class Model>
class ElementView : public View<Model> {
protected:
    void Bind(Model& element) override {
        auto& place = *this->Object().Rect();
        this->Follow(element.Position, [&place](Vec2 at) { place.SetAnchoredPosition({at.x, -at.y}); });
        this->Follow(element.Size, [&place](const std::optional<Vec2>& size) {
            if (size) place.SetSizeDelta(*size);
        });
        const auto turn = [this, &element, &place, own = _look->Rotation()](const auto&) {
            const drama::Quaternion& rotation = element.Rotation;
            const std::optional<Vec2>& center = element.Center;
            const Vec2 size = place.Size();
            _look->Rect()->SetPivot(center ? Vec2{center->x / size.x, 1 - center->y / size.y} : Vec2{.5f, .5f});
            _look->SetLocalScale(element.Scale.Value() * rotation.Mirror());
            _look->SetRotation(rotation == drama::Quaternion{} ? own : rotation.Degrees());
        };
        this->Follow(element.Scale, turn);
        this->Follow(element.Rotation, turn);
        this->Follow(element.Center, turn);
        this->Follow(element.Size, turn);
        this->Follow(element.Opacity,
                     [this](float opacity) { this->template GetComponent<engine::CanvasGroup>()->Alpha = opacity; });
        this->ShowIf(_look, element.IsVisible);
    }
    Part<> _look{this, "look"};  // all that is to be seen
};

// ── a group of others

class PanelView final : public ElementView<drama::Panel> {
    struct Child {
        drama::ElementRef Element;
        engine::Handle<SceneObject> View;
        Subscription Order;
    };
    std::vector<Child> _children;

    void Bind(drama::Panel& panel) override {
        ElementView::Bind(panel);
        Update(panel);
        DataContextDisposables() += panel.Children.CollectionChanged().Subscribe([&](const auto&) { Update(panel); });
    }
    void OnDestroyInternal() override {
        _children.clear();  // the drama may change the panel after its view is gone
        ElementView::OnDestroyInternal();
    }
    void Update(const drama::Panel& panel) {
        std::erase_if(_children, [&](const Child& child) {
            if (std::ranges::find(panel.Children, child.Element) != panel.Children.end()) return false;
            child.View->Destroy();
            return true;
        });
        for (const auto& element : panel.Children)
            if (std::ranges::find(_children, element, &Child::Element) == _children.end())
                _children.push_back(
                    {element, Create(element), element->ZIndex.Changed().Subscribe([this](int32_t) { Sort(); })});
        Sort();
    }
    engine::Handle<SceneObject> Create(const drama::ElementRef& element) {
        auto& view = CreateView(FindView(*element)->Template, *_look);
        EnableView(view, element);
        Engine().StartNow(view);
        return view;
    }
    void Sort() {
        std::vector<const Child*> sorted;  // _children keeps the order in which they came
        for (const auto& child : _children) sorted.push_back(&child);
        std::ranges::stable_sort(sorted, {}, [](const Child* child) { return child->Element->ZIndex.Value(); });
        for (const auto* child : sorted) child->View->SetAsLastSibling();
    }
};
REGISTER_VIEW(PanelView, "Drama/Panel");

// ── a person, or a plain picture

class ImageView final : public ElementView<drama::Image> {
    Part<PortraitView> _portrait{this, "portrait"};
    Part<engine::Image> _picture{this, "picture"};

    void Bind(drama::Image& image) override {
        ElementView::Bind(image);
        Follow(image.Source, [this](const std::string& name) {
            _portrait->Show("Drama/" + name);
            const auto pictures = Engine().Assets().Sprites("Drama/" + name);  // a portrait has several
            SetSprite(*_picture, pictures.size() == 1 ? pictures.front() : nullptr);
        });
        Follow(image.Mask, [this, &mask = _look->AddComponent<engine::PictureMask>()](const std::string& name) {
            mask.SetPicture(name.empty() ? nullptr : Engine().Assets().Sprite("Drama/" + name));
        });
        Follow(image.State, [this](const std::string& state) { _portrait->SetFaceState(state); });
    }
};
REGISTER_VIEW(ImageView, "Drama/Image");

// ── words

// Its window is a template of its own, named by the message's background, and has a "text" at least; "next" shows while
// the player may go on, and "color" and "picture" take what the background says. An animator of its own enters the
// message's states by their names.
class MessageView final : public ElementView<drama::Message> {
    std::string _name;
    engine::Handle<SceneObject> _window;

    void Bind(drama::Message& message) override {
        ElementView::Bind(message);
        const auto update = [this, &message](const auto&) { Update(message); };
        const auto follow = [&](const auto&... values) {
            (DataContextDisposables() += ... += values.Changed().Subscribe(update));
        };
        follow(message.Text, message.IsTyping, message.FontSize, message.TextColor, message.HorizontalTextAlignment,
               message.VerticalTextAlignment, message.Background.Image, message.Background.Color);
        Update(message);
        Follow(message.State, [this](const std::string& state) {
            if (auto* animator = _window->GetComponent<engine::Animator>()) animator->SetTrigger(state);
        });
    }

    void Update(const drama::Message& message) {
        const std::string& image = message.Background.Image;
        const bool hasWindow = !image.empty() && Engine().Templates().Exists("Drama/" + image);
        Open(message, hasWindow ? "Drama/" + image : "Drama/Message/Narration");
        if (auto* text = Find<engine::Text>("text")) {
            text->SetText(message.Text);
            text->Size = int(message.FontSize);
            text->Tint = message.TextColor;
            text->Alignment = engine::TextAnchor(int(message.VerticalTextAlignment.Value()) * 3 +
                                                 int(message.HorizontalTextAlignment.Value()));
        }
        if (auto* next = Find<engine::Image>("next")) next->Object().SetActive(!message.IsTyping);
        const auto& tint = message.Background.Color.Value();
        if (auto* color = Find<engine::Image>("color"); color && tint) color->Tint = *tint;
        if (auto* picture = Find<engine::Image>("picture"))
            SetSprite(*picture, Engine().Assets().Sprite("Drama/" + image));
    }
    template <class T>
    T* Find(std::string_view part) const {
        const auto* object = _window->FindDeep(part);
        return object ? object->GetComponent<T>() : nullptr;
    }

    void Open(const drama::Message& message, const std::string& name) {
        if (std::exchange(_name, name) == name) return;
        if (_window) _window->Destroy();
        _window = CreateView(name, *_look);
        Engine().StartNow(*_window);
        if (const auto* choice = _window->GetComponent<CommonButton>())
            DataContextDisposables() += choice->Click().Subscribe([&message](CommonView&) {
                if (message.State.Value() == drama::kSelectionState) message.Click.OnNext();
            });
    }
};
REGISTER_VIEW(MessageView, "Drama/Message");

}  // namespace pelmora

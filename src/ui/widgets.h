// Widgets that tint everything on them with the colour of their state, not only one graphic.
#pragma once
#include <optional>

#include "engine/fade.h"
#include "engine/selectable.h"
#include "platform/game_pad.h"
#include "ui/element.h"

namespace pelmora {

enum class TargetGraphicType : int32_t { All = 0, TargetOnly = 1, IncludeTarget = 2, ExcludeTarget = 3 };

template <class Base>
class Tinted : public Base {
public:
    using GraphicRef = engine::Handle<engine::Graphic>;
    pelmora::TargetGraphicType TargetGraphicType = pelmora::TargetGraphicType::All;
    std::vector<GraphicRef> TargetGraphics;

    const std::vector<GraphicRef>& Graphics() {  // found once; graphics that come later need UpdateGraphics
        if (_graphics.empty()) UpdateGraphics();
        return _graphics;
    }
    void UpdateGraphics() {
        using enum pelmora::TargetGraphicType;
        _graphics = TargetGraphicType == IncludeTarget ? TargetGraphics : std::vector<GraphicRef>();
        if (TargetGraphicType == TargetOnly || TargetGraphicType == IncludeTarget) return;
        for (auto* graphic : this->Object().template GetComponentsInChildren<engine::Graphic>(true))
            if (TargetGraphicType == All || !Contains(TargetGraphics, *graphic)) _graphics.emplace_back(graphic);
    }
    void ResetGraphics() {
        UpdateGraphics();
        this->UpdateState(true);
    }

protected:
    explicit Tinted(float pressed, float fade, bool fadesWhenDisabled) : _fadesWhenDisabled(fadesWhenDisabled) {
        this->Colors = {{}, {}, {pressed, pressed, pressed, 1}, {.5f, .5f, .5f, 1}, 1, fade};
    }
    void DoStateTransition(engine::SelectionState state, bool instant) override {
        Base::DoStateTransition(state, instant);
        const auto& c = this->Colors;
        if (!this->Object().IsActive() || this->Transition != Base::Transitions::ColorTint) return;
        const engine::Color colors[] = {c.Normal, c.Highlighted, c.Pressed, c.Disabled};
        const engine::Color color =
            colors[int(state)] * engine::Color{c.Multiplier, c.Multiplier, c.Multiplier, c.Multiplier};
        if (state == engine::SelectionState::Disabled && !_fadesWhenDisabled) instant = true;
        for (const auto& graphic : Graphics())
            if (graphic && graphic != this->TargetGraphic)
                CrossFadeColor(*graphic, color.WithAlpha(IsShown(*graphic) ? color.a : 0),
                               instant ? 0 : c.FadeDuration);
    }
    virtual bool IsShown(const engine::Graphic&) const { return true; }
    static bool Contains(const std::vector<GraphicRef>& all, const engine::Graphic& graphic) {
        return std::any_of(all.begin(), all.end(), [&](const auto& g) { return g.Get() == &graphic; });
    }

private:
    bool _fadesWhenDisabled;
    std::vector<GraphicRef> _graphics;
};

class Selectable : public Tinted<engine::Selectable> {
public:
    Selectable() : Tinted(1, 0, false) {}
};

class Toggle : public Tinted<engine::Toggle> {
public:
    Toggle() : Tinted(.7f, 0, false) {}
    std::vector<GraphicRef> ToggleGraphics;  // seen only while it is on, as is its check graphic
    engine::Handle<engine::Image> Target;  // shows On or Off when there are both; without one, its target graphic does
    engine::SpriteRef On, Off;
    void SetPressedColor(bool isPressed);  // looks pressed, or normal again, without a touch

protected:
    void Start() override;
    void ChildrenChanged() override { ResetGraphics(); }
    bool IsShown(const engine::Graphic& graphic) const override;

private:
    void Show(bool isOn);
    Subscription _changes;
};

// The mark that guides a player to a button; its view stands in "Prefabs/UI/TutorialNavigation".
struct ITutorialNavigation {
    enum class NavigationType : int32_t { Square = 0, Circle = 1 };
    virtual void StartNavigation(engine::SceneObject& target, NavigationType type,
                                 const std::optional<std::string>& message) = 0;
    virtual void SetGuideBalloonLayout(bool isLeftHanded) = 0;

protected:
    ~ITutorialNavigation() = default;
};

class ButtonBase : public Tinted<engine::Button> {
public:
    ButtonBase() : Tinted(.7f, .1f, true) {}
    std::optional<GamePad::InGameButtonType> ButtonNo;  // presses it, too

    bool Pressed() { return _pressed || GamepadPressed(); }
    bool GamepadPressed();
    bool InPointer() const { return _inPointer; }

    void SetNavigation(ITutorialNavigation::NavigationType type, bool isLeftHanded,
                       std::optional<std::string> message = {});
    void SetNavigationLayout(bool isLeftHanded);
    void CancelNavigation();

    void OnPointerDown(engine::PointerEvent& e) override;
    void OnPointerUp(engine::PointerEvent& e) override;
    void OnPointerEnter(engine::PointerEvent& e) override;
    void OnPointerExit(engine::PointerEvent& e) override;

private:
    bool _pressed = false, _inPointer = false;
    engine::Handle<engine::SceneObject> _tutorialNavigationView;
};

// True when a finger or the left mouse button goes down on it, false when it goes up.
const Subject<bool>& OnPressAsObservable(engine::Button& button);

class CircleButton : public ButtonBase, public engine::IRaycastFilter {
public:
    float Distance = 0;  // from its middle, where it can be touched; 0: everywhere
    bool IsRaycastLocationValid(engine::Vec2 canvasPoint) const override;
};

}  // namespace pelmora

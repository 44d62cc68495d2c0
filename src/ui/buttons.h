// The game's buttons and toggles: views around the engine's widget that stands on the same object.
#pragma once
#include "engine/selectable.h"
#include "platform/game_pad.h"
#include "storage/sounds.h"
#include "ui/items_control.h"

namespace pelmora {

// Lets buttons of the game pad do what a touch would, while a touch could reach the view. The first one is shown on it.
void BindPad(CommonView& view, const std::vector<GamePad::Button>& buttons, const std::function<void()>& action);

PlayListRef UsualClickSound();

template <class Widget, class Base>
class WidgetView : public Base {
public:
    using WidgetType = Widget;
    PlayListRef Sound = UsualClickSound();  // null: silent
    std::vector<GamePad::Button> Pad;       // do the same as a touch; templates say pad="X"
    engine::Text* Text() const { return this->Object().template GetComponentInChildren<engine::Text>(true); }
    std::string Label() const { return Text() ? Text()->GetText() : ""; }
    void SetLabel(std::string label) {
        if (auto* text = Text()) text->SetText(std::move(label));
    }
    bool Interactable() const { return GetWidget().Interactable(); }
    void SetInteractable(bool value) {  // at once; the widget's own function fades
        const float fade = std::exchange(GetWidget().Colors.FadeDuration, 0.f);
        GetWidget().SetInteractable(value);
        GetWidget().Colors.FadeDuration = fade;
    }

protected:
    virtual void Press() = 0;
    void StartInternal() override {
        Base::StartInternal();
        BindPad(*this, Pad, [this] { Press(); });
    }
    Widget& GetWidget() const {
        if (auto* widget = this->Object().template GetComponent<Widget>()) return *widget;
        throw std::logic_error(this->Object().Name() + " is no " + ShortName(typeid(Widget)));
    }
};

class CommonButton : public WidgetView<engine::Button, CommonView> {
public:
    engine::Button* UIButton() const { return &GetWidget(); }

protected:
    void AwakeInternal() override {
        CommonView::AwakeInternal();
        Disposables() += UIButton()->Clicked().Subscribe([this] {
            Play(*this, Sound);
            Click().OnNext(*this);
        });
    }
    void Press() override { UIButton()->Press(); }
};

class CommonToggle : public WidgetView<engine::Toggle, CommonTangibleView>,
                     public IToggleContent,
                     public engine::IPointerClick {
public:
    engine::Toggle* UIToggle() const { return &GetWidget(); }
    bool IsOn() const override { return UIToggle()->IsOn(); }
    void SetIsOn(bool on) override { UIToggle()->SetIsOn(on); }
    const Subject<bool>& IsOnChanged() const { return UIToggle()->ValueChanged(); }
    engine::ToggleGroup* Group() const { return UIToggle()->Group(); }
    void SetGroup(engine::ToggleGroup* group) { UIToggle()->SetGroup(group); }
    void OnPointerClick(engine::PointerEvent&) override {
        if (UIToggle()->IsInteractable()) Play(*this, Sound);
    }

protected:
    void Press() override {
        if (IsOn() || !UIToggle()->IsInteractable()) return;
        Play(*this, Sound);
        SetIsOn(true);
    }
    void StartInternal() override {
        WidgetView::StartInternal();
        if (!Group()) SetGroup(Object().GetComponentInParent<engine::ToggleGroup>());
    }
};

inline void Put(CommonButton& button, std::string label) {
    button.SetLabel(std::move(label));
}
inline void Put(CommonToggle& toggle, bool isOn) {
    toggle.SetIsOn(isOn);
}
inline const Subject<bool>& ChangesOf(const CommonToggle& toggle) {
    return toggle.IsOnChanged();
}

}  // namespace pelmora

// Buttons, toggles, sliders and input fields.
#pragma once
#include <vector>

#include "engine/animator.h"
#include "engine/events.h"
#include "engine/graphic.h"

namespace pelmora::engine {

struct ColorBlock {
    Color Normal{1, 1, 1, 1}, Highlighted{1, 1, 1, 1}, Pressed{.8f, .8f, .8f, 1}, Disabled{.5f, .5f, .5f, 1};
    float Multiplier = 1, FadeDuration = 0.1f;
};

enum class SelectionState { Normal, Highlighted, Pressed, Disabled };

class Selectable : public Component,
                   public IPointerDown,
                   public IPointerUp,
                   public IPointerEnter,
                   public IPointerExit,
                   public ISelect,
                   public IDeselect {
public:
    enum class Transitions { None, ColorTint, SpriteSwap, Animation };
    Transitions Transition = Transitions::ColorTint;
    ColorBlock Colors;
    Handle<Graphic> TargetGraphic;                               // what the transition changes
    SpriteRef HighlightedSprite, PressedSprite, DisabledSprite;  // none: the normal one
    // A pressed or disabled button is lower, and its label with it; the label's colour may tell the state too.
    Handle<SceneObject> Label;
    float PressDepth = 0;
    std::optional<Color> DisabledLabel, OnLabel;

    bool Interactable() const { return _interactable; }
    void SetInteractable(bool value);
    bool IsInteractable() const;  // also by its canvas groups
    SelectionState State() const;

    void OnPointerDown(PointerEvent& e) override;
    void OnPointerUp(PointerEvent& e) override;
    void OnPointerEnter(PointerEvent& e) override;
    void OnPointerExit(PointerEvent& e) override;
    void OnSelect() override;
    void OnDeselect() override;

protected:
    void Enabled() override;
    void Disabled() override;
    void UpdateState(bool instant = false);
    virtual void DoStateTransition(SelectionState state, bool instant);
    virtual bool IsLit() const { return false; }  // the label takes its OnLabel colour

private:
    bool _interactable = true, _down = false, _inside = false, _selected = false;
    SpriteRef _normalSprite;
    std::optional<Color> _normalLabel;
    bool _sunk = false;
};

class Button : public Selectable, public IPointerClick, public ISubmit {
public:
    const Subject<>& Clicked() const { return _clicked; }
    void OnPointerClick(PointerEvent& e) override;
    void OnSubmit() override { Press(); }
    void Press();  // as a click would, when it is interactable

private:
    Subject<> _clicked;
};

class ToggleGroup;

class Toggle : public Selectable, public IPointerClick, public ISubmit {
public:
    bool IsOn() const { return _isOn; }
    void SetIsOn(bool on);  // tells only a real change
    const Subject<bool>& ValueChanged() const { return _valueChanged; }
    ToggleGroup* Group() const { return _group.Get(); }
    void SetGroup(ToggleGroup* group);
    void SetCheckGraphic(Graphic* graphic);  // shows only while the toggle is on
    Graphic* CheckGraphic() const { return _check.Get(); }
    // Shown or hidden with the state; for looks that consist of two drawings.
    Handle<SceneObject> OnLook, OffLook;

    void OnPointerClick(PointerEvent& e) override;
    void OnSubmit() override;

protected:
    void Enabled() override;
    bool IsLit() const override { return _isOn; }

private:
    friend ToggleGroup;
    void Show();
    bool _isOn = false;
    Handle<Graphic> _check;
    Handle<ToggleGroup> _group;
    Subject<bool> _valueChanged;
};

// At most one of its toggles is on. The old one goes off before the new one tells that it is on.
class ToggleGroup final : public Component {
public:
    bool AllowSwitchOff = false;
    Toggle* ActiveToggle() const;

private:
    friend Toggle;
    std::vector<Handle<Toggle>> _toggles;
};

class Slider : public Selectable, public IPotentialDrag, public IDrag, public IMove {
public:
    enum class Directions { LeftToRight, RightToLeft, BottomToTop, TopToBottom };
    Directions Direction = Directions::LeftToRight;
    bool WholeNumbers = false;
    // Anchored between the start of the bar and the value, and at the value.
    Handle<RectTransform> FillRect, HandleRect;

    float MinValue() const { return _min; }
    float MaxValue() const { return _max; }
    void SetRange(float min, float max);
    float Value() const { return _value; }
    void SetValue(float value);
    const Subject<float>& ValueChanged() const { return _valueChanged; }

    void OnPointerDown(PointerEvent& e) override;
    void OnInitializePotentialDrag(PointerEvent& e) override { e.UseDragThreshold = false; }
    void OnDrag(PointerEvent& e) override;
    bool OnMove(MoveDirection direction) override;

protected:
    void Start() override { Show(); }

private:
    bool IsVertical() const { return Direction >= Directions::BottomToTop; }
    bool IsReversed() const { return Direction == Directions::RightToLeft || Direction == Directions::TopToBottom; }
    void SetFrom(const PointerEvent& e);
    void Show();
    float _min = 0, _max = 1, _value = 0;
    Vec2 _grip;  // from the middle of the handle to where it was taken
    Subject<float> _valueChanged;
};

class InputField : public Selectable, public IPointerClick, public IUpdateSelected {
public:
    enum class ContentTypes { Standard, IntegerNumber };
    ContentTypes ContentType = ContentTypes::Standard;
    int CharacterLimit = 0;  // 0: none
    bool MultiLine = false;
    Handle<engine::Text> TextComponent, Placeholder;

    const std::string& Text() const { return _text; }
    void SetText(std::string text);
    const Subject<const std::string&>& ValueChanged() const { return _valueChanged; }
    const Subject<const std::string&>& EndEdit() const { return _endEdit; }

    void OnPointerClick(PointerEvent& e) override;
    void OnSelect() override;
    void OnDeselect() override;
    bool OnUpdateSelected() override;

protected:
    void Start() override { Show(); }

private:
    void Insert(std::string_view typed);
    void Show();
    std::string _text;
    std::size_t _caret = 0;  // in bytes
    bool _editing = false;
    int _repeat = 0;
    Subject<const std::string&> _valueChanged, _endEdit;
};

// For templates with other kinds of selectables: reads the attributes that all of them have.
class Element;
void Dress(Element& element, Selectable& selectable);
void Dress(Element& element, Toggle& toggle);

}  // namespace pelmora::engine

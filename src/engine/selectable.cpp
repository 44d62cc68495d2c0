/*
 * Turns pointer, selection and move events into the look and value of buttons, toggles and
 * sliders. The handlers change the flags _down, _inside and _selected and then call UpdateState(),
 * where State() reduces them to one state and DoStateTransition() draws it on the target graphic
 * and the label. Toggles and sliders keep a value besides: their setters drop a call that changes
 * nothing, store the value, redraw with Show() and tell subscribers last, so that these already
 * find the new value.
 */
#include "engine/selectable.h"

#include <algorithm>
#include <cmath>

#include "engine/engine.h"
#include "engine/fade.h"

namespace pelmora::engine {

// Walks from this object up to the root; one enabled CanvasGroup that isn't Interactable is enough
// to block.
bool Selectable::IsInteractable() const {
    if (!_interactable) return false;
    for (auto* o = &Object(); o; o = o->Parent())
        if (const auto* group = o->GetComponent<CanvasGroup>(); group && group->IsEnabled() && !group->Interactable)
            return false;
    return true;
}

void Selectable::SetInteractable(bool value) {
    if (std::exchange(_interactable, value) == value) return;
    // Ends a press that is under way; otherwise a later SetInteractable(true) could show Pressed
    // without a new press.
    if (!value) _down = false;
    UpdateState();
}

SelectionState Selectable::State() const {
    if (!_interactable) return SelectionState::Disabled;
    // _down outlasts the pointer's leaving: dragged off, the element stops looking pressed, and it
    // looks pressed again if the pointer returns before the release.
    if (_down && _inside) return SelectionState::Pressed;
    return _inside || _selected ? SelectionState::Highlighted : SelectionState::Normal;
}

void Selectable::Enabled() {
    UpdateState(true);
}

void Selectable::Disabled() {
    _down = _inside = _selected = false;  // a hidden element gets no exit or release events
    if (Engine().Events().Selected() == &Object()) Engine().Events().SetSelected(nullptr);
    UpdateState(true);
}

void Selectable::UpdateState(bool instant) {
    DoStateTransition(State(), instant);
}

void Selectable::DoStateTransition(SelectionState state, bool instant) {
    // Returns a copy, so the temporary SpriteRef{} passed below doesn't dangle.
    const auto pick = [&](const auto& normal, const auto& highlighted, const auto& pressed, const auto& disabled) {
        return state == SelectionState::Normal        ? normal
               : state == SelectionState::Highlighted ? highlighted
               : state == SelectionState::Pressed     ? pressed
                                                      : disabled;
    };
    auto* graphic = TargetGraphic.Get();
    if (Transition == Transitions::ColorTint && graphic) {
        const Color c = pick(Colors.Normal, Colors.Highlighted, Colors.Pressed, Colors.Disabled);
        const float m = Colors.Multiplier;
        CrossFadeColor(*graphic, c * Color{m, m, m, m}, instant ? 0 : Colors.FadeDuration);
    } else if (Transition == Transitions::SpriteSwap) {
        if (auto* image = dynamic_cast<Image*>(graphic)) {
            // Has to be taken before the first swap, since Picture holds a state's sprite
            // afterwards. States without a sprite of their own fall back to it.
            if (!_normalSprite) _normalSprite = image->Picture;
            const auto sprite = pick(SpriteRef{}, HighlightedSprite, PressedSprite, DisabledSprite);
            image->Picture = sprite ? sprite : _normalSprite;
        }
    } else if (Transition == Transitions::Animation) {
        if (auto* animator = GetComponent<Animator>())
            animator->SetTrigger(pick("Normal", "Highlighted", "Pressed", "Disabled"));
    }
    auto* label = Label.Get();
    if (!label) return;
    // Relies on Pressed and Disabled being the last enumerators. The label moves only when _sunk
    // changes: with a PressDepth of 4, Normal to Pressed lowers it by 4, Pressed to Disabled
    // leaves it, and the way back to Normal raises it by 4.
    if (const bool sunk = state >= SelectionState::Pressed; sunk != std::exchange(_sunk, sunk))
        label->Rect()->SetAnchoredPosition(label->Rect()->AnchoredPosition() +
                                           Vec2{0, sunk ? -PressDepth : PressDepth});
    if (auto* text = label->GetComponent<engine::Text>()) {
        if (!_normalLabel) _normalLabel = text->Tint;
        // Disabled goes before lit: a disabled toggle that is on takes DisabledLabel or, without
        // one, the normal colour, but not OnLabel.
        const auto& special = state == SelectionState::Disabled ? DisabledLabel : IsLit() ? OnLabel : std::nullopt;
        text->Tint = special.value_or(*_normalLabel);
    }
}

void Selectable::OnPointerDown(PointerEvent& e) {
    if (e.Which != PointerEvent::Button::Left || !IsInteractable()) return;
    Engine().Events().SetSelected(&Object());
    _down = true;
    UpdateState();
}
void Selectable::OnPointerUp(PointerEvent& e) {
    // Doesn't ask IsInteractable(), so a press also ends when a canvas group was blocked in the
    // meantime.
    if (e.Which != PointerEvent::Button::Left) return;
    _down = false;
    UpdateState();
}
void Selectable::OnPointerEnter(PointerEvent&) {
    _inside = true;
    // There is one light: what keys or a pad have chosen goes along with the mouse. Text fields wait for a touch.
    auto& events = Engine().Events();
    const auto isField = [](SceneObject& object) { return object.GetComponent<IUpdateSelected>() != nullptr; };
    if (HighlightedSprite && events.Selected() && !isField(*events.Selected()) && !isField(Object()))
        events.SetSelected(&Object());
    UpdateState();
}
void Selectable::OnPointerExit(PointerEvent&) {
    _inside = false;
    UpdateState();
}
void Selectable::OnSelect() {
    _selected = true;
    UpdateState();
}
void Selectable::OnDeselect() {
    _selected = false;
    UpdateState();
}

void Button::OnPointerClick(PointerEvent& e) {
    if (e.Which == PointerEvent::Button::Left) Press();
}
void Button::Press() {
    if (IsActiveAndEnabled() && IsInteractable()) _clicked.OnNext();
}

// ── toggles

void Toggle::Enabled() {
    Selectable::Enabled();
    Show();
}

void Toggle::Show() {
    if (_check) _check->State.a = _isOn ? 1 : 0;
    if (OnLook) OnLook->SetActive(_isOn);
    if (OffLook) OffLook->SetActive(!_isOn);
    // Needed even if the selection state is the same, because the label's colour depends on
    // IsLit().
    UpdateState();
}

void Toggle::SetCheckGraphic(Graphic* graphic) {
    _check = graphic;
    Show();
}

void Toggle::SetIsOn(bool on) {
    if (on == _isOn) return;
    if (auto* group = _group.Get()) {
        if (!on && !group->AllowSwitchOff && group->ActiveToggle() == this) return;  // one has to stay on
        // The loop runs over a copy of the list, as a subscriber may regroup toggles while it is
        // being told.
        if (on)
            for (const auto& other : std::vector(group->_toggles))
                if (auto* o = other.Get(); o && o != this && o->_isOn) {
                    // Written directly: SetIsOn(false) would be refused here, since that toggle is
                    // still the group's active one when AllowSwitchOff is false.
                    o->_isOn = false;
                    o->Show();
                    o->_valueChanged.OnNext(false);
                }
    }
    _isOn = on;
    Show();
    _valueChanged.OnNext(on);
}

void Toggle::SetGroup(ToggleGroup* group) {
    // Also sweeps out handles whose toggles are gone. Joining the same group again just moves this
    // toggle to the end of the list.
    if (auto* old = _group.Get()) std::erase_if(old->_toggles, [this](const auto& t) { return !t || t.Get() == this; });
    _group = group;
    if (!group) return;
    group->_toggles.emplace_back(this);
    // The newcomer wins: if it is on, the toggles that were on go off and tell it, while its own
    // value stays and tells nothing.
    if (_isOn)
        for (const auto& other : std::vector(group->_toggles))
            if (auto* o = other.Get(); o && o != this) {
                if (!o->_isOn) continue;
                o->_isOn = false;
                o->Show();
                o->_valueChanged.OnNext(false);
            }
}

void Toggle::OnPointerClick(PointerEvent& e) {
    if (e.Which == PointerEvent::Button::Left) OnSubmit();
}
void Toggle::OnSubmit() {
    if (IsActiveAndEnabled() && IsInteractable()) SetIsOn(!_isOn);
}

Toggle* ToggleGroup::ActiveToggle() const {
    for (const auto& toggle : _toggles)
        if (toggle && toggle->IsOn()) return toggle.Get();
    return nullptr;
}

// ── sliders

void Slider::SetRange(float min, float max) {
    _min = min, _max = max;
    SetValue(_value);
    // SetValue() skips drawing when the value stays, yet its place may differ: 5 is at 0.5 in 0 to
    // 10, but at 0.25 in 0 to 20.
    Show();
}

void Slider::SetValue(float value) {
    if (WholeNumbers) value = std::round(value);
    // std::clamp needs ordered bounds; if _max is below _min, the value becomes _min.
    value = std::clamp(value, _min, std::max(_min, _max));
    if (std::exchange(_value, value) == value) return;
    Show();
    _valueChanged.OnNext(value);
}

void Slider::Show() {
    float share = _max > _min ? (_value - _min) / (_max - _min) : 0;
    // From here on share is a place on the bar, not a part of the range. For 3 in 0 to 10,
    // reversed, it is 0.7, and the fill reaches from 0.7 to 1.
    if (IsReversed()) share = 1 - share;
    const bool vertical = IsVertical();
    if (auto* fill = FillRect.Get()) {
        const float from = IsReversed() ? share : 0, to = IsReversed() ? 1 : share;
        vertical ? fill->SetAnchors({0, from}, {1, to}) : fill->SetAnchors({from, 0}, {to, 1});
    }
    if (auto* handle = HandleRect.Get())
        vertical ? handle->SetAnchors({.5f, share}, {.5f, share}) : handle->SetAnchors({share, .5f}, {share, .5f});
}

void Slider::SetFrom(const PointerEvent& e) {
    // The way of the handle: the rectangle that it is anchored in.
    auto* handle = HandleRect.Get();
    auto* way = handle ? handle->Object().Parent()->Rect() : Object().Rect();
    const Rect area = way->Rect();
    const Vec2 at = way->Object().ToWorld().Inverse()(e.Position) - _grip;
    // With an area from -100 that is 200 wide, 50 gives a share of 0.75, thus 7.5 in a range from
    // 0 to 10. The lower limit of 1 prevents a division by zero, and SetValue() clamps shares
    // beyond the ends.
    float share = IsVertical() ? (at.y - area.y) / std::max(area.h, 1.f) : (at.x - area.x) / std::max(area.w, 1.f);
    if (IsReversed()) share = 1 - share;
    SetValue(Lerp(_min, _max, share));
}

void Slider::OnPointerDown(PointerEvent& e) {
    Selectable::OnPointerDown(e);
    if (e.Which != PointerEvent::Button::Left || !IsInteractable()) return;
    // Stays zero for a press beside the handle, whose middle then goes to the pointer. A press on
    // the handle keeps the value and remembers the offset, so that the first drag doesn't make it
    // jump.
    _grip = {};
    if (auto* handle = HandleRect.Get()) {
        const Rect knob = handle->WorldRect();
        if (knob.Contains(e.Position)) {
            _grip = e.Position - knob.Center();
            return;
        }
    }
    SetFrom(e);
}

void Slider::OnDrag(PointerEvent& e) {
    if (e.Which == PointerEvent::Button::Left && IsInteractable()) SetFrom(e);
}

bool Slider::OnMove(MoveDirection direction) {
    const bool back = direction == (IsVertical() ? MoveDirection::Down : MoveDirection::Left);
    const bool on = direction == (IsVertical() ? MoveDirection::Up : MoveDirection::Right);
    if (!IsInteractable() || (!back && !on)) return false;
    const float step = WholeNumbers ? 1 : (_max - _min) / 10;
    // A reversed slider swaps the sign: with RightToLeft and 0 to 100, Right takes 10 away and
    // Left adds 10. At the end of the range the move still counts as handled.
    SetValue(_value + (on != IsReversed() ? step : -step));
    return true;
}

}  // namespace pelmora::engine

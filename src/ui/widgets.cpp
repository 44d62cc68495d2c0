#include "ui/widgets.h"

#include "ui/view_registry.h"

namespace pelmora {

// ── toggles

void Toggle::Start() {
    Tinted::Start();
    Show(IsOn());
    _changes = ValueChanged().Subscribe([this](bool isOn) { Show(isOn); });
}

void Toggle::SetPressedColor(bool isPressed) {
    if (!IsInteractable()) return;
    const engine::Color color = isPressed ? Colors.Pressed : Colors.Normal;
    for (const auto& graphic : Graphics())
        if (graphic && graphic != TargetGraphic)
            CrossFadeColor(*graphic, color.WithAlpha(IsShown(*graphic) ? color.a : 0), Colors.FadeDuration);
}

bool Toggle::IsShown(const engine::Graphic& graphic) const {
    if (IsOn()) return true;
    const auto* check = CheckGraphic() ? &CheckGraphic()->Object() : nullptr;
    for (auto* object = &graphic.Object(); check && object; object = object->Parent())
        if (object == check) return false;
    return !Contains(ToggleGraphics, graphic);
}

void Toggle::Show(bool isOn) {
    for (const auto& graphic : ToggleGraphics)
        if (graphic && !Contains(Graphics(), *graphic)) CrossFadeAlpha(*graphic, isOn ? 1 : 0, 0);
    if (!On || !Off) return;
    if (auto* image = Target ? Target.Get() : TargetGraphic ? TargetGraphic->GetComponent<engine::Image>() : nullptr)
        image->Picture = isOn ? On : Off;
}

// ── buttons

bool ButtonBase::GamepadPressed() {
    auto* pad = ButtonNo ? GetDataBagValue<IGamePadButtons>(*this) : nullptr;
    return pad && pad->ButtonPressed(*ButtonNo, *this);
}

void ButtonBase::OnPointerDown(engine::PointerEvent& e) {
    Tinted::OnPointerDown(e);
    _pressed = _inPointer = true;
}
void ButtonBase::OnPointerUp(engine::PointerEvent& e) {
    Tinted::OnPointerUp(e);
    _pressed = _inPointer = false;
}
void ButtonBase::OnPointerEnter(engine::PointerEvent& e) {
    Tinted::OnPointerEnter(e);
    _inPointer = true;
}
void ButtonBase::OnPointerExit(engine::PointerEvent& e) {
    Tinted::OnPointerExit(e);
    _inPointer = false;
}

void ButtonBase::SetNavigation(ITutorialNavigation::NavigationType type, bool isLeftHanded,
                               std::optional<std::string> message) {
    if (!Life().IsAlive()) return;
    if (!_tutorialNavigationView) {
        _tutorialNavigationView = CreateView("Prefabs/UI/TutorialNavigation", Object());
        _tutorialNavigationView->SetSiblingIndex(1);
    }
    if (auto* view = _tutorialNavigationView->GetComponent<ITutorialNavigation>())
        view->StartNavigation(Object(), type, message);
    SetNavigationLayout(isLeftHanded);
}

void ButtonBase::SetNavigationLayout(bool isLeftHanded) {
    if (!_tutorialNavigationView) return;
    if (auto* view = _tutorialNavigationView->GetComponent<ITutorialNavigation>())
        view->SetGuideBalloonLayout(isLeftHanded);
}

void ButtonBase::CancelNavigation() {
    if (_tutorialNavigationView) _tutorialNavigationView->Destroy();
}

namespace {
struct PressRelay final : engine::Component, engine::IPointerDown, engine::IPointerUp {
    void OnPointerDown(engine::PointerEvent& e) override { Tell(e, true); }
    void OnPointerUp(engine::PointerEvent& e) override { Tell(e, false); }
    void Tell(const engine::PointerEvent& e, bool isPressed) const {
        if (e.Which == engine::PointerEvent::Button::Left) pressed.OnNext(isPressed);
    }
    Subject<bool> pressed;
};
}  // namespace

const Subject<bool>& OnPressAsObservable(engine::Button& button) {
    auto* relay = button.GetComponent<PressRelay>();
    return relay ? relay->pressed : button.Object().AddComponent<PressRelay>().pressed;
}

bool CircleButton::IsRaycastLocationValid(engine::Vec2 canvasPoint) const {
    const engine::Vec2 at = Object().ToWorld().Inverse()(canvasPoint);
    return Distance == 0 || (at - Object().Rect()->Rect().Center()).Length() <= Distance;
}

}  // namespace pelmora

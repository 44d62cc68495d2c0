#include "ui/careful_buttons.h"

#include "ui/game_pad_controller.h"

namespace pelmora {

void PlaceChoiceFrame(engine::SceneObject& frame, engine::SceneObject* chosen) {
    frame.SetActive(chosen && frame.Engine().Events().IsOnTop(*chosen));
    if (!chosen || frame.Parent() == chosen) return;
    frame.SetParent(*chosen);
    frame.SetAsFirstSibling();  // below the sign of its game pad button
}

void CarefulButtons::Start() {
    _pad = GetDataBagValue<GamePadController>(*this);
    _frame = Object().FindDeep("frame");
    if (!_pad || !_frame) return;
    const auto bind = [this](GamePad::Button button, auto action) {
        Disposables() += _pad->ButtonDown(button).Subscribe([this, action] {
            if (_frame->IsActive()) action();
        });
    };
    using enum GamePad::DPadButtonType;
    bind(Left, [this] { Move({-1, 0}); });
    bind(Right, [this] { Move({1, 0}); });
    bind(Up, [this] { Move({0, 1}); });
    bind(Down, [this] { Move({0, -1}); });
    bind(GamePad::ButtonType::A, [this] { Chosen()->UIButton()->Press(); });
}

void CarefulButtons::LateStep() {
    const auto* chosen = Chosen();
    if (_frame) PlaceChoiceFrame(*_frame, chosen && _pad->IsInUse() ? &chosen->Object() : nullptr);
}

std::vector<CommonButton*> CarefulButtons::Shown() const {
    return Object().GetComponentsInChildren<CommonButton>();
}

CommonButton* CarefulButtons::Chosen() const {
    const auto shown = Shown();
    return shown.empty() ? nullptr : shown[std::min(_index, shown.size() - 1)];
}

void CarefulButtons::Move(engine::Vec2 way) {
    const auto place = [](const CommonButton& button) { return button.Object().Rect()->WorldRect().Center(); };
    const auto shown = Shown();
    const auto lies = [&](const CommonButton* button) {
        const auto distance = place(*button) - place(*Chosen());
        return distance.x * way.x + distance.y * way.y > 1;
    };
    const auto next = std::ranges::find_if(shown, lies);
    if (next != shown.end()) _index = size_t(next - shown.begin());
}

}  // namespace pelmora

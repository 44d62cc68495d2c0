#include "ui/careful_buttons.h"

#include "ui/game_pad_controller.h"

namespace pelmora {

void CarefulButtons::Start() {
    _pad = GetDataBagValue<GamePadController>(*this);
    _frame = Object().FindDeep("frame");
    if (!_pad || !_frame) return;
    const auto bind = [this](GamePad::Button button, auto action) {
        Disposables() += _pad->ButtonDown(button).Subscribe([this, action] {
            if (_frame->IsActive()) action();
        });
    };
    bind(GamePad::DPadButtonType::Left, [this] { _index = 0; });
    bind(GamePad::DPadButtonType::Right, [this] { _index = 1; });
    bind(GamePad::ButtonType::A, [this] { Chosen()->UIButton()->Press(); });
}

void CarefulButtons::LateStep() {
    auto* chosen = Chosen();
    if (!_frame || !chosen) return;
    _frame->SetActive(_pad->IsInUse() && GamePadController::IsButtonClickable(*chosen));
    if (_frame->Parent() == &chosen->Object()) return;
    _frame->SetParent(chosen->Object());
    _frame->SetAsFirstSibling();  // below the sign of its game pad button
}

CommonButton* CarefulButtons::Chosen() const {
    const auto shown = Object().GetComponentsInChildren<CommonButton>();
    return shown.empty() ? nullptr : shown[std::min(_index, shown.size() - 1)];
}

}  // namespace pelmora

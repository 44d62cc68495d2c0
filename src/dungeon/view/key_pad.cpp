#include "dungeon/view/key_pad.h"

namespace pelmora {

std::optional<Dir> KeyPad::TryGetMove() const {
    const auto now = Now();
    return now.Stick ? now.Stick : now.Held;
}
bool KeyPad::IsMove(Dir& dir) {
    const auto held = TryGetMove();
    _wasMoveHeld = _isMoveHeld;
    _isMoveHeld = held.has_value();
    if (held) dir = *held;
    return _isMoveHeld;
}

bool KeyPad::IsTurnPressed() {
    const bool isPressed = Now().IsTurn;
    if (!isPressed) {
        if (!_isAcceptBtnDirClicked) IsTurnGuided = false;
        _isAcceptBtnDirClicked = true;
    }
    return isPressed;
}
std::optional<Dir> KeyPad::TurnDirection() {
    const auto now = Now();
    const auto dir = now.IsTurnByPad && now.Stick ? now.Stick : now.Pointed;
    if (dir) _isAcceptBtnDirClicked = false;
    return dir;
}
void KeyPad::OnTurnClicked() {
    if (_isAcceptBtnDirClicked && !_isDashModeDisabled) ToggleDashButton();
}

void KeyPad::ToggleDashButton() {
    IsDashMode = !IsDashMode;
    Dash.OnNext(IsDashMode);
}
void KeyPad::SetupDashModeDisabled(bool isDisabled) {
    _isDashModeDisabled = isDisabled;
    if (isDisabled) TurnOffDash();
}

}  // namespace pelmora

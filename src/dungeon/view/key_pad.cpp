#include "dungeon/view/key_pad.h"

namespace pelmora {

namespace {
constexpr int kLeaving = 6;  // ticks at most from the turn button's release to that of the arrows
}

std::optional<Dir> KeyPad::TryGetMove() const {
    const auto now = Now();
    return now.Stick ? now.Stick : now.Held;
}
bool KeyPad::IsMove(Dir& dir) {
    const auto now = Now();
    auto move = now.Stick || now.Steady ? now.Steady : now.Held;
    if (!now.Stick) _leavingTicks = 0;
    if (_leavingTicks > 0) --_leavingTicks, move.reset();
    _wasMoveHeld = _isMoveHeld;
    _isMoveHeld = move || (_isMoveHeld && now.Stick);
    if (move) dir = *move;
    return move.has_value();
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
    const auto dir = now.IsTurnByPad && (now.Stick || now.Steady) ? now.Steady : now.Pointed;
    if (dir) _isAcceptBtnDirClicked = false;
    if (now.Stick) _leavingTicks = kLeaving;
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

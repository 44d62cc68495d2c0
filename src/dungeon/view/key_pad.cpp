#include "dungeon/view/key_pad.h"

namespace pelmora {

bool KeyPad::IsMove(Dir& dir) {
    const auto held = TryGetMove();
    _wasMoveHeld = _isMoveHeld;
    _isMoveHeld = held.has_value();
    if (held) dir = *held;
    return _isMoveHeld;
}
void KeyPad::ToggleDashButton() {
    IsDashMode = !IsDashMode;
    Dash.OnNext(IsDashMode);
}

}  // namespace pelmora

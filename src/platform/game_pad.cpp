#include "platform/game_pad.h"

#include <algorithm>

#include "engine/input.h"

namespace pelmora {

using engine::Control;

std::span<const GamePad::Binding> GamePad::Bindings() {
    using enum Control;
    using In = InGameButtonType;
    using Menu = ButtonType;
    using Pad = DPadButtonType;
    static constexpr Binding all[] = {
        {In::InGameAttack, {PadA, X}},
        {In::InGameDash, {PadB, C}},
        {In::InGameItem, {PadX, B}},
        {In::InGameTurn, {PadY, Shift}},
        {In::InGameShoot, {PadLB, Space}},
        {In::InGameSkew, {PadRB, Control::Control}},
        {In::InGameMap, {PadBack, Digit1}},
        {In::InGameMenu, {PadStart, M}},
        {In::InGameCrystal, {PadRT, Digit2}},
        {In::InGameStep, {PadLT, V}},
        {In::InGameSearch, {PadRS, F}},
        {Menu::A, {PadA, X, Return}},
        {Menu::B, {PadB, C}},
        {Menu::X, {PadX, V}},
        {Menu::Y, {PadY, B}},
        {Menu::LB, {PadLB, Digit1}},
        {Menu::RB, {PadRB, Digit2}},
        {Menu::Start, {PadStart, M}},
        {Menu::RT, {PadRT, Space}},
        {Pad::Up, {PadUp, StickUp, Up, W}},
        {Pad::Right, {PadRight, StickRight, Right, D}},
        {Pad::Down, {PadDown, StickDown, Down, S}},
        {Pad::Left, {PadLeft, StickLeft, Left, A}},
    };
    return all;
}

namespace {
Control Swapped(Control control) {
    switch (control) {
        case Control::PadA:
            return Control::PadB;
        case Control::PadB:
            return Control::PadA;
        case Control::PadX:
            return Control::PadY;
        case Control::PadY:
            return Control::PadX;
        default:
            return control;
    }
}
}  // namespace

template <class F>
bool GamePad::Any(Button button, F test) const {
    for (const auto& binding : Bindings())
        if (binding.Button == button)
            return std::any_of(std::begin(binding.Controls), std::end(binding.Controls), [&](Control c) {
                return c != Control::None && (_isUsed || c < engine::kFirstPadControl) &&
                       test(_isSwapped ? Swapped(c) : c);
            });
    return false;
}

bool GamePad::GetButton(Button button) const {
    return Any(button, [this](Control c) { return _input.IsHeld(c); });
}
// A second control of a button that is held already changes nothing.
bool GamePad::GetButtonDown(Button button) const {
    return GetButton(button) && !Any(button, [this](Control c) { return _input.WasHeld(c); });
}
bool GamePad::GetButtonUp(Button button) const {
    return !GetButton(button) && Any(button, [this](Control c) { return _input.WasHeld(c); });
}
bool GamePad::GetAnyButtonDown() const {
    const auto all = Bindings();
    return std::any_of(all.begin(), all.end(), [this](const Binding& b) { return GetButtonDown(b.Button); });
}

float GamePad::GetValue(Button button) const {
    float value = 0;
    Any(button, [&](Control c) { return value = std::max(value, _input.Value(c)), false; });
    return value;
}

}  // namespace pelmora

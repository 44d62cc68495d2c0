/*
 * Translates the game's buttons into physical controls and compares the input's present and
 * previous state to tell held, pressed and released apart. Each query about a button looks up its
 * binding, drops the controls that do not count, applies the A/B and X/Y exchange, and only then
 * asks the input. The bindings start as the built-in table; loading replaces their controls as a
 * whole or not at all, and saving writes them in the form that loading reads.
 */
#include "platform/game_pad.h"

#include <algorithm>
#include <array>
#include <sstream>

#include "engine/input.h"
#include "storage/storage.h"

namespace pelmora {

using engine::Control;

std::span<const GamePad::Binding> GamePad::Bindings() {
    using enum Control;
    using In = InGameButtonType;
    using Menu = ButtonType;
    using Pad = DPadButtonType;
    // Static, because the returned span must outlive the call, and because the constructor takes
    // the beginning from one call and the end from another: both must point into the same array.
    static constexpr Binding all[] = {
        {In::InGameAttack, {PadA, X}, "InGameButton+InGameAttack"},
        {In::InGameDash, {PadB, C}, "InGameButton+InGameDash"},
        {In::InGameItem, {PadX, B}, "InGameButton+InGameItem"},
        {In::InGameTurn, {PadY, Shift}, "InGameButton+InGameTurn"},
        {In::InGameShoot, {PadLB, Space}, "InGameButton+InGameShoot"},
        {In::InGameSkew, {PadRB, Control::Control}, "InGameButton+InGameSkew"},
        {In::InGameMap, {PadBack, Digit1}, "InGameButton+InGameMap"},
        {In::InGameMenu, {PadStart, M}, "InGameButton+InGameMenu"},
        {In::InGameCrystal, {PadRT, Digit2}, "InGameButton+InGameCrystal"},
        {In::InGameStep, {PadLT, V}, "InGameButton+InGameStep"},
        {In::InGameSearch, {PadRS, F}, "InGameButton+InGameSearch"},
        {Menu::A, {PadA, X, Return}, "MenuButton+A"},
        {Menu::B, {PadB, C}, "MenuButton+B"},
        {Menu::X, {PadX, V}, "MenuButton+X"},
        {Menu::Y, {PadY, B}, "MenuButton+Y"},
        {Menu::LB, {PadLB, Digit1}, "MenuButton+LB"},
        {Menu::RB, {PadRB, Digit2}, "MenuButton+RB"},
        {Menu::Start, {PadStart, M}, "MenuButton+Start"},
        {Menu::RT, {PadRT, Space}, "MenuButton+RT"},
        {Pad::Up, {PadUp, StickUp, Up, W}, "DPadButton+Up"},
        {Pad::Right, {PadRight, StickRight, Right, D}, "DPadButton+Right"},
        {Pad::Down, {PadDown, StickDown, Down, S}, "DPadButton+Down"},
        {Pad::Left, {PadLeft, StickLeft, Left, A}, "DPadButton+Left"},
    };
    return all;
}

namespace {
// Tells the pad's controls from keys of the same name in the file: "Pad:A" is a button of the pad,
// "A" a key.
constexpr std::string_view kPadPrefix = "Pad:";

// Applied when a button is queried, never to the bindings, so a saved file reads the same whether
// or not the buttons are exchanged. Applying it twice gives the control back.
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

const GamePad::Binding* GamePad::TryGetBinding(Button button) const {
    // With a run's buttons switched off, they have no binding, so queries give false, 0 or an
    // empty list, while menu buttons on the same controls go on working.
    if (!InGameEnabled && std::holds_alternative<InGameButtonType>(button)) return nullptr;
    // Variants compare their type as well as their number, so ButtonType::B and InGameAttack, both
    // 0, stay apart. The pointer returned is good only until the next successful load.
    const auto found = std::ranges::find(_bindings, button, &Binding::Button);
    return found == _bindings.end() ? nullptr : &*found;
}

std::vector<std::string_view> GamePad::GetKeyBindings(Button button) const {
    std::vector<std::string_view> keys;
    // Relies on the keyboard's controls coming before kFirstPadControl in the enumeration. By
    // default the menu's A yields the names of X and Return, in that order, and leaves out PadA.
    if (const auto* binding = TryGetBinding(button))
        for (const Control c : binding->Controls)
            if (c != Control::None && c < engine::kFirstPadControl) keys.push_back(NameOf(c));
    return keys;
}

// Runs the test on each control that counts until one passes. An unbound button gives false
// without any test.
template <class F>
bool GamePad::Any(Button button, F test) const {
    const auto* binding = TryGetBinding(button);
    return binding && std::ranges::any_of(binding->Controls, [&](Control c) {
               // The filter looks at the bound control and the test gets the exchanged one. This
               // is consistent because Swapped turns pad controls only into pad controls and
               // leaves keys alone.
               return c != Control::None && (_isUsed || c < engine::kFirstPadControl) &&
                      test(_isSwapped ? Swapped(c) : c);
           });
}

bool GamePad::GetButton(Button button) const {
    return Any(button, [this](Control c) { return _input.IsHeld(c); });
}
// A second control of a button that is held already changes nothing.
bool GamePad::GetButtonDown(Button button) const {
    return GetButton(button) && !Any(button, [this](Control c) { return _input.WasHeld(c); });
}
// Letting go of one of two held controls is no release; the button must have no held control left.
bool GamePad::GetButtonUp(Button button) const {
    return !GetButton(button) && Any(button, [this](Control c) { return _input.WasHeld(c); });
}
bool GamePad::GetAnyButtonDown() const {
    const auto all = Bindings();
    // Only the buttons are taken from the default table. GetButtonDown looks up their current
    // controls, so changed keys count.
    return std::any_of(all.begin(), all.end(), [this](const Binding& b) { return GetButtonDown(b.Button); });
}

float GamePad::GetValue(Button button) const {
    float value = 0;
    // The comma expression returns false every time, so that Any visits all the controls instead
    // of stopping at the first. Readings of 0.4 and 1 give 1.
    Any(button, [&](Control c) { return value = std::max(value, _input.Value(c)), false; });
    return value;
}

bool GamePad::IsStickPushed() const {
    using enum Control;
    const auto isHeld = [this](auto c) { return _input.IsHeld(c); };
    return _isUsed && std::ranges::any_of(std::array{StickUp, StickRight, StickDown, StickLeft}, isHeld);
}
// Each direction is a control of its own, so the difference gives a signed axis: 0.7 up and 0 down
// make 0.7, the reverse -0.7.
float GamePad::RightVertical() const {
    return _input.Value(Control::RightStickUp) - _input.Value(Control::RightStickDown);
}
float GamePad::RightHorizontal() const {
    return _input.Value(Control::RightStickRight) - _input.Value(Control::RightStickLeft);
}

void GamePad::LoadInternal(IStorage& storage) {
    if (!storage.Exists(FileName)) return SaveInternal(storage);
    std::istringstream lines;
    try {
        lines.str(ReadString(storage, FileName).value_or(""));
    } catch (const std::exception&) {
        return;
    }
    // Work goes on in a copy, so that a return halfway through leaves the bindings in use
    // untouched.
    auto loaded = _bindings;
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::string word;
        if (!(words >> word)) continue;
        const auto binding =
            std::find_if(loaded.begin(), loaded.end(), [&](const Binding& b) { return b.Name == word; });
        if (binding == loaded.end()) return;
        for (Control& control : binding->Controls) {
            // Cleared first, so that a line replaces all four controls: "MenuButton+A X" also
            // removes PadA and Return. If a button has two lines, the later one wins.
            control = Control::None;
            if (!(words >> word)) continue;
            control = word.starts_with(kPadPrefix) ? engine::PadControlNamed(word.substr(kPadPrefix.size()))
                                                   : engine::KeyNamed(word);
            if (control == Control::None) return;
        }
        // A fifth control rejects the whole file, as an unknown button or control does.
        if (words >> word) return;
    }
    _bindings = std::move(loaded);
}

void GamePad::SaveInternal(IStorage& storage) const {
    std::ostringstream text;
    text << "\xEF\xBB\xBF";  // the byte-order mark
    for (const auto& binding : _bindings) {
        text << binding.Name;
        // Empty places are skipped. A button without controls becomes a line with its name alone,
        // which loads as unbound.
        for (const Control control : binding.Controls)
            if (control != Control::None)
                text << ' ' << (control >= engine::kFirstPadControl ? kPadPrefix : "") << NameOf(control);
        text << '\n';
    }
    storage.Write(FileName, text.str());
}

}  // namespace pelmora

#include "engine/input.h"

#include <algorithm>

namespace pelmora::engine {

namespace {

// In the order of Control, from Return on; letters and digits name themselves.
constexpr std::string_view kKeys[] = {"Return", "Escape",  "Space", "Backspace", "Delete", "Tab",  "Home", "End",
                                      "Shift",  "Control", "Alt",   "Up",        "Right",  "Down", "Left"};
constexpr std::string_view kPad[] = {"A",
                                     "B",
                                     "X",
                                     "Y",
                                     "LB",
                                     "RB",
                                     "LT",
                                     "RT",
                                     "LS",
                                     "RS",
                                     "Back",
                                     "Start",
                                     "Up",
                                     "Right",
                                     "Down",
                                     "Left",
                                     "StickUp",
                                     "StickRight",
                                     "StickDown",
                                     "StickLeft",
                                     "RightStickUp",
                                     "RightStickRight",
                                     "RightStickDown",
                                     "RightStickLeft"};
static_assert(std::size(kKeys) == std::size_t(kFirstPadControl) - std::size_t(Control::Return));
static_assert(std::size(kPad) == std::size_t(Control::Count) - std::size_t(kFirstPadControl));

constexpr Control From(Control first, std::size_t offset) {
    return Control(std::size_t(first) + offset);
}

}  // namespace

Control KeyNamed(std::string_view name) {
    if (name.size() == 1) {
        if (name[0] >= 'A' && name[0] <= 'Z') return From(Control::A, name[0] - 'A');
        if (name[0] >= '0' && name[0] <= '9') return From(Control::Digit0, name[0] - '0');
    }
    for (std::size_t i = 0; i < std::size(kKeys); i++)
        if (kKeys[i] == name) return From(Control::Return, i);
    return Control::None;
}

Control PadControlNamed(std::string_view name) {
    for (std::size_t i = 0; i < std::size(kPad); i++)
        if (kPad[i] == name) return From(kFirstPadControl, i);
    return Control::None;
}

std::string_view NameOf(Control control) {
    if (control >= kFirstPadControl) return kPad[int(control) - int(kFirstPadControl)];
    if (control >= Control::Return) return kKeys[int(control) - int(Control::Return)];
    static constexpr char plain[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
    return control == Control::None ? std::string_view{} : std::string_view(plain + int(control) - int(Control::A), 1);
}

bool Input::WentAnythingDown() const {
    for (int control = 0; control < int(Control::Count); control++)
        if (WentDown(Control(control))) return true;
    return (_buttons & ~_buttonsBefore) != 0 ||
           std::any_of(_touches.begin(), _touches.end(), [](const Touch& t) { return t.Phase == TouchPhase::Began; });
}

void Input::Tell(Report report) {
    _reports.push_back(std::move(report));
    _quiet = false;
}

// What would undo a change of this very tick waits for the next one, and so does all that was reported after it.
void Input::Set(std::vector<std::pair<Control, float>> together) {
    Tell([this, together = std::move(together)] {
        for (const auto& [control, value] : together) {
            const bool before = _before[int(control)] >= kHeld, changed = (_now[int(control)] >= kHeld) != before;
            if (changed && (value >= kHeld) == before) return false;
        }
        for (const auto& [control, value] : together) _now[int(control)] = value;
        return true;
    });
}

void Input::SetTouch(int64_t finger, TouchPhase phase, Vec2 position) {
    Tell([=, this] {
        const auto touch =
            std::find_if(_touches.begin(), _touches.end(), [&](const Touch& t) { return t.Finger == finger; });
        if (touch == _touches.end()) {
            if (phase == TouchPhase::Began) _touches.push_back({finger, phase, position});
            return true;
        }
        if (touch->Phase != TouchPhase::Stationary && touch->Phase != TouchPhase::Moved) return false;
        touch->Phase = phase;
        touch->Position = position;
        return true;
    });
}

void Input::SetMouse(Vec2 position) {
    Tell([=, this] {
        _hasMouse = true;
        _mouse = position;
        return true;
    });
}

void Input::SetMouseButton(int button, bool held) {
    Tell([=, this] {
        const int bit = 1 << button;
        if ((_buttons ^ _buttonsBefore) & bit && held == bool(_buttonsBefore & bit)) return false;
        _buttons = held ? _buttons | bit : _buttons & ~bit;
        return true;
    });
}

void Input::AddWheel(Vec2 notches) {
    Tell([=, this] { return _wheel = _wheel + notches, true; });
}

void Input::Type(std::string text) {
    Tell([this, text = std::move(text)] {
        _composing.clear();
        _typed += text;
        return true;
    });
}

void Input::Compose(std::string text) {
    Tell([this, text = std::move(text)] { return _composing = text, true; });
}

void Input::SetPads(std::vector<std::string> names) {
    Tell([this, names = std::move(names)] {
        if (std::exchange(_pads, names) != names) _padsChanged.OnNext();
        return true;
    });
}

void Input::ReleaseAll() {
    Tell([this] {
        _now.fill(0);
        _buttons = 0;
        for (auto& touch : _touches) touch.Phase = TouchPhase::Canceled;
        return true;
    });
}

void Input::Tick() {
    if (_quiet) return;
    _before = _now;
    _buttonsBefore = _buttons;
    _wheel = {};
    _typed.clear();
    std::erase_if(_touches, [](const Touch& t) { return t.Phase >= TouchPhase::Ended; });
    for (auto& touch : _touches) touch.Phase = TouchPhase::Stationary;
    _quiet = _reports.empty();
    while (!_reports.empty() && _reports.front()()) _reports.pop_front();
}

}  // namespace pelmora::engine

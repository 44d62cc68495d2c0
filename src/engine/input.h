// Touches, mouse, keyboard and game pads. Devices and scripts report whenever they like; the game sees one state per
// tick, in which nothing short is lost: what goes down and up between two ticks is down for one tick.
#pragma once
#include <array>
#include <deque>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/geometry.h"
#include "tasks/events.h"

namespace pelmora::engine {

// Keys and pad controls alike; a pad control is named by its place on a standard pad.
enum class Control : uint8_t {
    None,
    A,
    B,
    C,
    D,
    E,
    F,
    G,
    H,
    I,
    J,
    K,
    L,
    M,
    N,
    O,
    P,
    Q,
    R,
    S,
    T,
    U,
    V,
    W,
    X,
    Y,
    Z,
    Digit0,
    Digit1,
    Digit2,
    Digit3,
    Digit4,
    Digit5,
    Digit6,
    Digit7,
    Digit8,
    Digit9,
    Return,
    Escape,
    Space,
    Backspace,
    Delete,
    Tab,
    Home,
    End,
    Shift,
    Control,
    Alt,
    Up,
    Right,
    Down,
    Left,
    PadA,
    PadB,
    PadX,
    PadY,
    PadLB,
    PadRB,
    PadLT,
    PadRT,
    PadLS,
    PadRS,
    PadBack,
    PadStart,
    PadUp,
    PadRight,
    PadDown,
    PadLeft,
    StickUp,
    StickRight,
    StickDown,
    StickLeft,
    RightStickUp,
    RightStickRight,
    RightStickDown,
    RightStickLeft,
    Count
};
constexpr Control kFirstPadControl = Control::PadA;

// "Return", "1", "Shift"; for pads "A", "LB", "Up". None for an unknown name.
Control KeyNamed(std::string_view name);
Control PadControlNamed(std::string_view name);
std::string_view NameOf(Control control);

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };
struct Touch {
    int64_t Finger = 0;
    TouchPhase Phase = TouchPhase::Began;
    Vec2 Position;  // on the canvas
};

class Input {
public:
    // ── what the game reads
    float Value(Control c) const { return _typing && c < kFirstPadControl ? 0 : _now[int(c)]; }  // 0 to 1
    bool IsHeld(Control c) const { return Value(c) >= kHeld; }
    bool WentDown(Control c) const { return IsHeld(c) && _before[int(c)] < kHeld; }
    bool WasHeld(Control c) const {
        return !(_typing && c < kFirstPadControl) && _before[int(c)] >= kHeld;
    }  // one tick ago
    bool WentUp(Control c) const { return _now[int(c)] < kHeld && _before[int(c)] >= kHeld; }
    const std::vector<Touch>& Touches() const { return _touches; }
    bool HasMouse() const { return _hasMouse; }
    Vec2 MousePosition() const { return _mouse; }
    bool MouseHeld(int button) const { return _buttons >> button & 1; }  // 0 left, 1 right, 2 middle
    bool MouseWentUp(int button) const { return (~_buttons & _buttonsBefore) >> button & 1; }
    Vec2 Wheel() const { return _wheel; }  // notches; y upward
    const std::string& Typed() const { return _typed; }
    const std::string& Composing() const { return _composing; }  // what an input method is still working on
    int PadCount() const { return int(_pads.size()); }
    const std::vector<std::string>& Pads() const { return _pads; }  // their names
    const Subject<>& PadsChanged() const { return _padsChanged; }
    bool IsQuiet() const { return _quiet; }  // nothing has changed since the last tick
    bool WentAnythingDown() const;           // a key, a button or a finger

    // ── what devices and scripts report
    void Set(Control control, float value) { Set({{control, value}}); }
    void Set(std::vector<std::pair<Control, float>> together);  // no tick sees only some of them
    void SetTouch(int64_t finger, TouchPhase phase, Vec2 position);
    void SetMouse(Vec2 position);
    void SetMouseButton(int button, bool held);
    void AddWheel(Vec2 notches);
    void Type(std::string text);
    void Compose(std::string text);
    void SetPads(std::vector<std::string> names);
    void ReleaseAll();                                 // the window lost its focus: nothing stays pressed
    void SetTyping(bool typing) { _typing = typing; }  // the keyboard belongs to a text field for the rest of the tick

    void Tick();

private:
    static constexpr float kHeld = 0.3f;
    // Tells whether the report fits into this tick; if not, it and all after it wait for the next one.
    using Report = std::function<bool()>;
    void Tell(Report report);
    std::deque<Report> _reports;
    std::array<float, std::size_t(Control::Count)> _now{}, _before{};
    std::vector<Touch> _touches;
    bool _hasMouse = false, _typing = false;
    Vec2 _mouse, _wheel;
    int _buttons = 0, _buttonsBefore = 0;
    std::vector<std::string> _pads;
    std::string _typed, _composing;
    Subject<> _padsChanged;
    bool _quiet = true;
};

}  // namespace pelmora::engine

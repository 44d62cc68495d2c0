#include "engine/window_events.h"

#include <SDL.h>

#include <csignal>

#include "engine/device.h"
#include "engine/events.h"
#include "engine/input.h"
#include "engine/selectable.h"

namespace pelmora::engine {

namespace {

Control KeyPrinted(SDL_Keycode key) {
    if (key >= SDLK_a && key <= SDLK_z) return Control(int(Control::A) + key - SDLK_a);
    if (key >= SDLK_0 && key <= SDLK_9) return Control(int(Control::Digit0) + key - SDLK_0);
    constexpr std::pair<SDL_Keycode, Control> others[] = {
        {SDLK_RETURN, Control::Return},  {SDLK_KP_ENTER, Control::Return}, {SDLK_ESCAPE, Control::Escape},
        {SDLK_AC_BACK, Control::Escape}, {SDLK_SPACE, Control::Space},     {SDLK_BACKSPACE, Control::Backspace},
        {SDLK_DELETE, Control::Delete},  {SDLK_TAB, Control::Tab},         {SDLK_HOME, Control::Home},
        {SDLK_END, Control::End},        {SDLK_LSHIFT, Control::Shift},    {SDLK_RSHIFT, Control::Shift},
        {SDLK_LCTRL, Control::Control},  {SDLK_RCTRL, Control::Control},   {SDLK_LALT, Control::Alt},
        {SDLK_RALT, Control::Alt},       {SDLK_UP, Control::Up},           {SDLK_RIGHT, Control::Right},
        {SDLK_DOWN, Control::Down},      {SDLK_LEFT, Control::Left}};
    for (const auto& [code, control] : others)
        if (code == key) return control;
    return Control::None;
}

// A key is what is printed on it. But W, A, S and D are those where the hand expects them, whatever is printed there,
// and a key with a letter that isn't Latin counts by its place, too.
Control KeyOf(const SDL_Keysym& key) {
    const bool isLetter = key.scancode >= SDL_SCANCODE_A && key.scancode <= SDL_SCANCODE_Z;
    const Control place = isLetter ? Control(int(Control::A) + key.scancode - SDL_SCANCODE_A) : Control::None;
    if (place == Control::W || place == Control::A || place == Control::S || place == Control::D) return place;
    const Control printed = KeyPrinted(key.sym);
    return printed == Control::None ? place : printed;
}

Control ButtonOf(int button) {
    constexpr std::pair<int, Control> buttons[] = {{SDL_CONTROLLER_BUTTON_A, Control::PadA},
                                                   {SDL_CONTROLLER_BUTTON_B, Control::PadB},
                                                   {SDL_CONTROLLER_BUTTON_X, Control::PadX},
                                                   {SDL_CONTROLLER_BUTTON_Y, Control::PadY},
                                                   {SDL_CONTROLLER_BUTTON_LEFTSHOULDER, Control::PadLB},
                                                   {SDL_CONTROLLER_BUTTON_RIGHTSHOULDER, Control::PadRB},
                                                   {SDL_CONTROLLER_BUTTON_LEFTSTICK, Control::PadLS},
                                                   {SDL_CONTROLLER_BUTTON_RIGHTSTICK, Control::PadRS},
                                                   {SDL_CONTROLLER_BUTTON_BACK, Control::PadBack},
                                                   {SDL_CONTROLLER_BUTTON_START, Control::PadStart},
                                                   {SDL_CONTROLLER_BUTTON_DPAD_UP, Control::PadUp},
                                                   {SDL_CONTROLLER_BUTTON_DPAD_RIGHT, Control::PadRight},
                                                   {SDL_CONTROLLER_BUTTON_DPAD_DOWN, Control::PadDown},
                                                   {SDL_CONTROLLER_BUTTON_DPAD_LEFT, Control::PadLeft}};
    for (const auto& [code, control] : buttons)
        if (code == button) return control;
    return Control::None;
}

// A stick's axis drives two controls, one for each way.
struct Axes {
    Control less, more;
};
Axes AxesOf(int axis) {
    switch (axis) {
        case SDL_CONTROLLER_AXIS_LEFTX:
            return {Control::StickLeft, Control::StickRight};
        case SDL_CONTROLLER_AXIS_LEFTY:
            return {Control::StickUp, Control::StickDown};
        case SDL_CONTROLLER_AXIS_RIGHTX:
            return {Control::RightStickLeft, Control::RightStickRight};
        case SDL_CONTROLLER_AXIS_RIGHTY:
            return {Control::RightStickUp, Control::RightStickDown};
        case SDL_CONTROLLER_AXIS_TRIGGERLEFT:
            return {Control::None, Control::PadLT};
        case SDL_CONTROLLER_AXIS_TRIGGERRIGHT:
            return {Control::None, Control::PadRT};
        default:
            return {Control::None, Control::None};
    }
}

}  // namespace

WindowEvents::WindowEvents(Engine& engine, Screen& screen) : _engine(engine), _screen(screen) {
    // Else a tap would count twice: as a touch and as a click.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
    SDL_StopTextInput();
    // SDL closes the window on SIGTERM and SIGINT. A closed terminal sends SIGHUP, which stays ignored under nohup.
    if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
    engine.Device().HasBackKey = std::string_view(SDL_GetPlatform()) == "Android";
    _subscriptions += engine.Device().MoveToBackground().Subscribe([this] { SDL_MinimizeWindow(_screen.Window()); });
    // SDL keeps the display lit and the machine awake, which only a game that is looked at may do.
    _subscriptions += engine.Device().Paused().Subscribe(
        [](bool isPaused) { isPaused ? SDL_EnableScreenSaver() : SDL_DisableScreenSaver(); });
}

WindowEvents::~WindowEvents() {
    for (const auto& [id, pad] : _pads) SDL_GameControllerClose(pad);
    SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
}

void WindowEvents::Wait() {
    if (_pads.empty())
        SDL_WaitEvent(nullptr);
    else
        SDL_Delay(50);  // with a pad, SDL's own wait would poll every millisecond
}

void WindowEvents::TellPads() {
    std::vector<std::string> names;
    for (const auto& [id, pad] : _pads) {
        const char* const name = SDL_GameControllerName(pad);
        names.emplace_back(name ? name : "Pad");
    }
    _engine.Input().SetPads(std::move(names));
}

bool WindowEvents::IsHeld(int button, int exceptOn) const {
    return std::ranges::any_of(_pads, [&](const auto& pad) {
        return pad.first != exceptOn && SDL_GameControllerGetButton(pad.second, SDL_GameControllerButton(button));
    });
}

// Not by events: a worn stick may tremble around the point where it counts, more often than there are ticks to tell it.
void WindowEvents::ReadSticks() {
    for (int axis = 0; axis < SDL_CONTROLLER_AXIS_MAX; axis++) {
        int least = 0, most = 0;
        for (const auto& [id, pad] : _pads) {
            const int value = SDL_GameControllerGetAxis(pad, SDL_GameControllerAxis(axis));
            least = std::min(least, value), most = std::max(most, value);
        }
        const auto [less, more] = AxesOf(axis);
        for (const auto& [control, value] : {std::pair(less, -least), std::pair(more, most)})
            if (control != Control::None && std::exchange(_pushed[control], value) != value)
                _engine.Input().Set(control, std::min(float(value) / 32767, 1.f));
    }
}

// The number pad's keys are the arrows that are printed on them, those in its corners two at once; 5 waits a turn. A
// corner counts alone until another key goes down, since 7 and 9 together would be a step straight up.
void WindowEvents::SetNumber(int key, bool isDown) {
    constexpr int kNoCorners = 0272;
    constexpr std::pair<Control, int> meanings[] = {
        {Control::Up, 0700}, {Control::Right, 0444}, {Control::Down, 0007}, {Control::Left, 0111}, {Control::V, 0020}};
    const int before = _countingNumbers;
    _heldNumbers = isDown ? _heldNumbers | key : _heldNumbers & ~key;
    if (isDown)
        _countingNumbers = key & kNoCorners ? _heldNumbers & kNoCorners : key;
    else if (!(_countingNumbers &= ~key))
        _countingNumbers = _heldNumbers;
    std::vector<std::pair<Control, float>> changes;
    for (const auto& [control, keys] : meanings)
        if (const bool isHeld = _countingNumbers & keys; isHeld != bool(before & keys))
            changes.emplace_back(control, isHeld);
    _engine.Input().Set(std::move(changes));
}

void WindowEvents::Pump() {
    auto& input = _engine.Input();
    auto& device = _engine.Device();
    const auto set = [&](Control control, float value) {
        if (control != Control::None) input.Set(control, value);
    };
    int width = int(kCanvasSize.x), height = int(kCanvasSize.y);
    SDL_GetWindowSize(_screen.Window(), &width, &height);

    for (SDL_Event e; SDL_PollEvent(&e);) switch (e.type) {
            case SDL_QUIT:
                device.Quit();
                break;
            case SDL_APP_WILLENTERBACKGROUND:
                device.SetPaused(true);
                break;
            case SDL_APP_DIDENTERFOREGROUND:
                device.SetPaused(false);
                break;
            case SDL_WINDOWEVENT:
                if (e.window.event == SDL_WINDOWEVENT_FOCUS_LOST) input.ReleaseAll();
                if (e.window.event == SDL_WINDOWEVENT_MINIMIZED) device.SetPaused(true);
                if (e.window.event == SDL_WINDOWEVENT_RESTORED || e.window.event == SDL_WINDOWEVENT_MAXIMIZED)
                    device.SetPaused(false);
                break;
            case SDL_KEYDOWN:
            case SDL_KEYUP:
                if (e.key.repeat) break;
                if (const int number = e.key.keysym.scancode - SDL_SCANCODE_KP_1; number >= 0 && number < 9)
                    SetNumber(1 << number, e.type == SDL_KEYDOWN && !_typing);
                else
                    set(KeyOf(e.key.keysym), e.type == SDL_KEYDOWN);
                break;
            case SDL_TEXTINPUT:
                input.Type(e.text.text);
                break;
            case SDL_TEXTEDITING:
                input.Compose(e.edit.text);
                break;
            case SDL_MOUSEMOTION:
                input.SetMouse(_screen.ToCanvas({float(e.motion.x), float(e.motion.y)}));
                break;
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP: {
                const int button = e.button.button == SDL_BUTTON_LEFT ? 0 : e.button.button == SDL_BUTTON_RIGHT ? 1 : 2;
                input.SetMouse(_screen.ToCanvas({float(e.button.x), float(e.button.y)}));
                input.SetMouseButton(button, e.type == SDL_MOUSEBUTTONDOWN);
                break;
            }
            case SDL_MOUSEWHEEL:
                input.AddWheel({e.wheel.preciseX, e.wheel.preciseY});
                break;
            case SDL_FINGERDOWN:
            case SDL_FINGERMOTION:
            case SDL_FINGERUP:
                // A touchpad moves the mouse.
                if (SDL_GetTouchDeviceType(e.tfinger.touchId) > SDL_TOUCH_DEVICE_DIRECT) break;
                input.SetTouch(e.tfinger.fingerId,
                               e.type == SDL_FINGERDOWN ? TouchPhase::Began
                               : e.type == SDL_FINGERUP ? TouchPhase::Ended
                                                        : TouchPhase::Moved,
                               _screen.ToCanvas({e.tfinger.x * float(width), e.tfinger.y * float(height)}));
                break;
            case SDL_CONTROLLERDEVICEADDED:
                if (auto* pad = SDL_GameControllerOpen(e.cdevice.which))
                    _pads[SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(pad))] = pad;
                TellPads();
                break;
            case SDL_CONTROLLERDEVICEREMOVED:
                if (const auto pad = _pads.find(e.cdevice.which); pad != _pads.end()) {
                    SDL_GameControllerClose(pad->second);
                    _pads.erase(pad);
                    for (int button = 0; button < SDL_CONTROLLER_BUTTON_MAX; button++)
                        if (!IsHeld(button)) set(ButtonOf(button), 0);
                }
                TellPads();
                break;
            case SDL_CONTROLLERBUTTONDOWN:
            case SDL_CONTROLLERBUTTONUP:
                set(ButtonOf(e.cbutton.button), e.cbutton.state || IsHeld(e.cbutton.button, e.cbutton.which));
                break;
        }
    ReadSticks();

    // Text input, with a phone's keyboard or an input method, is on only while a field is selected.
    const auto* selected = _engine.Events().Selected();
    const bool typing = selected && selected->GetComponent<InputField>();
    if (typing != std::exchange(_typing, typing)) typing ? SDL_StartTextInput() : SDL_StopTextInput();
}

}  // namespace pelmora::engine

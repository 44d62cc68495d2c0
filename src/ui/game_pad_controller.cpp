#include "ui/game_pad_controller.h"

#include <algorithm>
#include <cmath>

#include "engine/events.h"
#include "engine/selectable.h"
#include "gamemodels/option_model.h"
#include "ui/widgets.h"

namespace pelmora {

namespace {
constexpr float kThreshold = 0.3f;
constexpr int kFirstRepeat = 31, kRepeat = 7;  // ticks: just over half a second, then just over a tenth
constexpr int kJoining = 3;                    // ticks at most from the first of two arrows to the second
}  // namespace

bool GamePadController::ShowsIcons() const {
    return _option.IsUseGamePad && Engine().Input().PadCount() > 0;
}

void GamePadController::Wake() {
    for (const auto& binding : GamePad::Bindings()) _buttons[binding.Button];
    Disposables() += _option.IsUseGamePad.Subscribe([this](bool isUsed) {
        Pad.SetIsUsed(isUsed);
        _iconsChanged.OnNext();
    });
    Disposables() += _option.SwapButtons.Subscribe([this](bool isSwapped) {
        Pad.SwapButtons(isSwapped);
        _iconsChanged.OnNext();
    });
    Disposables() += Engine().Input().PadsChanged().Subscribe([this] { _iconsChanged.OnNext(); });
    // A touch clears the selection mark; only a text field that is being edited stays selected.
    Disposables() += Engine().Events().PointerReported().Subscribe([this](engine::Vec2, bool) {
        _isInUse = false;
        auto& events = Engine().Events();
        if (events.Selected() && !events.Selected()->GetComponent<engine::IUpdateSelected>())
            events.SetSelected(nullptr);
    });
}

void GamePadController::Step() {
    if (Engine().Input().IsQuiet() && !_isPushed) return;
    _isInUse |= Pad.GetAnyButtonDown();
    // All are read before any is told: a press may swap the buttons.
    std::vector<GamePad::Button> pressed, released;
    for (const auto& [button, controls, name] : Pad.CurrentBindings()) {
        if (std::holds_alternative<GamePad::DPadButtonType>(button)) continue;
        if (Pad.GetButtonDown(button)) pressed.push_back(button);
        if (Pad.GetButtonUp(button)) released.push_back(button);
    }
    for (const auto& button : pressed) _buttons[button].down.OnNext();
    for (const auto& button : released) _buttons[button].up.OnNext();
    using enum GamePad::DPadButtonType;
    const float vertical = Pad.LeftVertical(), horizontal = Pad.LeftHorizontal();
    FollowAxis();
    _isPushed = vertical != 0 || horizontal != 0 || std::ranges::any_of(_pointed, &std::optional<Dir>::has_value);
    Repeat(Down, -vertical);
    Repeat(Up, vertical);
    Repeat(Left, -horizontal);
    Repeat(Right, horizontal);
}

void GamePadController::StopRepeating() {
    for (auto& [button, streams] : _buttons) streams.next = 0;
}

void GamePadController::Repeat(GamePad::DPadButtonType direction, float push) {
    auto& streams = _buttons[direction];
    if (push < kThreshold) {
        if (std::exchange(streams.held, 0) > 0) streams.up.OnNext();
        return;
    }
    const bool tells = streams.held == 0 || streams.held == streams.next;
    if (tells) streams.next = streams.held + (streams.held == 0 ? kFirstRepeat : kRepeat);
    ++streams.held;
    if (tells) streams.down.OnNext();
}

const GamePadController::Streams& GamePadController::Of(GamePad::Button button) const {
    const auto found = _buttons.find(button);
    if (found == _buttons.end()) throw std::invalid_argument("no control of the game pad stands for this button");
    return found->second;
}
const Subject<>& GamePadController::ButtonDown(GamePad::Button button) const {
    return Of(button).down;
}
const Subject<>& GamePadController::ButtonUp(GamePad::Button button) const {
    return Of(button).up;
}

Subscription GamePadController::ButtonDown(GamePad::Button button, engine::Component& target,
                                           std::function<void()> action) const {
    return ButtonDown(button).Subscribe([target = engine::Handle(target), action = std::move(action)] {
        if (target && IsButtonClickable(*target)) action();
    });
}

Scope GamePadController::ButtonPress(GamePad::Button button, std::function<void(bool)> action) const {
    Scope scope;
    scope += ButtonDown(button).Subscribe([action] { action(true); });
    scope += ButtonUp(button).Subscribe([action] { action(false); });
    return scope;
}

Scope GamePadController::PressButtonPress(GamePad::Button button, engine::Button& target,
                                          std::function<void(bool)> action) const {
    Scope scope;
    scope += OnPressAsObservable(target).Subscribe(action);
    scope += ButtonDown(button, target, [action] { action(true); });
    scope += ButtonUp(button).Subscribe([action] { action(false); });
    return scope;
}

bool GamePadController::ButtonPressed(GamePad::InGameButtonType button, engine::Selectable& target) {
    if (!ButtonPressed(button)) {
        _meantForDialogs.erase(button);
        return false;
    }
    if (!IsButtonClickable(target)) {
        _meantForDialogs.insert(button);
        return false;
    }
    // Who holds the turn button before the floor has appeared wants to turn; without it, the arrows would walk.
    if (button != GamePad::InGameButtonType::InGameTurn && _meantForDialogs.contains(button)) return false;
    Engine().Events().SetSelected(&target.Object());
    return true;
}

bool GamePadController::IsButtonClickable(const engine::Component& target) {
    return target.Engine().Events().IsOnTop(target.Object());
}

std::optional<Dir> GamePadController::Pointed() const {
    const engine::Vec2 stick{Pad.LeftHorizontal(), Pad.LeftVertical()};
    if (stick.x * stick.x + stick.y * stick.y <= kThreshold * kThreshold) return {};
    const float angle = std::atan2(stick.y, stick.x) * 57.29578f + 180 + 22.5f;
    constexpr Dir sectors[] = {Dir::W, Dir::SW, Dir::S, Dir::SE, Dir::E, Dir::NE, Dir::N, Dir::NW, Dir::W};
    return sectors[int(angle / 45)];
}

std::optional<Dir> GamePadController::Allow(std::optional<Dir> dir, const engine::Component& target) const {
    if (!dir || !IsButtonClickable(target)) return {};
    if (!IsDiagonal(*dir) && ButtonPressed(GamePad::InGameButtonType::InGameSkew)) return {};
    return dir;
}

void GamePadController::FollowAxis() {
    const auto now = Pointed();
    std::shift_right(_pointed.begin(), _pointed.end(), 1);
    _pointed.front() = now;
    if (!now && _steady) _pointed.fill({});  // what has counted ends at once
    const auto isDiagonal = [](const auto& dir) { return dir && IsDiagonal(*dir); };
    const bool isClear = isDiagonal(now) || Pad.IsStickPushed();
    _steady = isClear ? now : std::ranges::any_of(_pointed, isDiagonal) ? std::nullopt : _pointed[kJoining];
}

}  // namespace pelmora

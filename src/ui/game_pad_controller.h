// The game pad, or the keyboard in its place, as screens use it. Found in the data bag.
//     DataContextDisposables() += pad.ButtonDown(GamePad::ButtonType::X, _list, [this] { Sort(); });
// Buttons need none of this: their template says pad="X" (see CommonButton).
#pragma once
#include <array>
#include <map>
#include <set>

#include "masterdata/dir.h"
#include "platform/game_pad.h"
#include "ui/element.h"

namespace pelmora {

namespace engine {
class Button;
}
class OptionModel;

class GamePadController final : public TypedBehaviour, public IGamePadButtons {
public:
    GamePadController(const engine::Input& input, const OptionModel& option) : Pad(input), _option(option) {}

    GamePad Pad;
    bool ShowsIcons() const;  // guides to a pad's buttons: not while there is only the keyboard
    const Subject<>& IconsChanged() const { return _iconsChanged; }  // whether they show, or what
    // Whether the player touched the pad or the keyboard last. What is selected shows only then.
    bool IsInUse() const { return _isInUse; }

    void StopRepeating();  // a direction that is held when a dialog comes up moves nothing there

    const Subject<>& ButtonDown(GamePad::Button button) const;  // directions repeat while they are held
    const Subject<>& ButtonUp(GamePad::Button button) const;
    // Only while the target is on top, where a finger could reach it.
    Subscription ButtonDown(GamePad::Button button, engine::Component& target, std::function<void()> action) const;

    // For what lasts while a button is held: true when it goes down, false when it is let go.
    Scope ButtonPress(GamePad::Button button, std::function<void(bool)> action) const;
    // The same for a button on the screen, which the pad's presses while a finger could reach it.
    Scope PressButtonPress(GamePad::Button button, engine::Button& target, std::function<void(bool)> action) const;

    bool ButtonPressed(GamePad::InGameButtonType button) const { return Pad.GetButton(button); }
    bool ButtonPressed(GamePad::InGameButtonType button, engine::Selectable& target) override;
    static bool IsButtonClickable(const engine::Component& target);
    // Where the stick or the arrows point, north being up; only diagonals while the button for them is held.
    std::optional<Dir> TryGetAxis(const engine::Component& target) const { return Allow(Pointed(), target); }
    // The same for what must not be done by mistake. Fingers never press two arrows in the same tick, nor leave them.
    // So a single arrow counts three ticks later, and not within nine ticks of a diagonal.
    std::optional<Dir> TryGetSteadyAxis(const engine::Component& target) const { return Allow(_steady, target); }

protected:
    void Wake() override;
    void Step() override;

private:
    struct Streams {
        Subject<> down, up;
        int held = 0, next = 0;  // ticks that a direction has been held, and when it tells again
    };
    const Streams& Of(GamePad::Button button) const;
    void Repeat(GamePad::DPadButtonType direction, float push);
    std::optional<Dir> Pointed() const;
    std::optional<Dir> Allow(std::optional<Dir> dir, const engine::Component& target) const;
    void FollowAxis();
    const OptionModel& _option;
    std::map<GamePad::Button, Streams> _buttons;
    // Held since a dialog was open: what closed it must not also strike.
    std::set<GamePad::InGameButtonType> _meantForDialogs;
    Subject<> _iconsChanged;
    bool _isInUse = false, _isPushed = false;
    std::optional<Dir> _steady;
    std::array<std::optional<Dir>, 9> _pointed;  // in the last ticks, the latest first
};

}  // namespace pelmora

#pragma once
#include <functional>
#include <optional>

#include "masterdata/dir.h"
#include "tasks/events.h"

namespace pelmora {

// What the player holds and presses, by touch, game pad and keyboard alike. The run asks for it once per tick. A button
// is seen as soon as somebody subscribes to what it does.
class KeyPad {
public:
    // What is held at this moment. The screen answers; without one nobody presses anything.
    struct Touches {
        std::optional<Dir> Stick;    // of the game pad, or the arrows
        std::optional<Dir> Steady;   // the same, when it is clear whether one arrow is meant or two
        std::optional<Dir> Held;     // the direction button that the finger went down on and still touches
        std::optional<Dir> Pointed;  // the one that it touches, wherever it came from
        bool IsTurn = false, IsTurnByPad = false, IsAttack = false, IsStep = false, IsMap = false;
    };
    std::function<Touches()> Now = [] { return Touches(); };

    std::optional<Dir> TryGetMove() const;
    bool IsMove(Dir& dir);  // and remembers whether it was held at the last question
    bool WasMoveHeld() const { return _wasMoveHeld; }
    bool IsTurnPressed();
    std::optional<Dir> TurnDirection();  // while it is pressed
    bool IsAttackPressed() const { return Now().IsAttack; }
    bool IsStepPressed() const { return Now().IsStep; }
    bool IsMapPressed() const { return Now().IsMap; }

    Property<bool> IsDashMode, IsAIDashMode, AutoDashInvalid;
    Subject<> OpenMenu, Shoot, Item, Crystal, Search, AiDashModeChanged;
    Subject<bool> Dash;
    void ToggleDashButton();
    void TurnOffDash() {
        if (IsDashMode) ToggleDashButton();
    }
    void SetupDashModeDisabled(bool isDisabled);
    void OnTurnClicked();

    // ── how it looks
    Property<bool> IsLeftHanded;
    Property<bool> IsTurnGuided, IsAttackGuided, IsItemGuided;  // the tutorial points there
    void SetupKeyPad(bool isLeftHanded) { IsLeftHanded = isLeftHanded; }

private:
    bool _wasMoveHeld = false, _isMoveHeld = false;
    bool _isAcceptBtnDirClicked = true;  // false: the turn button has turned somebody, so its release switches nothing
    bool _isDashModeDisabled = false;
    int _leavingTicks = 0;  // in which arrows that are still held from a turn lead nowhere
};

}  // namespace pelmora

#pragma once
#include <optional>

#include "dungeon/core/dir.h"
#include "tasks/events.h"

namespace pelmora {

// What the player holds and presses, from touch and game pad alike. The run asks for it once per tick.
class KeyPad {
public:
    std::optional<Dir> TryGetMove() const { return {}; }
    bool IsMove(Dir& dir);  // and remembers whether it was held at the last question
    bool WasMoveHeld() const { return _wasMoveHeld; }
    std::optional<Dir> TurnDirection() const { return {}; }
    bool IsTurnPressed() const { return false; }
    bool IsAttackPressed() const { return false; }
    bool IsStepPressed() const { return false; }
    bool IsMapPressed() const { return false; }

    bool IsDashMode = false, IsAIDashMode = false, AutoDashInvalid = false;
    Subject<> OpenMenu, Shoot, Item, Crystal, Search, AiDashModeChanged;
    Subject<bool> Dash;
    void ToggleDashButton();
    void ShowSideButtons(bool) {}

private:
    bool _wasMoveHeld = false, _isMoveHeld = false;
};

}  // namespace pelmora

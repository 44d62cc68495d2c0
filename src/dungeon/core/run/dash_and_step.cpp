#include "dungeon/core/run/dash_and_step.h"

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/view/key_pad.h"
#include "masterdata/status_type.h"
#include "savedata/player_act_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

bool DashAndStep::TryContinue() {
    if (_isPlayerStepping) {
        if (_sys.KeyPad().IsStepPressed()) {
            if (_wasFed && _sys.Player().Satiety() == 0) StopPlayerStepping();  // from now on hunger hurts
            if (!_isStopPlayerStepping) Step();
            return true;
        }
        StopPlayerStepping();
        _isPlayerStepping = false;
        _sys.Player().PlayWalk();
    }
    return TryAIDashNavigate();
}

Dir DashAndStep::UpdateAdjacentEnemies() {
    return _adjacentEnemyChecker.Update(_sys.Player(), _sys.GetEnemies(), _sys.Floor());
}

// ── stepping

void DashAndStep::StartStepping() {
    _isPlayerStepping = true;
    _isStopPlayerStepping = false;
    if (_sys.Audio) _playerSteppingSound = Play(_sys, GetPlayList(SoundEffects::PlayerStepping));
    Step();
}
void DashAndStep::Step() {
    _wasFed = _sys.Player().Satiety() > 0;
    _sys.Execute({PlayerActType::Stepping, _sys.Player().Dir});
}
void DashAndStep::StopPlayerStepping() {
    if (!_isPlayerStepping) return;
    _isStopPlayerStepping = true;
    if (const auto sound = std::exchange(_playerSteppingSound, nullptr)) sound->Stop();
}

// ── dashing

void DashAndStep::OnMoveKey(Dir dir) {
    const auto& keys = _sys.KeyPad();
    if (keys.IsDashMode && keys.WasMoveHeld() && _sys.Floor().IsPassageCell(_sys.Player().Loc()))
        return Move(GetAutoDashDirForPassage(dir));
    if (keys.IsDashMode && !keys.WasMoveHeld() && keys.IsAIDashMode) return StartAIDash(dir);
    Move(dir);
}

void DashAndStep::Move(Dir dir, bool isAIDash, bool isStopDashAfterMove) {
    const bool isBound = _sys.Player().IsStatus(StatusType::Shadowbind);
    // No command at all: a confused player's key that is still held would cost the run a draw in every tick.
    if (!isBound && _sys.KeyPad().IsDashMode && _sys.KeyPad().WasMoveHeld() && IsStopDash(isAIDash)) return;
    _isStopDash = isBound || isStopDashAfterMove;
    _sys.Execute({PlayerActType::Move, dir});
}

void DashAndStep::OnPlayerMovesTo(Loc next) {
    const auto& player = _sys.Player();
    const bool isEnteringRoom = _sys.Floor().IsPassageCell(player.Loc()) && _sys.Floor().IsRoomCell(next);
    const bool isAtItem = FindFieldItem(next, _sys) && (_isAIDashNavigating || !player.BaggageIsFull());
    _isStopDash |= isEnteringRoom || isAtItem || FindFieldTrap(next, _sys);
}

bool DashAndStep::IsStopDash(bool isAIDash) const {
    const Loc loc = _sys.Player().Loc();
    const Dir front = _sys.Player().Dir;
    if (_isStopDash || _sys.Player().Satiety() == 0 || _sys.Player().IsStatus(StatusType::Confusion)) return true;
    if (const auto item = FindFieldItem(loc, _sys); item && !_sys.Player().CanAddItem(*item->Item)) return true;

    for (const Loc next : loc.Forwards5(front)) {
        // A large enemy counts where its own cell is, not its whole body.
        const auto isThere = [&](const Enemy* enemy) { return enemy->Loc() == next; };
        if (std::ranges::any_of(_sys.GetEnemies(), isThere)) return true;
        if (isAIDash) continue;
        const auto trap = FindFieldTrap(next, _sys);
        if (FindFieldItem(next, _sys) || (trap && trap->Sprite.Visible()) || next == _sys.Floor().StairsLoc())
            return true;
    }
    if (!IsDiagonal(front)) {
        const bool isInRoom = _sys.Floor().IsRoomCell(loc), isInPassage = _sys.Floor().IsPassageCell(loc);
        for (const Loc next : loc.ForwardsCross3(front))
            if ((!isAIDash && isInPassage && _sys.Floor().IsRoomCell(next)) ||
                (isInRoom && _sys.Floor().IsPassageCell(next)))
                return true;
        const Loc back = loc.Backward(front);
        if (isAIDash && ((isInRoom && _sys.Floor().IsPassageCell(back)) ||
                         (isInPassage && _sys.Floor().IsRoomCell(back) && FindEnemy(back, _sys))))
            return true;
    }
    return _sys.Floor().GetNumberOfPassages(loc) > 2;
}

// Follows the passage around its corners.
Dir DashAndStep::GetAutoDashDirForPassage(Dir dir) const {
    const auto canAdvance = [&](Dir d) { return _sys.Floor().CanAdvance(_sys.Player().Loc(), d, false); };
    const Dir front = _sys.Player().Dir;
    if (canAdvance(dir) || (!canAdvance(front) && !canAdvance(Opposite(front)))) return dir;
    for (const Dir d : {front, Right(front), Left(front)})
        if (canAdvance(d)) return d;
    return front;
}
std::optional<Dir> DashAndStep::GetAIDashDirForPassage(Dir dir) const {
    const auto canAdvance = [&](Dir d) { return _sys.Floor().CanAdvance(_sys.Player().Loc(), d, false); };
    if (canAdvance(dir)) return dir;
    const auto ways = Forwards5(dir);
    if (std::ranges::count_if(ways, canAdvance) != 1) return {};
    return *std::ranges::find_if(ways, canAdvance);
}

void DashAndStep::StartAIDash(Dir dir) {
    const Loc loc = _sys.Player().Loc();
    if (_sys.Floor().IsPassageCell(loc) ||
        (_sys.Floor().CanAdvance(loc, dir, false) && _sys.Floor().IsPassageCell(loc.Forward(dir)))) {
        const auto way = GetAIDashDirForPassage(dir);
        _isAIDashNavigating |= way.has_value();
        return Move(way.value_or(dir), way.has_value());
    }
    if (!_sys.Floor().IsRoomCell(loc)) return Move(dir);
    const auto step = _aiDashNavigator.Navigate(dir);
    if (!step) return Move(dir);
    _isAIDashNavigating = true;
    Move(step->Dir, true, step->IsArrival);
}

// The next step of a dash that leads itself; false when there is none or it has just ended.
bool DashAndStep::TryAIDashNavigate() {
    const int32_t hp = std::exchange(_prevTurnPlayerHp, _sys.Player().Hp());
    if (!_isAIDashNavigating) return false;
    if (_sys.Player().Hp() >= hp && !IsStopDash(true)) {
        if (_aiDashNavigator.IsNavigating()) {
            if (const auto step = _aiDashNavigator.Navigate()) {
                Move(step->Dir, true, step->IsArrival);
                return true;
            }
        } else if (_sys.Floor().IsPassageCell(_sys.Player().Loc())) {
            if (const auto way = GetAIDashDirForPassage(_sys.Player().Dir)) {
                Move(*way, true);
                return true;
            }
        }
    }
    _isAIDashNavigating = false;
    _aiDashNavigator.Clear();
    ForgetAdjacentEnemies();
    const Dir dir = UpdateAdjacentEnemies();
    if (dir != _sys.Player().Dir) _sys.Player().PlayWalk(dir);
    return false;
}

}  // namespace pelmora

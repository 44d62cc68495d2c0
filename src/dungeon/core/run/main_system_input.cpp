/*
 * Maps the pressed keys to at most one action per call, in a fixed order: a turn in progress, a
 * running dash, movement, attack, then the other buttons. The action is a command given to
 * Execute, a call on DashAndStep or a change of _gameState, and that state decides which keys the
 * next call looks at.
 */
#include "dungeon/actors/player.h"
#include "dungeon/core/run/dash_and_step.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/view/key_pad.h"
#include "engine/device.h"
#include "engine/engine.h"
#include "savedata/player_act_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

// Turning in place gives no command to Execute. In a state other than these two the request is
// dropped.
void MainSystem::TurnTo(Dir dir) {
    if (_gameState == GameState::WaitInput || _gameState == GameState::ChangeInDirection) _player->PlayWalk(dir);
}

void MainSystem::CheckInput() {
    if (engine::Engine::Current().Device().IsPaused()) return;  // also no further step of a dash
    if (_gameState == GameState::ChangeInDirection) {
        if (!_keyPad->IsTurnPressed()) {
            _player->HideDirection();
            return ChangeGameState(GameState::WaitInput);
        }
        if (const auto dir = _keyPad->TurnDirection(); dir && dir != _player->Dir) {
            _player->ShowDirection(*dir);
            TurnTo(*dir);
        }
        return;
    }
    // A dash under way comes before the keys, so a held key cannot start a second action in the
    // same call.
    if (DashAndStep->TryContinue()) return;
    if (Dir dir = _player->Dir; _keyPad->IsMove(dir)) return DashAndStep->OnMoveKey(dir);
    if (_keyPad->IsAttackPressed()) {
        _keyPad->IsAttackGuided = false;
        return Execute({PlayerActType::Attack, _player->Dir});
    }
    if (_keyPad->IsTurnPressed()) return ChangeGameState(GameState::ChangeInDirection);
    if (_keyPad->IsStepPressed()) return DashAndStep->StartStepping();
    if (_keyPad->IsMapPressed()) {
        ChangeGameState(GameState::DisplayMinimap);
        return Play(SoundEffects::SystemOpenDialog);
    }
    DeselectButton();
}

}  // namespace pelmora

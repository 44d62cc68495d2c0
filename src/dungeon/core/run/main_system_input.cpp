#include "dungeon/actors/acts/act_player.h"
#include "dungeon/actors/acts/act_scene.h"
#include "dungeon/actors/acts/act_trap.h"
#include "dungeon/actors/acts/act_updater.h"
#include "dungeon/actors/acts/act_walk.h"
#include "dungeon/actors/ai_dash_navigator.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/strategy.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/lists.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/mapgen/built_in_floors.h"
#include "dungeon/view/key_pad.h"
#include "gamemodels/option_model.h"

namespace pelmora {

void MainSystem::Execute(const PlayerActRecord& command) {
    using enum PlayerActType;
    if (_gameState != GameState::WaitInput && _gameState != GameState::ReplayWaiting) return;
    const auto own = [&](int32_t id) { return _player->GetItem(id); };
    const auto foot = FindFieldItem(_player->Loc());
    if (command.Type == Move || command.Type == MoveButShadowbind) return ExecutePlayerMove(command.Dir);

    _player->Dir = command.Dir;
    switch (command.Type) {
        case Stepping:
            return ExecutePlayerStepping();
        case Attack:
        case Swing:
            return ExecutePlayerAttack();  // whether it meets somebody shows again
        case None:                         // a talk: all that matters is that its turn passes
            return ExecutePlayerStay();

        // ── these need something that may be gone: then nothing happens
        case UseOwnItem:
        case ApplyOwnItemByOwnItem:
            if (const auto item = own(command.Arg1)) ExecutePlayerUseItem(item, own(command.Arg2));
            return;
        case UseFootItem:
        case ApplyOwnItemByFootItem:
            if (foot) ExecutePlayerUseFootItem(foot, own(command.Arg1));
            return;
        case PutOwnItem:
            if (const auto item = own(command.Arg1)) ExecutePlayerPutItem(item);
            return;
        case ThrowOwnItem:
        case ThrowOwnItem2:
            if (const auto item = own(command.Arg1)) ExecutePlayerThrowItem(item, command.Arg2 != 0);
            return;
        case ThrowFootItem:
        case ThrowFootItem2:
            if (foot) ExecutePlayerThrowFootItem(foot, command.Arg1 != 0);
            return;
        case TakeFootItem:
            if (foot) ExecutePlayerTakeFootItem(foot);
            return;
        case SwapFootItem:
            if (const auto item = own(command.Arg1); item && foot) ExecutePlayerSwapItem(item, foot);
            return;
        case ShootArrow:
            if (command.Arg2 == int(ShootArrowCauseType::Equipped)) return ExecutePlayerShoot();
            if (command.Arg2 == int(ShootArrowCauseType::FootPlaced)) {
                if (const auto item = FindFieldItemById(command.Arg1)) ExecutePlayerThrowFootItem(item, false);
            } else if (const auto item = own(command.Arg1)) {
                ExecutePlayerThrowItem(item, false);
            }
            return;
        case FireTrapByFootCommand:
            if (const auto trap = FindFieldTrap(_player->Loc())) ExecutePlayerFireTrapByFootCommand(trap);
            return;
        case IdentifyOwnItemByOwnItem:
            if (const auto used = own(command.Arg1), target = own(command.Arg2); used && target)
                ExecutePlayerIdentifyItem(used, target, nullptr);
            return;
        case IdentifyOwnItemByFootItem:
            if (const auto target = own(command.Arg1); target && foot)
                ExecutePlayerIdentifyItem(foot->Item, target, foot);
            return;
        case IdentifyFootItemByOwnItem:
            if (const auto used = own(command.Arg1); used && foot) ExecutePlayerIdentifyFootItem(used, foot);
            return;
        case EncounterMimic:  // by a step as well: a confused one has drawn its direction
            if (const auto item = FindFieldItemById(command.Arg1))
                item == foot ? ExecutePlayerEncounterMimic(item) : ExecutePlayerMove(command.Dir);
            return;
        default:
            return;
    }
}

void MainSystem::TurnTo(Dir dir) {
    if (_gameState == GameState::WaitInput || _gameState == GameState::ChangeInDirection) _player->PlayWalk(dir);
}

void MainSystem::CheckInput() {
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
    if (_isPlayerStepping) {
        if (_keyPad->IsStepPressed()) {
            if (!_isStopPlayerStepping) ExecutePlayerStepping();
            return;
        }
        StopPlayerStepping();
        _isPlayerStepping = false;
        _player->PlayWalk();
    }
    if (TryAIDashNavigate()) return;

    if (Dir dir = _player->Dir; _keyPad->IsMove(dir)) {
        if (_keyPad->IsDashMode && _keyPad->WasMoveHeld() && _floor->IsPassageCell(_player->Loc()))
            return ExecutePlayerMove(GetAutoDashDirForPassage(dir));
        if (_keyPad->IsDashMode && !_keyPad->WasMoveHeld() && _keyPad->IsAIDashMode) return StartAIDash(dir);
        return ExecutePlayerMove(dir);
    }
    if (_keyPad->IsAttackPressed()) {
        _keyPad->IsAttackGuided = false;
        return ExecutePlayerAttack();
    }
    if (_keyPad->IsTurnPressed()) return ChangeGameState(GameState::ChangeInDirection);
    if (_keyPad->IsStepPressed()) {
        _isPlayerStepping = true;
        _isStopPlayerStepping = false;
        if (Audio) _playerSteppingSound = pelmora::Play(*this, GetPlayList(SoundEffects::PlayerStepping));
        return ExecutePlayerStepping();
    }
    if (_keyPad->IsMapPressed()) {
        ChangeGameState(GameState::DisplayMinimap);
        return Play(SoundEffects::SystemOpenDialog);
    }
    DeselectButton();
}

void MainSystem::ExecutePlayerMove(Dir dir, bool isAIDash, bool isStopDashAfterMove) {
    const auto isFree = [&](Dir d) {
        return _floor->CanAdvance(_player->Loc(), d, false) && !FindEnemy(_player->Loc().Forward(d));
    };
    const bool isBound = _player->IsStatus(StatusType::Shadowbind);
    // Before anything is drawn: a key that is still held must not cost the run a draw in every tick.
    if (!isBound && _keyPad->IsDashMode && _keyPad->WasMoveHeld() && IsStopDash(isAIDash)) return;

    if (_player->IsStatus(StatusType::Confusion)) {
        std::vector<Dir> open;
        std::ranges::copy_if(Dirs::All, std::back_inserter(open), isFree);
        if (open.empty()) return;
        dir = ChooseOne(open, Random());
    }
    _isStopDash = isBound || isStopDashAfterMove;
    if (!isFree(dir)) return _player->PlayWalk(dir);  // only a look that way
    if (isBound) {
        AddAct(std::make_unique<ActPlayerMoveButShadowbind>(*_player, dir));
        return ChangeGameState(GameState::Act);
    }

    const Loc next = _player->Loc().Forward(dir);
    const auto item = FindFieldItem(next);
    if (item && item->Item->IsMimic()) {
        _player->PlayWalk(dir);
        return ExecutePlayerEncounterMimic(item);
    }
    _isStopDash |= (_floor->IsPassageCell(_player->Loc()) && _floor->IsRoomCell(next)) ||
                   (item && (isAIDash || !_player->BaggageIsFull()));
    const bool isDash = _keyPad->IsDashMode && ReplayManager.IsRecording();
    Config.WalkingDuration = Config.GetWalkingDuration(isDash ? WalkingMode::Dash : WalkingMode::Walking);
    AddAct(std::make_unique<ActPlayerMove>(*_player, dir, item));

    if (const auto trap = FindFieldTrap(next)) {
        _isStopDash = true;
        if (_player->Guard(AbilityType::NoEffectTrap, Random()) || !IsFire(trap->Master.FireProbability))
            AddAct(std::make_unique<ActPlayerMissFireTrap>(*_player, trap));
        else
            AddAct(std::make_unique<ActPlayerFireTrap>(*_player, trap, false));
    }
    if (const auto tips = FindFieldTips(next); tips && ReplayManager.IsRecording())
        AddAct(std::make_unique<ActPlayerShowTips>(*_player, tips));
    _actUpdater->AddRange(_strategy->Decide(_enemies, next, *this));  // so that everybody walks at once
    ChangeGameState(GameState::Act);
}

void MainSystem::ExecutePlayerAttack() {
    if (_player->IsStatus(StatusType::Confusion)) _player->Dir = Dirs::RandomDir(Random());
    auto* enemy = FindEnemy(_player->Front());
    if (!enemy || !_player->IsReachAttack(_player->Dir)) return ExecutePlayerSwing();
    if (enemy->IsNpc() && enemy->Name() == DebugFloorCreator::SummonerName)
        AddAct(std::make_unique<DebugActPlayerSummon>(*_player, *enemy));
    else if (enemy->IsNpc())
        AddAct(std::make_unique<ActPlayerTalkTo>(*_player, *enemy));
    else
        AddAct(std::make_unique<ActPlayerAttack>(*_player, *enemy));
    ChangeGameState(GameState::Act);
}

void MainSystem::ExecutePlayerSwing() {
    AddAct(std::make_unique<ActPlayerSimple>(*_player, SimpleAct::Swing));
    ChangeGameState(GameState::Act);
}
void MainSystem::ExecutePlayerStay() {
    AddAct(std::make_unique<ActPlayerSimple>(*_player, SimpleAct::Stay));
    ChangeGameState(GameState::Act);
}
void MainSystem::ExecutePlayerSleeping() {
    AddAct(std::make_unique<ActPlayerSimple>(*_player, SimpleAct::Sleeping));
    ChangeGameState(GameState::Act);
}
void MainSystem::ExecutePlayerStepping() {
    Config.WalkingDuration = Config.GetWalkingDuration(WalkingMode::Stepping);
    AddAct(std::make_unique<ActPlayerSimple>(*_player, SimpleAct::Stepping));
    ChangeGameState(GameState::Act);
}
// Until its button is let go.
void MainSystem::StopPlayerStepping() {
    if (!_isPlayerStepping) return;
    _isStopPlayerStepping = true;
    if (const auto sound = std::exchange(_playerSteppingSound, nullptr)) sound->Stop();
}

// ── dashing

void MainSystem::SetupAutoDashMode(bool isEnabled) {
    _keyPad->AutoDashInvalid = _dungeon->IsPuzzle();
    _keyPad->IsAIDashMode = isEnabled && !_keyPad->AutoDashInvalid;
    if (Model->OptionModel && !_keyPad->AutoDashInvalid) Model->OptionModel->DefaultIsAutoDash = isEnabled;
}

bool MainSystem::IsStopDash(bool isAIDash) const {
    const Loc loc = _player->Loc();
    const Dir front = _player->Dir;
    if (_isStopDash || _player->Satiety() == 0 || _player->IsStatus(StatusType::Confusion)) return true;
    if (const auto item = FindFieldItem(loc); item && !_player->CanAddItem(*item->Item)) return true;

    for (const Loc next : loc.Forwards5(front)) {
        if (std::ranges::any_of(_enemies, [&](const Enemy* enemy) { return enemy->Loc() == next; })) return true;
        if (isAIDash) continue;
        const auto trap = FindFieldTrap(next);
        if (FindFieldItem(next) || (trap && trap->Sprite.Visible()) || next == _floor->StairsLoc()) return true;
    }
    if (!IsDiagonal(front)) {
        const bool isInRoom = _floor->IsRoomCell(loc), isInPassage = _floor->IsPassageCell(loc);
        for (const Loc next : loc.ForwardsCross3(front))
            if ((!isAIDash && isInPassage && _floor->IsRoomCell(next)) || (isInRoom && _floor->IsPassageCell(next)))
                return true;
        const Loc back = loc.Backward(front);
        if (isAIDash &&
            ((isInRoom && _floor->IsPassageCell(back)) || (isInPassage && _floor->IsRoomCell(back) && FindEnemy(back))))
            return true;
    }
    return _floor->GetNumberOfPassages(loc) > 2;
}

// Follows the passage around its corners.
Dir MainSystem::GetAutoDashDirForPassage(Dir dir) const {
    const auto canAdvance = [&](Dir d) { return _floor->CanAdvance(_player->Loc(), d, false); };
    const Dir front = _player->Dir;
    if (canAdvance(dir) || (!canAdvance(front) && !canAdvance(Opposite(front)))) return dir;
    for (const Dir d : {front, Right(front), Left(front)})
        if (canAdvance(d)) return d;
    return front;
}
std::optional<Dir> MainSystem::GetAIDashDirForPassage(Dir dir) const {
    const auto canAdvance = [&](Dir d) { return _floor->CanAdvance(_player->Loc(), d, false); };
    if (canAdvance(dir)) return dir;
    const auto ways = Forwards5(dir);
    if (std::ranges::count_if(ways, canAdvance) != 1) return {};
    return *std::ranges::find_if(ways, canAdvance);
}

void MainSystem::StartAIDash(Dir dir) {
    const Loc loc = _player->Loc();
    if (_floor->IsPassageCell(loc) ||
        (_floor->CanAdvance(loc, dir, false) && _floor->IsPassageCell(loc.Forward(dir)))) {
        const auto way = GetAIDashDirForPassage(dir);
        _isAIDashNavigating |= way.has_value();
        return ExecutePlayerMove(way.value_or(dir), way.has_value());
    }
    if (!_floor->IsRoomCell(loc)) return ExecutePlayerMove(dir);
    if (!_aiDashNavigator) _aiDashNavigator = std::make_unique<AIDashNavigator>(*this);
    const auto step = _aiDashNavigator->Navigate(dir);
    if (!step) return ExecutePlayerMove(dir);
    _isAIDashNavigating = true;
    ExecutePlayerMove(step->Dir, true, step->IsArrival);
}

// The next step of a dash that leads itself; false when there is none or it has just ended.
bool MainSystem::TryAIDashNavigate() {
    const int32_t hp = std::exchange(_prevTurnPlayerHp, _player->Hp());
    if (!_isAIDashNavigating) return false;
    if (_player->Hp() >= hp && !IsStopDash(true)) {
        if (_aiDashNavigator && _aiDashNavigator->IsNavigating()) {
            if (const auto step = _aiDashNavigator->Navigate()) {
                ExecutePlayerMove(step->Dir, true, step->IsArrival);
                return true;
            }
        } else if (_floor->IsPassageCell(_player->Loc())) {
            if (const auto way = GetAIDashDirForPassage(_player->Dir)) {
                ExecutePlayerMove(*way, true);
                return true;
            }
        }
    }
    _isAIDashNavigating = false;
    if (_aiDashNavigator) _aiDashNavigator->Clear();
    _adjacentEnemyChecker.ClearPrev();
    const Dir dir = _adjacentEnemyChecker.Update(*_player, _enemies, *_floor);
    if (dir != _player->Dir) _player->PlayWalk(dir);
    return false;
}

}  // namespace pelmora

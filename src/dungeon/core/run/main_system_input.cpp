#include "dungeon/actors/acts/act_player.h"
#include "dungeon/actors/acts/act_scene.h"
#include "dungeon/actors/acts/act_trap.h"
#include "dungeon/actors/acts/act_updater.h"
#include "dungeon/actors/acts/act_walk.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/strategy.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/lists.h"
#include "dungeon/core/run/dash_and_step.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/view/key_pad.h"
#include "gamemodels/option_model.h"
#include "masterdata/ability_type.h"
#include "masterdata/status_type.h"
#include "savedata/player_act_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

bool MainSystem::IsWaitingForCommand() const {
    using enum GameState;
    return _gameState == WaitInput || _gameState == ReplayWaiting || _gameState == DisplayItemWindow ||
           _gameState == DisplayFootItemCommandWindow || _gameState == DisplayFootTrapCommandWindow;
}

void MainSystem::Command(PlayerActType type, int32_t arg1, int32_t arg2) {
    Execute({type, _player->Dir, arg1, arg2});
}

void MainSystem::Execute(const PlayerActRecord& command) {
    using enum PlayerActType;
    if (!IsWaitingForCommand()) return;
    const auto own = [&](int32_t id) { return _player->GetItem(id); };
    const auto foot = FindFieldItem(_player->Loc());
    if (command.Type == Move || command.Type == MoveButShadowbind) return ExecutePlayerMove(command.Dir);

    _player->Dir = command.Dir;
    switch (command.Type) {
        case Stepping:
            return ExecutePlayerStepping();
        case Attack:
        case Swing:
            return ExecutePlayerAttack();  // decides again between an attack and a swing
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
        case EncounterMimic:  // also by a step, for which a confused player draws the direction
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
    if (_dashAndStep->TryContinue()) return;
    if (Dir dir = _player->Dir; _keyPad->IsMove(dir)) return _dashAndStep->OnMoveKey(dir);
    if (_keyPad->IsAttackPressed()) {
        _keyPad->IsAttackGuided = false;
        return Command(PlayerActType::Attack);
    }
    if (_keyPad->IsTurnPressed()) return ChangeGameState(GameState::ChangeInDirection);
    if (_keyPad->IsStepPressed()) return _dashAndStep->StartStepping();
    if (_keyPad->IsMapPressed()) {
        ChangeGameState(GameState::DisplayMinimap);
        return Play(SoundEffects::SystemOpenDialog);
    }
    DeselectButton();
}

void MainSystem::ExecutePlayerMove(Dir dir) {
    const auto isFree = [&](Dir d) {
        return _floor->CanAdvance(_player->Loc(), d, false) && !FindEnemy(_player->Loc().Forward(d));
    };
    if (_player->IsStatus(StatusType::Confusion)) {
        std::vector<Dir> open;
        std::ranges::copy_if(Dirs::All, std::back_inserter(open), isFree);
        if (open.empty()) return;
        dir = ChooseOne(open, Random());
    }
    if (!isFree(dir)) return _player->PlayWalk(dir);  // only turns
    if (_player->IsStatus(StatusType::Shadowbind)) {
        AddAct(std::make_unique<ActPlayerMoveButShadowbind>(*_player, dir));
        return ChangeGameState(GameState::Act);
    }

    const Loc next = _player->Loc().Forward(dir);
    const auto item = FindFieldItem(next);
    if (item && item->Item->IsMimic()) {
        _player->PlayWalk(dir);
        return ExecutePlayerEncounterMimic(item);
    }
    _dashAndStep->OnPlayerMovesTo(next);
    const bool isDash = _keyPad->IsDashMode && ReplayManager.IsRecording();
    Config.WalkingDuration = Config.GetWalkingDuration(isDash ? WalkingMode::Dash : WalkingMode::Walking);
    AddAct(std::make_unique<ActPlayerMove>(*_player, dir, item));

    if (const auto trap = FindFieldTrap(next)) {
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
    if (auto* npc = dynamic_cast<Npc*>(enemy))
        AddAct(npc->Answer(*_player));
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

void MainSystem::SetupAutoDashMode(bool isEnabled) {
    _keyPad->AutoDashInvalid = _dungeon->IsPuzzle();
    _keyPad->IsAIDashMode = isEnabled && !_keyPad->AutoDashInvalid;
    if (Model->OptionModel && !_keyPad->AutoDashInvalid) Model->OptionModel->DefaultIsAutoDash = isEnabled;
}

}  // namespace pelmora

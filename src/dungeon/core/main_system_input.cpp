#include "dungeon/actors/act_player.h"
#include "dungeon/actors/act_updater.h"
#include "dungeon/actors/act_walk.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/strategy.h"
#include "dungeon/core/extensions.h"
#include "dungeon/view/key_pad.h"

namespace pelmora {

void MainSystem::Execute(const PlayerActRecord& command) {
    using enum PlayerActType;
    if (_gameState != GameState::WaitInput && _gameState != GameState::ReplayWaiting) return;
    if (command.Type != Move && command.Type != MoveButShadowbind) _player->UpdateDir(command.Dir);
    switch (command.Type) {
        case Move:
        case MoveButShadowbind:
            return ExecutePlayerMove(command.Dir);
        case Stepping:
            return ExecutePlayerStepping();
        case Attack:
        case Swing:
            return ExecutePlayerAttack();  // whether it meets somebody shows again
        case UseOwnItem:
            return ExecutePlayerUseItem(_player->GetItem(command.Arg1), nullptr);
        case PutOwnItem:
            return ExecutePlayerPutItem(_player->GetItem(command.Arg1));
        case TakeFootItem:
            return ExecutePlayerTakeFootItem(FindFieldItem(_player->Loc()));
        default:
            return;
    }
}

void MainSystem::TurnTo(Dir dir) {
    if (_gameState == GameState::WaitInput || _gameState == GameState::ChangeInDirection) _player->PlayWalk(dir);
}

void MainSystem::CheckInput() {
    Dir dir = _player->Dir;
    if (_keyPad->IsMove(dir)) return Execute({PlayerActType::Move, dir});
    if (_keyPad->IsAttackPressed()) return Execute({PlayerActType::Attack, dir});
    if (_keyPad->IsStepPressed()) return Execute({PlayerActType::Stepping, dir});
}

void MainSystem::ExecutePlayerMove(Dir dir, bool, bool) {
    const auto isFree = [&](Dir d) {
        return _floor->CanAdvance(_player->Loc(), d, false) && !FindEnemy(_player->Loc().Forward(d));
    };
    if (_player->IsStatus(StatusType::Confusion)) {
        std::vector<Dir> open;
        for (const auto d : Dirs::All)
            if (isFree(d)) open.push_back(d);
        if (open.empty()) return;
        dir = ChooseOne(open, Random());
    }
    if (!isFree(dir)) return _player->PlayWalk(dir);  // only a look that way

    const Loc next = _player->Loc().Forward(dir);
    Config.WalkingDuration = Config.GetWalkingDuration(WalkingMode::Walking);
    AddAct(std::make_unique<ActPlayerMove>(*_player, dir, FindFieldItem(next)));
    _actUpdater->AddRange(_strategy->Decide(_enemies, next, *this));  // so that everybody walks at once
    ChangeGameState(GameState::Act);
}

void MainSystem::ExecutePlayerAttack() {
    if (_player->IsStatus(StatusType::Confusion)) _player->UpdateDir(Dirs::RandomDir(Random()));
    auto* enemy = FindEnemy(_player->Front());
    if (!enemy || !_player->IsReachAttack(_player->Dir)) return ExecutePlayerSwing();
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
void MainSystem::StopPlayerStepping() {
    _isStopPlayerStepping = true;
}

}  // namespace pelmora

#include "dungeon/core/main_system.h"

#include "dungeon/actors/act_updater.h"
#include "dungeon/actors/player.h"
#include "dungeon/actors/strategy.h"
#include "dungeon/core/utils.h"
#include "dungeon/view/key_pad.h"
#include "engine/graphic.h"

namespace pelmora {

MainSystem::MainSystem(const MasterRepository& masters, std::unique_ptr<pelmora::Dungeon> dungeon,
                       engine::SceneObject& stage)
    : _dungeon(std::move(dungeon)),
      _masterGetter(std::make_unique<pelmora::MasterGetter>(masters)),
      _messageManager(masters.DungeonSettingMaster()->MessageHistoryCount),
      _keyPad(std::make_unique<pelmora::KeyPad>()),
      _actUpdater(std::make_unique<ActUpdater>()),
      _strategy(std::make_unique<Strategy>()) {
    Config.DamageMinCoefficient = DungeonSettingMaster().DamageMinCoefficient;
    Config.DamageMaxCoefficient = DungeonSettingMaster().DamageMaxCoefficient;
    Global.KinetraView = stage.AddChild("KinetraView");
    Global.Camera = stage.AddChild("Camera");
    Global.Camera->AddComponent<engine::Camera>();
}
MainSystem::~MainSystem() {
    _flows = {};  // whatever still runs lets go of everybody first
    CleanupFloor();
    if (_player) _player->Dispose();
}

bool MainSystem::IsPlayerBlindness() const {
    return _player->IsBlindness();
}
bool MainSystem::IsSuppressPopupEnemy() {
    return (_dungeon->IsTutorial() && _dungeon->FloorNumber == 1) || _dungeon->IsPuzzle() ||
           (_dungeon->IsFixedFloor(*_masterGetter) && _floor->IsStairsVisible());
}
bool MainSystem::IsFire(int32_t percent) const {
    return Utils::IsFire(percent, Random());
}
bool MainSystem::IsFirePermyriad(int32_t permyriad) const {
    return Utils::IsFirePermyriad(permyriad, Random());
}
void MainSystem::Play(SoundEffects sound) {
    if (Audio) pelmora::Play(*this, GetPlayList(sound));
}
void MainSystem::PlaySeDamage(const CharacterBase& target, bool isCritical) {
    Play(target.IsPlayer() ? SoundEffects::PlayerDamage
         : isCritical      ? SoundEffects::EnemyCriticalDamage
                           : SoundEffects::EnemyDamage);
}

void MainSystem::StartCoroutine(Routine flow) {
    if (flow) (void)_flows.Start(std::move(flow));
}
void MainSystem::PlayAside(Routine picture) {
    if (picture) (void)_pictures->Start(std::move(picture));
}

void MainSystem::AddAct(std::unique_ptr<Act> act, ActPriority priority) {
    _actUpdater->Add(std::move(act), priority);
}

void MainSystem::Tick() {
    if (_gameState != GameState::NextFloorTransition) {
        _messageManager.View.Update();
        if (_uiView) _uiView->Update();
    }
    if (_gameState == GameState::WaitInput || _gameState == GameState::ChangeInDirection)
        CheckInput();
    else if (_gameState == GameState::Act)
        UpdateAct();
    else if (_gameState == GameState::TurnEnding_WaitForRunningAct && !_actUpdater->WaitForRunningAct(*this))
        ChangeGameState(GameState::TurnEnding);
    _flows.Tick();
    _pictures->Tick();
}

void MainSystem::ChangeGameState(GameState next) {
    _gameState = next;
    switch (next) {
        case GameState::WaitInput:
            return CheckInput();
        case GameState::TurnStart:
            return SysTurnStart();
        case GameState::TurnEnding:
            SysTurnEnding();
            if (_player->Hp() > 0 && TransferDramaQueue(GameState::TurnEnded))
                return ChangeGameState(GameState::HelpStartPlay);
            return ChangeGameState(GameState::TurnEnded);
        case GameState::TurnEnded: {
            SysTurnEnded();
            const bool asks = _player->Hp() > 0 && _player->Loc() == _floor->StairsLoc() && _floor->IsStairsVisible() &&
                              ReplayManager.IsRecording() &&
                              ReplayManager.GetLastPlayerActType() == PlayerActType::Move;
            if (!asks) return ChangeGameState(GameState::PostTurnEnd);
            UpdateMinimap();
            _gameState = GameState::ConfirmStairsDialog;
            return StartCoroutine(ConfirmDownStairsIterator(GameState::TurnStart));
        }
        case GameState::PostTurnEnd:
            if (_player->Hp() > 0) return ChangeGameState(GameState::TurnStart);
            _player->InitializationAtRevive(_floor->IsEnteredEnemyHouse());
            SaveInterruptionData(ToInterruptionData());
            return StartPlayerDeath();
        default:
            return;
    }
}

void MainSystem::UpdateAct() {
    using Result = ActUpdateResultType;
    if (std::exchange(_actUpdater->IsUpdatePlayerVisibility, false)) UpdateEnemyVisible();
    const auto result = _actUpdater->Update(*_strategy, _enemies, *this);
    switch (result) {
        case Result::Running:
            return;
        case Result::JustFinishedAct:
        case Result::JustFinishedPlayerMoveActAndPlayDramaRequested:
            if (_isPlayerStepping && _actUpdater->IsStopPlayerStepping()) StopPlayerStepping();
            if (ExistsPlayHelp()) _gameState = GameState::HelpStartPlay;
            return;
        case Result::Finished:
            if (PutCountdownEventIf()) return;
            if (_actUpdater->ShouldSaveInterruptionData)
                _turnEndedEventQueue.push_back(TurnEndedEvent::SaveInterruptionData);
            return ChangeGameState(GameState::TurnEnding);
        case Result::MoveNextFloorRequested:
            if (_dungeon->IsBottomFloor()) return _player->SetVisible(true);
            return MoveNextFloor(std::max(-1, _dungeon->FloorNumber.Value()) + 1, false, _floor->IsEnteredEnemyHouse(),
                                 false);
        case Result::PlayerDied:
            if (_isPlayerStepping) StopPlayerStepping();
            _gameState = GameState::TurnEnding_WaitForRunningAct;
            return;
        case Result::ExpeditionItemGot:
        case Result::OpeningFinished:
            return ResultAdventure();
        default:
            _actUpdater->Clear();
            _gameState = GameState::None;
            StartCoroutine(EscapeDungeonIterator(
                SkillEscapeDungeonType(int(result) - int(Result::EscapeDungeonWithAllItemsRequested))));
    }
}

}  // namespace pelmora

#include "dungeon/core/run/main_system.h"

#include "drama/help_ids.h"
#include "drama/help_manager.h"
#include "dungeon/actors/acts/act_updater.h"
#include "dungeon/actors/player.h"
#include "dungeon/actors/strategy.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/run/dash_and_step.h"
#include "dungeon/core/run/unattended_dialogs.h"
#include "dungeon/view/key_pad.h"
#include "engine/engine.h"
#include "engine/events.h"
#include "engine/graphic.h"
#include "gamemodels/dungeon_model.h"
#include "savedata/player_act_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

MainSystem::MainSystem(const MasterRepository& masters, std::unique_ptr<pelmora::Dungeon> dungeon,
                       engine::SceneObject& stage)
    : Dialogs(std::make_shared<UnattendedDialogs>()),
      _masterGetter(std::make_unique<pelmora::MasterGetter>(masters)),
      _messageManager(masters.DungeonSettingMaster()->MessageHistoryCount),
      _keyPad(std::make_unique<pelmora::KeyPad>()),
      _actUpdater(std::make_unique<ActUpdater>()),
      _strategy(std::make_unique<Strategy>()),
      _dashAndStep(std::make_unique<DashAndStep>(*this, _adjacentEnemyChecker)) {
    Config.DamageMinCoefficient = DungeonSettingMaster().DamageMinCoefficient;
    Config.DamageMaxCoefficient = DungeonSettingMaster().DamageMaxCoefficient;
    Global.KinetraView = stage.AddChild("KinetraView");
    Global.Camera = stage.AddChild("Camera");
    SubscribeMenus();
    if (dungeon) SetDungeon(std::move(dungeon));
    Global.Camera->AddComponent<engine::Camera>();
}
MainSystem::~MainSystem() {
    _flows = {};  // running routines must release the characters first
    _subscriptions.Clear();
    CleanupFloor();
    if (_player) _player->Dispose();
}
void MainSystem::SetDungeon(std::unique_ptr<pelmora::Dungeon> dungeon) {
    _dungeon = std::move(dungeon);
    auto random = XorshiftRandom::FromSeed(uint32_t(_dungeon->FloorGenerationRandomSeed));
    _aliasMaker = std::make_unique<AliasMaker>(_masterGetter->Masters, random);
    ItemFactory.ItemIdCounter = _dungeon->InitialItemIdCounter;
    ItemFactory.IdentificationFlags = _dungeon->GetItemIdentificationFlags();
    ItemFactory.Aliases = _aliasMaker.get();
    AchievementRecorder = DungeonAchievementRecorder(_masterGetter->Masters);
}

bool MainSystem::IsPlayerBlindness() const {
    return _player->IsBlindness();
}
bool MainSystem::IsPlayerInEnemyHouse() const {
    const auto* room = _floor->FindRoom(_player->Loc());
    return room && room->IsEnemyHouse;
}
bool MainSystem::IsSuppressPopupEnemy() {
    return (_dungeon->IsTutorial() && _dungeon->FloorNumber == 1) || _dungeon->IsPuzzle() ||
           (_dungeon->IsFixedFloor(*_masterGetter) && _floor->IsStairsVisible());
}
std::vector<int32_t> MainSystem::BestLapRecords() const {
    return _dungeon->IsTimeAttack() && Model->DungeonModel
               ? Model->DungeonModel->GetBestLapRecordsSeconds(_dungeon->Master.Id)
               : std::vector<int32_t>();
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
    if (!flow) return;
    const auto end = _flows.Start(std::move(flow));
    end.OnEnd([this, end] {
        if (end.IsFaulted()) Fail(end.Exception());
    });
}
void MainSystem::PlayAside(Routine picture) {
    if (picture) (void)_pictures->Start(std::move(picture));
}
void MainSystem::Fail(std::exception_ptr error) {
    _actUpdater->Clear();
    _gameState = GameState::None;
    if (!_executeTcs.TrySetException(error)) engine::Engine::Current().ReportUnhandledException(error);
}

// Otherwise the pad's attack button would also press the button that was touched last.
void MainSystem::DeselectButton() {
    engine::Engine::Current().Events().SetSelected(nullptr);
}

void MainSystem::AddAct(std::unique_ptr<Act> act, ActPriority priority) {
    _actUpdater->Add(std::move(act), priority);
}

void MainSystem::Tick() {
    if (NavigationToken.IsCancellationRequested()) return;
    _playTimer.Tick();
    try {
        Update();
    } catch (...) {
        Fail(std::current_exception());
    }
    _flows.Tick();
    _pictures->Tick();
}

void MainSystem::Update() {
    if (_gameState == GameState::NextFloorTransition) return;
    if (_uiView) _uiView->Update();
    _messageManager.View.Update();
    const auto goOnWhenIdle = [&](GameState next) {
        if (!_actUpdater->WaitForRunningAct(*this)) ChangeGameState(next);
    };
    switch (_gameState) {
        case GameState::WaitInput:
        case GameState::ChangeInDirection:
            return CheckInput();
        case GameState::Act:
            DeselectButton();
            return UpdateAct();
        case GameState::TurnEnding_WaitForRunningAct:
            return goOnWhenIdle(GameState::TurnEnding);
        case GameState::DevilDied_WaitForRunningAct:
            return goOnWhenIdle(GameState::DevilDied);
        case GameState::BossDied_WaitForRunningAct:
            return goOnWhenIdle(GameState::BossDied);
        case GameState::DisplayMinimap:
            if (_keyPad->IsMapPressed()) return;
            IsMinimapDisplayed = false;
            return ChangeGameState(GameState::WaitInput);
        case GameState::HelpStartPlay:
            _dashAndStep->StopPlayerStepping();
            _gameState = GameState::HelpPlaying;
            return StartCoroutine(PlayHelps());
        default:
            return;
    }
}

void MainSystem::ChangeGameState(GameState next) {
    const auto previous = std::exchange(_gameState, next);
    switch (next) {
        case GameState::WaitInput:
            if (previous == GameState::ChangeInDirection && NeedsPlayHelp(HelpIdGetter::DashButtonPressed))
                StartCoroutine(PlayHelpIf(HelpIdGetter::DashButtonPressed));
            return CheckInput();
        case GameState::TurnStart:
            return SysTurnStart();
        case GameState::TurnEnding:
            SysTurnEnding();
            if (_player->Hp() > 0 && TransferDramaQueue(GameState::TurnEnded))
                return ChangeGameState(GameState::HelpStartPlay);
            if (_player->Hp() < 1) _dashAndStep->StopPlayerStepping();
            return ChangeGameState(GameState::TurnEnded);
        case GameState::TurnEnded: {
            SysTurnEnded();
            const bool isAsking = _player->Hp() > 0 && _player->Loc() == _floor->StairsLoc() &&
                                  _floor->IsStairsVisible() && ReplayManager.IsRecording() &&
                                  ReplayManager.GetLastPlayerActType() == PlayerActType::Move &&
                                  _turnStartEvent == TurnStartEvent::None;  // the witch belongs to this floor
            if (!isAsking) return ChangeGameState(GameState::PostTurnEnd);
            UpdateMinimap();
            _gameState = GameState::ConfirmStairsDialog;
            return StartCoroutine(ConfirmDownStairsIterator(GameState::TurnStart));
        }
        case GameState::PostTurnEnd:
            if (_player->Hp() > 0) return ChangeGameState(GameState::TurnStart);
            _player->InitializationAtRevive(_floor->IsEnteredEnemyHouse());
            SaveInterruptionData(ToInterruptionData());
            return StartPlayerDeath();
        case GameState::DevilDied:
            return StartCoroutine(RunEventDevilDied());
        case GameState::BossDied:
            return StartCoroutine(RunEventBossDied());
        case GameState::FloorEntered:
            return StartCoroutine(SysFloorEnteredIterator());
        case GameState::ContinueFromInterruptionData:
            return StartCoroutine(OnContinueFromInterruptionData());
        case GameState::DisplayMinimap:
            IsMinimapDisplayed = true;
            return;
        case GameState::ChangeInDirection:
            return _player->ShowDirection(_player->Dir);
        case GameState::TurnStartEvent:
            return StartCoroutine(TurnStartEventIterator());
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
            if (_actUpdater->IsStopPlayerStepping()) _dashAndStep->StopPlayerStepping();
            if (ExistsPlayHelp() && _gameState == GameState::Act) _gameState = GameState::HelpStartPlay;
            return;
        case Result::Finished:
            if (PutCountdownEventIf()) return;
            if (_actUpdater->ShouldSaveInterruptionData)
                _turnEndedEventQueue.push_back(TurnEndedEvent::SaveInterruptionData);
            return ChangeGameState(GameState::TurnEnding);
        case Result::MoveNextFloorRequested:
            if (_dungeon->IsBottomFloor()) return _player->SetVisible(true);
            _dungeon->SetLapRecordSeconds(_dungeon->FloorNumber, _playTimer.ElapsedSeconds());
            return MoveNextFloor(std::max(-1, _dungeon->FloorNumber.Value()) + 1,
                                 {.IsEnteredEnemyHouse = _floor->IsEnteredEnemyHouse()});
        case Result::PlayerDied:
            _dashAndStep->StopPlayerStepping();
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

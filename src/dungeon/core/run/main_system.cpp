#include "dungeon/core/run/main_system.h"

#include "drama/help_ids.h"
#include "dungeon/actors/acts/act_updater.h"
#include "dungeon/actors/player.h"
#include "dungeon/actors/strategy.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/dash_and_step.h"
#include "dungeon/core/run/dungeon_menus.h"
#include "dungeon/core/run/floor_changes.h"
#include "dungeon/core/run/help_and_dramas.h"
#include "dungeon/core/run/playback.h"
#include "dungeon/core/run/player_commands.h"
#include "dungeon/core/run/run_ends.h"
#include "dungeon/core/run/run_entries.h"
#include "dungeon/core/run/run_records.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/core/run/unattended_dialogs.h"
#include "dungeon/view/key_pad.h"
#include "dungeon/view/map_view.h"
#include "dungeon/view/ui_view.h"
#include "engine/engine.h"
#include "engine/events.h"
#include "engine/graphic.h"
#include "masterdata/expedition.h"
#include "masterdata/game_setting.h"
#include "savedata/player_act_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

MainSystem::MainSystem(const MasterRepository& masters, std::unique_ptr<pelmora::Dungeon> dungeon,
                       engine::SceneObject& stage)
    : RunTalk(masters.DungeonSettingMaster()->MessageHistoryCount),
      Entries(std::make_unique<RunEntries>(*this)),
      Floors(std::make_unique<FloorChanges>(*this)),
      Commands(std::make_unique<PlayerCommands>(*this)),
      DashAndStep(std::make_unique<pelmora::DashAndStep>(*this)),
      Menus(std::make_unique<DungeonMenus>(*this)),
      Playback(std::make_unique<pelmora::Playback>(*this)),
      Ends(std::make_unique<RunEnds>(*this)),
      Dialogs(std::make_shared<UnattendedDialogs>()),
      _masterGetter(std::make_unique<pelmora::MasterGetter>(masters)),
      _keyPad(std::make_unique<pelmora::KeyPad>()),
      _layers(std::make_unique<LayerManager>()),
      _actUpdater(std::make_unique<ActUpdater>()),
      _strategy(std::make_unique<Strategy>()) {
    Config.DamageMinCoefficient = DungeonSettingMaster().DamageMinCoefficient;
    Config.DamageMaxCoefficient = DungeonSettingMaster().DamageMaxCoefficient;
    Global.KinetraView = stage.AddChild("KinetraView");
    Global.Camera = stage.AddChild("Camera");
    Menus->SubscribeMenus();
    if (dungeon) SetDungeon(std::move(dungeon));
    Global.Camera->AddComponent<engine::Camera>();
}
MainSystem::~MainSystem() {
    _flows = {};  // running routines must release the characters first
    Subscriptions.Clear();
    CleanupFloor();
    if (_player) _player->Dispose();
}
const GameSettingMasterDungeon& MainSystem::DungeonSettingMaster() const {
    return *_masterGetter->Masters.DungeonSettingMaster();
}
RandomBase& MainSystem::Random() const {
    return _dungeon->Random;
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
        if (end.IsFaulted()) Ends->Fail(end.Exception());
    });
}
void MainSystem::PlayAside(Routine picture) {
    if (picture) (void)_pictures->Start(std::move(picture));
}
// Otherwise the pad's attack button would also press the button that was touched last.
void MainSystem::DeselectButton() {
    engine::Engine::Current().Events().SetSelected(nullptr);
}

void MainSystem::AddAct(std::unique_ptr<Act> act, ActPriority priority) {
    _actUpdater->Add(std::move(act), priority);
}
void MainSystem::AddEnemyActs(Loc playerLoc) {
    _actUpdater->AddRange(_strategy->Decide(_enemies, playerLoc, *this));
}
void MainSystem::StopTurn(GameState next) {
    _actUpdater->Clear();
    _gameState = next;
}

void MainSystem::Tick() {
    if (NavigationToken.IsCancellationRequested()) return;
    PlayTimer.Tick();
    const auto goOnWhenIdle = [&](GameState next) {
        if (!_actUpdater->WaitForRunningAct(*this)) ChangeGameState(next);
    };
    try {
        if (_gameState != GameState::NextFloorTransition) {
            if (_uiView) _uiView->Update();
            Msg().View.Update();
        }
        switch (_gameState) {
            case GameState::WaitInput:
            case GameState::ChangeInDirection:
                CheckInput();
                break;
            case GameState::Act:
                DeselectButton();
                UpdateAct();
                break;
            case GameState::TurnEnding_WaitForRunningAct:
                goOnWhenIdle(GameState::TurnEnding);
                break;
            case GameState::DevilDied_WaitForRunningAct:
                goOnWhenIdle(GameState::DevilDied);
                break;
            case GameState::BossDied_WaitForRunningAct:
                goOnWhenIdle(GameState::BossDied);
                break;
            case GameState::DisplayMinimap:
                if (_keyPad->IsMapPressed()) break;
                IsMinimapDisplayed = false;
                ChangeGameState(GameState::WaitInput);
                break;
            case GameState::HelpStartPlay:
                DashAndStep->StopPlayerStepping();
                _gameState = GameState::HelpPlaying;
                StartCoroutine(PlayHelps(*this));
                break;
            default:
                break;
        }
    } catch (...) {
        Ends->Fail(std::current_exception());
    }
    _flows.Tick();
    _pictures->Tick();
}

void MainSystem::ChangeGameState(GameState next) {
    const auto previous = std::exchange(_gameState, next);
    switch (next) {
        case GameState::WaitInput:
            if (previous == GameState::ChangeInDirection && NeedsPlayHelp(HelpIdGetter::DashButtonPressed, *this))
                StartCoroutine(PlayHelpIf(HelpIdGetter::DashButtonPressed, *this));
            return CheckInput();
        case GameState::TurnStart:
            return SysTurnStart();
        case GameState::TurnEnding:
            SysTurnEnding();
            if (_player->Hp() > 0 && HelpQueue.Transfer(GameState::TurnEnded))
                return ChangeGameState(GameState::HelpStartPlay);
            if (_player->Hp() < 1) DashAndStep->StopPlayerStepping();
            return ChangeGameState(GameState::TurnEnded);
        case GameState::TurnEnded: {
            SysTurnEnded();
            const bool isAsking = _player->Hp() > 0 && _player->Loc() == _floor->StairsLoc() &&
                                  _floor->IsStairsVisible() && ReplayManager.IsRecording() &&
                                  ReplayManager.GetLastPlayerActType() == PlayerActType::Move &&
                                  _turnStartEvent == TurnStartEvent::None;  // the witch belongs to this floor
            if (!isAsking) return ChangeGameState(GameState::PostTurnEnd);
            UpdateMinimap(*this);
            _gameState = GameState::ConfirmStairsDialog;
            return StartCoroutine(Floors->ConfirmDownStairsIterator(GameState::TurnStart));
        }
        case GameState::PostTurnEnd:
            if (_player->Hp() > 0) return ChangeGameState(GameState::TurnStart);
            _player->InitializationAtRevive(_floor->IsEnteredEnemyHouse());
            SaveInterruptionData(ToInterruptionData(*this), *this);
            return Ends->StartPlayerDeath();
        case GameState::DevilDied:
            return StartCoroutine(RunEventDevilDied());
        case GameState::BossDied:
            return StartCoroutine(RunEventBossDied());
        case GameState::FloorEntered:
            return StartCoroutine(Floors->SysFloorEnteredIterator());
        case GameState::ContinueFromInterruptionData:
            return StartCoroutine(Entries->OnContinueFromInterruptionData());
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

// ── names that lead on to a topic of its own

Task<> MainSystem::StartDungeonAsync(std::shared_ptr<DungeonPageModel> model, CancellationToken token) {
    return Entries->StartDungeonAsync(std::move(model), std::move(token));
}
Task<> MainSystem::ContinueDungeonAsync(std::shared_ptr<DungeonPageModel> model, const PackedInterruptionData& record,
                                        CancellationToken token) {
    return Entries->ContinueDungeonAsync(std::move(model), record, std::move(token));
}
Task<> MainSystem::ReplayDungeonAsync(std::shared_ptr<DungeonPageModel> model, pelmora::ReplayManager replay,
                                      CancellationToken token) {
    return Entries->ReplayDungeonAsync(std::move(model), std::move(replay), std::move(token));
}
Task<> MainSystem::StartExpeditionAsync(std::shared_ptr<DungeonPageModel> model, ExpeditionResult result,
                                        CancellationToken token) {
    return Entries->StartExpeditionAsync(std::move(model), std::move(result), std::move(token));
}
Task<> MainSystem::StartOpeningAsync(std::shared_ptr<DungeonPageModel> model, CancellationToken token) {
    return Entries->StartOpeningAsync(std::move(model), std::move(token));
}
void MainSystem::Execute(const PlayerActRecord& command) {
    Commands->Execute(command);
}
void MainSystem::MoveNextFloor(int32_t floorNumber, FloorChange how) {
    Floors->MoveNextFloor(floorNumber, how);
}
Task<> MainSystem::RunTask() const {
    return Ends->RunTask();
}
const std::optional<DungeonResultData>& MainSystem::Result() const {
    return Ends->Result();
}
void MainSystem::GiveUpDungeon() {
    Ends->GiveUpDungeon();
}
void MainSystem::QuitDungeon(bool isSaveInterruptionData) {
    Ends->QuitDungeon(isSaveInterruptionData);
}

}  // namespace pelmora

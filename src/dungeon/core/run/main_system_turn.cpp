#include "dungeon/actors/acts/act_updater.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/dash_and_step.h"
#include "dungeon/core/run/enemy_changes.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/playback.h"
#include "dungeon/core/run/player_commands.h"
#include "dungeon/core/run/run_ends.h"
#include "dungeon/core/run/run_records.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/view/key_pad.h"
#include "engine/device.h"
#include "engine/engine.h"
#include "masterdata/game_setting.h"
#include "masterdata/status_type.h"

namespace pelmora {

bool MainSystem::IsElapseTurn() const {
    return _player->DoubleSpeedStep.value_or(0) % 2 == 0;
}
void MainSystem::OnPlayerActFinished() {
    PassiveEnemyActionIf(*this);
}

void MainSystem::UpdateAct() {
    using Result = ActUpdateResultType;
    if (std::exchange(_actUpdater->IsUpdatePlayerVisibility, false)) UpdateEnemyVisible(*this);
    const auto result = _actUpdater->Update(*_strategy, _enemies, *this);
    const bool isTurnGoingOn = _gameState == GameState::Act;  // a boss that fell in this step comes first
    switch (result) {
        case Result::Running:
            return;
        case Result::JustFinishedAct:
        case Result::JustFinishedPlayerMoveActAndPlayDramaRequested:
            if (_actUpdater->IsStopPlayerStepping()) DashAndStep->StopPlayerStepping();
            if (HelpQueue.ExistsPlayHelp() && isTurnGoingOn) _gameState = GameState::HelpStartPlay;
            return;
        case Result::Finished:
            if (isTurnGoingOn && PutCountdownEventIf(*this)) return;
            if (_actUpdater->ShouldSaveInterruptionData)
                _turnEndedEventQueue.push_back(TurnEndedEvent::SaveInterruptionData);
            if (isTurnGoingOn) ChangeGameState(GameState::TurnEnding);
            return;
        case Result::PlayerDied:
            DashAndStep->StopPlayerStepping();
            if (isTurnGoingOn) _gameState = GameState::TurnEnding_WaitForRunningAct;
            return;
        case Result::MoveNextFloorRequested:
            if (_dungeon->IsBottomFloor()) return _player->SetVisible(true);
            _dungeon->SetLapRecordSeconds(_dungeon->FloorNumber, PlayTimer.ElapsedSeconds());
            return MoveNextFloor(std::max(-1, _dungeon->FloorNumber.Value()) + 1,
                                 {.IsEnteredEnemyHouse = _floor->IsEnteredEnemyHouse()});
        case Result::EscapeDungeonWithAllItemsRequested:
            return StartCoroutine(Ends->EscapeDungeonIterator(SkillEscapeDungeonType::AllItems));
        case Result::EscapeDungeonWithOnlyEquipmentsRequested:
            return StartCoroutine(Ends->EscapeDungeonIterator(SkillEscapeDungeonType::OnlyEquipments));
        case Result::EscapeDungeonWithOnlyWeaponAndShieldRequested:
            return StartCoroutine(Ends->EscapeDungeonIterator(SkillEscapeDungeonType::OnlyWeaponAndShield));
        case Result::ExpeditionItemGot:
        case Result::OpeningFinished:
            return Ends->ResultAdventure();
    }
}

void MainSystem::SysTurnStart() {
    UpdateMinimap(*this);
    _player->OnTurnStart();
    for (auto* enemy : _enemies) enemy->OnTurnStart();

    if (_turnStartEvent != TurnStartEvent::None && ReplayManager.IsRecording())
        return ChangeGameState(GameState::TurnStartEvent);
    if (_player->IsStatus(StatusType::DeepSleep)) return Commands->ExecutePlayerSleeping();
    if (_player->ActCount == 0) return Commands->ExecutePlayerStay();
    if (_player->ActCount == 2) {
        const bool isOdd = _player->DoubleSpeedStep.value_or(0) % 2;
        for (auto* enemy : _enemies)
            if (!isOdd || enemy->ActCount == 2) enemy->ConsumeActCount(1);
    }
    if (ReplayManager.IsRecording()) return ChangeGameState(GameState::WaitInput);

    _gameState = GameState::ReplayWaiting;
    Playback->ExecuteReplay();
}

void MainSystem::SysTurnEnding() {
    const bool isAlive = _player->Hp() > 0;
    _actUpdater->Clear();
    Config.WalkingDuration = Config.GetWalkingDuration(WalkingMode::Walking);
    if (_player->DoubleSpeedStep) ++*_player->DoubleSpeedStep;
    const bool isElapseTurn = IsElapseTurn() && isAlive;
    _player->OnTurnEnd(_dungeon->DungeonTurnCount, isElapseTurn, Random());
    for (auto* enemy : _enemies) enemy->OnTurnEnd(_dungeon->DungeonTurnCount, isElapseTurn, Random());
    _capturedEnemiesOnTurn.clear();
    for (auto* enemy : _removedOnTurn) enemy->Dispose();
    _removedOnTurn.clear();
    if (isAlive) PopupEnemyIfNeeded(*this);
}

void MainSystem::SysTurnEnded() {
    const bool isAlive = _player->Hp() > 0;
    HelpQueue.Clear();
    ReplayManager.OnTurnEnded();
    while (!_jobQueue.empty() && _jobQueue.front()(_dungeon->FloorTurnCount)) _jobQueue.pop_front();

    if (isAlive && _dungeon->FloorNumber > 0 && _floor->IsRoomCell(_player->Loc()) &&
        !_player->IsStatus(StatusType::Stealth))
        for (auto* enemy : _enemies)
            if (enemy->IsNeighbor(_player->Loc()))
                enemy->WakeUpLightSleepIf(DungeonSettingMaster().EnemyWakeUpProbabilityOnAdjacency, Random());
    if (ReplayManager.IsRecording()) {
        const Dir dir = DashAndStep->UpdateAdjacentEnemies();
        if (dir != _player->Dir && isAlive && (_keyPad->IsDashMode || !_keyPad->TryGetMove())) _player->PlayWalk(dir);
    }
    if (IsElapseTurn() || !isAlive) _dungeon->IncreaseTurnCount();

    std::optional<DungeonInterruptionData> snapshot;
    if (ReplayManager.IsRequireSnapshot()) {
        snapshot = ToInterruptionData(*this);
        ReplayManager.Snapshot(*snapshot, SnapshotType::FloorEventOccured, {});
    }
    for (const auto event : _turnEndedEventQueue)
        if (event == TurnEndedEvent::SaveBossDeathReplayData && _dungeon->IsBottomFloor())
            ReplayManager.KeepReplayDataAsBossDeath();
    // In the background the system may end the program next.
    const bool isPaused = engine::Engine::Current().Device().IsPaused();
    const bool isSaving = !std::exchange(_turnEndedEventQueue, {}).empty() || isPaused;
    if (isSaving && ReplayManager.IsRecording())
        SaveInterruptionData(snapshot ? *snapshot : ToInterruptionData(*this), *this);
}

}  // namespace pelmora

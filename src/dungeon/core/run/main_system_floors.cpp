#include "dungeon/actors/acts/act_scene.h"
#include "dungeon/actors/acts/act_updater.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/run/dash_and_step.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/mapgen/built_in_floors.h"
#include "dungeon/run_texts.h"
#include "dungeon/view/field_items_view.h"
#include "dungeon/view/floor_transition.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"
#include "platform/analytics.h"
#include "storage/sound_effects.h"

namespace pelmora {

void MainSystem::SetFloor(std::unique_ptr<pelmora::Floor> floor) {
    _mapView.reset();
    _layers.RemoveAllLayer();
    _floor = std::move(floor);
    auto& stage = *Global.KinetraView->Parent();
    auto* minimapFrame = _uiView ? _uiView->MinimapFrame() : nullptr;
    _layers.CreateAllLayer(stage, minimapFrame ? *minimapFrame : stage);
    _mapView = std::make_unique<MapView>(*_floor, _layers);
    for (const bool isInFront : {false, true})
        _layers.GetLayer(Layer::Item).AddComponent<FieldItemsView>(FieldItems, isInFront);
}

void MainSystem::CleanupFloor() {
    _actUpdater->Clear();
    _pictures = std::make_unique<RoutineRunner>();
    _jobQueue.clear();
    _enemies.clear();
    _removedOnTurn.clear();
    _capturedEnemiesOnTurn.clear();
    _enemyCrystalDropCountdownCounter = 0;
    _adjacentEnemyChecker.ClearPrev();
    for (const auto& enemy : _everybody) enemy->Dispose();
    _everybody.clear();
    _mapView.reset();
    _layers.RemoveAllLayer();
    FieldItems.clear();
    FieldTraps.clear();
    FieldTips.clear();
    Config.WalkingDuration = Config.GetWalkingDuration(WalkingMode::Walking);
}

std::optional<DungeonBgmType> MainSystem::FindDungeonBgmType(int32_t floorNumber) const {
    if (floorNumber < 1) return {};
    return _masterGetter->GetFloorSettingMasterOrDefault(_dungeon->CalcFloorId(floorNumber)).Bgm;
}

// ── to another floor

void MainSystem::MoveNextFloor(int32_t floorNumber, FloorChange how) {
    _actUpdater->Clear();
    _dashAndStep->StopPlayerStepping();
    if (how.IsPlaySe) Play(SoundEffects::SystemFloorTransition);
    _gameState = GameState::NextFloorTransition;
    StartCoroutine(MoveNextFloorInternal(floorNumber, how.IsEnteredEnemyHouse, how.IsJustArrivedFromHome));
}

Routine MainSystem::MoveNextFloorInternal(int32_t floorNumber, bool isEnteredEnemyHouse, bool isJustArrivedFromHome) {
    const auto music = FindDungeonBgmType(floorNumber);
    std::optional<DungeonBgmType> oldMusic;
    if (floorNumber > 1 && !isJustArrivedFromHome)
        oldMusic = isEnteredEnemyHouse ? DungeonBgmType::EnemyHouse : FindDungeonBgmType(floorNumber - 1);
    const bool isMusicChanging = !oldMusic || oldMusic != music;

    FloorTransition transition(Screen.Get(), isJustArrivedFromHome);
    const auto silence = isMusicChanging && Audio ? FadeOut(*this, AudioCategories::Bgm) : CompletedTask();
    co_await transition.FadeIn(DescribeFloor(floorNumber));
    co_await silence;

    if (_dungeon->IsPuzzle()) _player->Reset();
    _player->PlayWalk(Dir::S);
    _player->OnFloorMoving();
    CleanupFloor();
    co_await NextFrame();

    _dungeon->FloorNumber = floorNumber;
    const bool isBossFloor = BuildFloor();
    co_await NextFrame();

    if (floorNumber > 0) PutFloorToSleep(isBossFloor);
    for (auto* enemy : _enemies) enemy->OnInitialFloorPlaced();
    LookAround();
    if (auto* room = _floor->FindRoom(_player->Loc())) {
        OnRoomEntering(*room, _player->Loc());
        OnRoomEntered(*room, _player->Loc());
    }
    co_await Seconds(0.5f);

    if (!IsPlayerInEnemyHouse() && isMusicChanging && music && Audio) pelmora::Play(*this, GetPlayList(*music));
    _player->PlayWalk(CalcPlayerInitialDir());
    _dungeon->FloorTurnCount = 1;
    if (floorNumber > 0) {
        const auto& setting = DungeonSettingMaster();
        SaveSnapshot(isBossFloor ? setting.FloorReplayTurnsInBossFloor.value_or(setting.FloorReplayTurns)
                                 : setting.FloorReplayTurns);
        // The home's baggage is emptied only after the run has stored it, so that the items exist somewhere at every
        // moment.
        if (isJustArrivedFromHome) Model->OnBaggageTakenIn();
    }
    if (NeedsPlayOpeningEvent(false)) SetupOpeningEvent();
    if (isBossFloor) HideUi();  // until the boss has been introduced
    co_await transition.FadeOut();
    ChangeGameState(GameState::FloorEntered);
}

FloorTransitionTexts MainSystem::DescribeFloor(int32_t floorNumber) const {
    FloorTransitionTexts texts{_dungeon->Master.DungeonName, floorNumber, _dungeon->Master.FloorCount};
    if (!ReplayManager.IsRecording() || floorNumber < 2) return texts;
    texts.ElapsedTime = _dungeon->GetLapRecordSeconds(floorNumber - 1);
    if (const auto best = BestLapRecords(); !best.empty())
        texts.BestSeconds = best[std::min(std::size_t(floorNumber) - 2, best.size() - 1)];
    return texts;
}

bool MainSystem::BuildFloor() {
    auto result = FloorBuilder(*_dungeon, *_masterGetter, ItemFactory).Build(_player.get());
    SetFloor(std::move(result.Floor));
    _player->UpdateLoc(result.PlayerLoc);
    _player->Dir = Dir::S;
    for (const auto& who : result.Enemies) {
        auto& enemy =
            AddEnemy(who.CreateNpc ? who.CreateNpc(*this) : EnemyFactory::Create(*this, *who.Master, who.Loc));
        if (who.Status) enemy.ApplyStatus(*who.Status);
    }

    FieldItems = std::move(result.FieldItems);
    const bool isFirstLesson = _dungeon->IsTutorial() && _dungeon->FloorNumber == 1;
    for (const auto& thing : FieldItems) {
        auto& item = *thing->Item;
        const bool canBeWorn = item.IsType(ItemCategoryType::Weapon) || item.IsType(ItemCategoryType::Shield);
        if (isFirstLesson && canBeWorn && item.Value() < 0) item.UpgradeStrength(-item.Value());
        if (item.IsUnidentified() && _player->ItemIdentificationManager.IsIdentified(item.MasterId()))
            item.IdentifyIndirectly();
    }
    for (const auto& [master, loc] : result.FieldTraps)
        FieldTraps.push_back(std::make_shared<FieldTrap>(*master, loc, *this));
    if (result.AreTrapsDiscovered)
        for (const auto& trap : FieldTraps) trap->OnDiscovered(false);
    for (const auto& [master, loc] : result.FieldTips)
        FieldTips.push_back(std::make_shared<pelmora::FieldTips>(master, loc));

    const bool isBossFloor = std::ranges::any_of(_enemies, &Enemy::IsBoss);
    if (isBossFloor) _floor->HideStairs();

    // A stairs keeper stands on the stairs. Whoever was there gets its place.
    const auto blocker = std::ranges::find_if(_enemies, &Enemy::IsStairsKeeper);
    if (blocker != _enemies.end() && _dungeon->FloorNumber > 0) {
        const Loc stairs = _floor->StairsLoc(), place = (*blocker)->Loc();
        auto* other = FindEnemy(stairs);
        (*blocker)->UpdateLoc(stairs);
        if (other && other != *blocker) other->UpdateLoc(place);
        _floor->HideStairsCrystal();
    }
    return isBossFloor;
}

// Draws which enemies are asleep when the player arrives.
void MainSystem::PutFloorToSleep(bool isBossFloor) {
    const auto* house = _floor->GetEnemyHouseRoom();
    for (auto* enemy : _enemies) {
        const auto force = [&](StatusType type) { enemy->ForceApplyStatus(type, Status::MaximumEffectiveTurns); };
        if (_dungeon->IsTutorial()) {
            const bool isAsleep = _dungeon->FloorNumber == 1;
            enemy->ApplyStatus(isAsleep ? StatusType::Sleep : enemy->GetInitialStatusType(Random()));
        } else if (house && house->IsInside(enemy->Loc())) {
            force(StatusType::LightSleep);
        } else if (enemy->StrategyType == StrategyType::Sleep) {
            force(StatusType::Sleep);
        } else if (_floor->IsSameRoom(enemy->Loc(), _player->Loc())) {
            enemy->PlayWalk(isBossFloor ? Dir::S : enemy->Toward(*_player));
            if (isBossFloor && (enemy->IsRoadBear() || enemy->IsDarkDragon())) force(StatusType::Sleep);
        } else {
            enemy->ApplyStatus(enemy->GetInitialStatusType(Random()));
        }
    }
}

void MainSystem::LookAround() {
    _adjacentEnemyChecker.Update(*_player, _enemies, *_floor);
    UpdatePassageSpotlightPosition(_player->Position());
    UpdateSpotlight(_player->Loc());
    UpdateMinimap();
    _player->SyncCameraPosition();
    UpdateFieldItemVisible();
    UpdateFieldTrapVisible();
}

// Towards a neighbour, else to where most bosses are.
Dir MainSystem::CalcPlayerInitialDir() const {
    const Loc loc = _player->Loc();
    const auto neighbor = std::ranges::find_if(_enemies, [&](const Enemy* enemy) { return enemy->IsNeighbor(loc); });
    if (neighbor != _enemies.end()) return _player->Toward(**neighbor);
    if (std::ranges::none_of(_enemies, &Enemy::IsBoss)) return Dir::S;
    constexpr Dir kDirs[] = {Dir::N, Dir::E, Dir::S, Dir::W};
    return MaxBy(kDirs, [&](Dir dir) {
        return std::ranges::count_if(_enemies, [&](const Enemy* enemy) {
            const Loc boss = enemy->Loc();
            return enemy->IsBoss() && boss.SquareDistance(loc.Forward(dir)) < boss.SquareDistance(loc);
        });
    });
}

void MainSystem::SaveSnapshot(std::optional<int32_t> replayTurnsOnFloorMoved) {
    const auto data = ToInterruptionData();
    ReplayManager.Snapshot(data, SnapshotType::FloorMoved, replayTurnsOnFloorMoved);
    SaveInterruptionData(data);
}

// ── the stairs

Routine MainSystem::ConfirmDownStairsIterator(GameState cancelState) {
    const auto type = _dungeon->GetFloorType();
    const bool isGoing = co_await Ask(type == FloorType::Bottom       ? RunTexts::ConfirmDungeonComplete
                                      : type == FloorType::BeforeBoss ? RunTexts::ConfirmBeforeBossDownStairs
                                                                      : RunTexts::ConfirmDownStairs);
    if (!isGoing) {
        ChangeGameState(cancelState);
        co_return;
    }
    if (type == FloorType::Bottom) _playTimer.Pause();
    _dungeon->SetLapRecordSeconds(_dungeon->FloorNumber, _playTimer.ElapsedSeconds());
    if (_dungeon->IsPuzzle() && Model->Analytics)
        Model->Analytics->CustomEvent("ClearPuzzleDungeon", _dungeon->FloorNumber);
    if (type == FloorType::Bottom) {
        co_await CompleteDungeonIterator();
        co_return;
    }
    co_await DownStairsIterator();
}
Routine MainSystem::DownStairsIterator() {
    co_await ShowDungeonRewardIterator(_dungeon->FloorNumber);
    MoveNextFloor(_dungeon->FloorNumber + 1, {.IsPlaySe = true, .IsEnteredEnemyHouse = _floor->IsEnteredEnemyHouse()});
}

// ── the floors of scenes

// `prepare` runs while the transition still covers the floor.
Routine MainSystem::MoveSceneFloor(int32_t floorNumber, DungeonMapChipType mapChip, std::function<void()> prepare) {
    FloorTransition transition(Screen.Get(), true);
    co_await transition.FadeIn({_dungeon->Master.DungeonName, floorNumber});
    CleanupFloor();
    co_await NextFrame();

    auto result =
        DebugFloorCreator::CreateFloor(floorNumber, _player.get(), *_masterGetter, ItemFactory, Random(), mapChip);
    SetFloor(std::move(result.Floor));
    _player->UpdateLoc(result.PlayerLoc);
    HideUi();
    _player->SyncCameraPosition();
    _mapView->UpdateSpotlight(_player->Loc(), false, true);
    prepare();
    if (floorNumber == DebugFloorCreator::Opening) co_await Seconds(0.5f);
    co_await transition.FadeOut();
}

Routine MainSystem::MoveExpeditionFloor(ExpeditionResult result) {
    const auto& expedition = *result.ExpeditionMaster;
    const auto silence = Audio ? FadeOut(*this, AudioCategories::Bgm) : CompletedTask();
    co_await MoveSceneFloor(DebugFloorCreator::Expedition, DungeonMapChipType(expedition.MapChipId), [this] {
        _player->SetVisible(false);
        _mapView->ShowLanding(_player->Loc());
    });
    co_await silence;
    if (Audio) pelmora::Play(*this, GetPlayList(expedition.Bgm));
    AddAct(std::make_unique<ActPlayerExpedition>(*_player, result.Rewards));
    ChangeGameState(GameState::Act);
}
Routine MainSystem::MoveOpeningFloor() {
    co_await MoveSceneFloor(DebugFloorCreator::Opening, {},
                            [this] { AddAct(std::make_unique<ActPlayerOpening>(*_player)); });
    ChangeGameState(GameState::Act);
}

}  // namespace pelmora

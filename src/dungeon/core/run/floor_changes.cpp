#include "dungeon/core/run/floor_changes.h"

#include "drama/help_ids.h"
#include "dungeon/actors/acts/act_scene.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/dash_and_step.h"
#include "dungeon/core/run/dungeon_event.h"
#include "dungeon/core/run/help_and_dramas.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/core/run/room_changes.h"
#include "dungeon/core/run/run_ends.h"
#include "dungeon/core/run/run_records.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/mapgen/built_in_floors.h"
#include "dungeon/run_texts.h"
#include "dungeon/view/floor_transition.h"
#include "dungeon/view/map_view.h"
#include "gamemodels/dungeon_model.h"
#include "masterdata/game_setting.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"
#include "platform/analytics.h"
#include "storage/sound_effects.h"

namespace pelmora {

std::optional<DungeonBgmType> FloorChanges::FindDungeonBgmType(int32_t floorNumber) const {
    if (floorNumber < 1) return {};
    return _sys.MasterGetter().GetFloorSettingMasterOrDefault(_sys.Dungeon().CalcFloorId(floorNumber)).Bgm;
}

// ── to another floor

void FloorChanges::MoveNextFloor(int32_t floorNumber, FloorChange how) {
    _sys.StopTurn(GameState::NextFloorTransition);
    _sys.DashAndStep->StopPlayerStepping();
    if (how.IsPlaySe) _sys.Play(SoundEffects::SystemFloorTransition);
    _sys.StartCoroutine(MoveNextFloorInternal(floorNumber, how));
}

namespace {
FloorTransitionTexts DescribeFloor(int32_t floorNumber, const MainSystem& sys) {
    FloorTransitionTexts texts{sys.Dungeon().Master.DungeonName, floorNumber, sys.Dungeon().Master.FloorCount};
    if (!sys.ReplayManager.IsRecording() || floorNumber < 2) return texts;
    texts.ElapsedTime = sys.Dungeon().GetLapRecordSeconds(floorNumber - 1);
    if (!sys.Dungeon().IsTimeAttack() || !sys.Model->DungeonModel) return texts;
    if (const auto best = sys.Model->DungeonModel->GetBestLapRecordsSeconds(sys.Dungeon().Master.Id); !best.empty())
        texts.BestSeconds = best[std::min(std::size_t(floorNumber) - 2, best.size() - 1)];
    return texts;
}

// Towards a neighbour, else to where most bosses are.
Dir CalcPlayerInitialDir(const MainSystem& sys) {
    const Loc loc = sys.Player().Loc();
    const auto neighbor =
        std::ranges::find_if(sys.GetEnemies(), [&](const Enemy* enemy) { return enemy->IsNeighbor(loc); });
    if (neighbor != sys.GetEnemies().end()) return sys.Player().Toward(**neighbor);
    if (std::ranges::none_of(sys.GetEnemies(), &Enemy::IsBoss)) return Dir::S;
    constexpr Dir kDirs[] = {Dir::N, Dir::E, Dir::S, Dir::W};
    return MaxBy(kDirs, [&](Dir dir) {
        return std::ranges::count_if(sys.GetEnemies(), [&](const Enemy* enemy) {
            const Loc boss = enemy->Loc();
            return enemy->IsBoss() && boss.SquareDistance(loc.Forward(dir)) < boss.SquareDistance(loc);
        });
    });
}
}  // namespace

Routine FloorChanges::MoveNextFloorInternal(int32_t floorNumber, FloorChange how) {
    const auto music = FindDungeonBgmType(floorNumber);
    std::optional<DungeonBgmType> oldMusic;
    if (floorNumber > 1 && !how.IsJustArrivedFromHome)
        oldMusic = how.IsEnteredEnemyHouse ? DungeonBgmType::EnemyHouse : FindDungeonBgmType(floorNumber - 1);
    const bool isMusicChanging = !oldMusic || oldMusic != music;

    FloorTransition transition(_sys.Screen.Get(), how.IsJustArrivedFromHome);
    const auto silence = isMusicChanging && _sys.Audio ? FadeOut(_sys, AudioCategories::Bgm) : CompletedTask();
    co_await transition.FadeIn(DescribeFloor(floorNumber, _sys));
    co_await silence;
    co_await Arrive(floorNumber);
    const bool isBossFloor = std::ranges::any_of(_sys.GetEnemies(), &Enemy::IsBoss);

    if (!IsPlayerInEnemyHouse(_sys) && isMusicChanging && music && _sys.Audio) pelmora::Play(_sys, GetPlayList(*music));
    _sys.Player().PlayWalk(CalcPlayerInitialDir(_sys));
    _sys.Dungeon().FloorTurnCount = 1;
    if (floorNumber > 0) {
        const auto& setting = _sys.DungeonSettingMaster();
        const auto replayTurns = setting.FloorReplayTurns;
        SaveSnapshot(_sys, isBossFloor ? setting.FloorReplayTurnsInBossFloor.value_or(replayTurns) : replayTurns);
        // The home's baggage is emptied only after the run has stored it, so that the items exist somewhere at every
        // moment.
        if (how.IsJustArrivedFromHome) _sys.Model->OnBaggageTakenIn();
    }
    if (DungeonEvent::NeedsPlayOpeningEvent(false, _sys)) DungeonEvent::SetupOpeningEvent(_sys);
    if (isBossFloor) _sys.HideUi();  // until the boss has been introduced
    co_await transition.FadeOut();
    _sys.ChangeGameState(GameState::FloorEntered);
}

// Builds the next floor while the curtain is closed.
Routine FloorChanges::Arrive(int32_t floorNumber) {
    if (_sys.Dungeon().IsPuzzle()) _sys.Player().Reset();
    _sys.Player().PlayWalk(Dir::S);
    _sys.Player().OnFloorMoving();
    _sys.CleanupFloor();
    co_await NextFrame();

    _sys.Dungeon().FloorNumber = floorNumber;
    const bool isBossFloor = BuildFloor();
    co_await NextFrame();

    if (floorNumber > 0) PutFloorToSleep(isBossFloor);
    for (auto* enemy : _sys.GetEnemies()) enemy->OnInitialFloorPlaced();
    LookAround(_sys);
    if (auto* room = _sys.Floor().FindRoom(_sys.Player().Loc())) {
        OnRoomEntering(*room, _sys.Player().Loc(), _sys);
        OnRoomEntered(*room, _sys);
    }
    co_await Seconds(0.5f);
}

bool FloorChanges::BuildFloor() {
    auto result = FloorBuilder(_sys.Dungeon(), _sys.MasterGetter(), _sys.ItemFactory).Build(&_sys.Player());
    _sys.SetFloor(std::move(result.Floor));
    _sys.Player().UpdateLoc(result.PlayerLoc);
    _sys.Player().Dir = Dir::S;
    for (const auto& who : result.Enemies) {
        auto& enemy =
            _sys.AddEnemy(who.CreateNpc ? who.CreateNpc(_sys) : EnemyFactory::Create(_sys, *who.Master, who.Loc));
        if (who.Status) enemy.ApplyStatus(*who.Status);
    }

    _sys.FieldItems = std::move(result.FieldItems);
    const bool isFirstLesson = _sys.Dungeon().IsTutorial() && _sys.Dungeon().FloorNumber == 1;
    for (const auto& thing : _sys.FieldItems) {
        auto& item = *thing->Item;
        const bool canBeWorn = item.IsType(ItemCategoryType::Weapon) || item.IsType(ItemCategoryType::Shield);
        if (isFirstLesson && canBeWorn && item.Value() < 0) item.UpgradeStrength(-item.Value());
        if (item.IsUnidentified() && _sys.Player().ItemIdentificationManager.IsIdentified(item.MasterId()))
            item.IdentifyIndirectly();
    }
    for (const auto& [master, loc] : result.FieldTraps)
        _sys.FieldTraps.push_back(std::make_shared<FieldTrap>(*master, loc, _sys));
    if (result.AreTrapsDiscovered)
        for (const auto& trap : _sys.FieldTraps) trap->OnDiscovered(false);
    for (const auto& [master, loc] : result.FieldTips)
        _sys.FieldTips.push_back(std::make_shared<FieldTips>(master, loc));

    const bool isBossFloor = std::ranges::any_of(_sys.GetEnemies(), &Enemy::IsBoss);
    if (isBossFloor) _sys.Floor().HideStairs();

    // A stairs keeper stands on the stairs, and an enemy that was there takes the keeper's cell.
    const auto blocker = std::ranges::find_if(_sys.GetEnemies(), &Enemy::IsStairsKeeper);
    if (blocker != _sys.GetEnemies().end() && _sys.Dungeon().FloorNumber > 0) {
        const Loc stairs = _sys.Floor().StairsLoc(), place = (*blocker)->Loc();
        auto* other = FindEnemy(stairs, _sys);
        (*blocker)->UpdateLoc(stairs);
        if (other && other != *blocker) other->UpdateLoc(place);
        if (!isBossFloor) _sys.Floor().HideStairsCrystal();
    }
    return isBossFloor;
}

// Draws which enemies are asleep when the player arrives.
void FloorChanges::PutFloorToSleep(bool isBossFloor) {
    const auto* house = _sys.Floor().GetEnemyHouseRoom();
    for (auto* enemy : _sys.GetEnemies()) {
        const auto force = [&](StatusType type) { enemy->ForceApplyStatus(type, Status::MaximumEffectiveTurns); };
        if (_sys.Dungeon().IsTutorial()) {
            const bool isAsleep = _sys.Dungeon().FloorNumber == 1;
            enemy->ApplyStatus(isAsleep ? StatusType::Sleep : enemy->GetInitialStatusType(_sys.Random()));
        } else if (house && house->IsInside(enemy->Loc())) {
            force(StatusType::LightSleep);
        } else if (enemy->StrategyType == StrategyType::Sleep) {
            force(StatusType::Sleep);
        } else if (_sys.Floor().IsSameRoom(enemy->Loc(), _sys.Player().Loc())) {
            enemy->PlayWalk(isBossFloor ? Dir::S : enemy->Toward(_sys.Player()));
            if (isBossFloor && (enemy->IsRoadBear() || enemy->IsDarkDragon())) force(StatusType::Sleep);
        } else {
            enemy->ApplyStatus(enemy->GetInitialStatusType(_sys.Random()));
        }
    }
}

Routine FloorChanges::SysFloorEnteredIterator() {
    const auto& masters = _sys.MasterGetter().Masters;
    const auto advise = [&](std::optional<int32_t> helpId) {
        return helpId && masters.GetHelp(*helpId) ? PlayHelpIf(*helpId, _sys) : Routine();
    };
    if (_sys.Dungeon().FloorNumber == 1 && _sys.Dungeon().DungeonTurnCount <= 1) {
        if (DungeonEvent::NeedsPlayOpeningEvent(false, _sys)) co_await DungeonEvent::PlayOpeningEvent(_sys);
        co_await advise(_sys.Dungeon().Master.DungeonEnteredHelpId);
        co_await DungeonEvent::ShowTipsUnderfoot(_sys);
    } else if (_sys.Dungeon().DungeonTurnCount == 1 && !_sys.Dungeon().IsPuzzle()) {
        co_await PlayHelpIf(HelpIdGetter::StartDungeonFromCheckpoint, _sys);
    }
    co_await advise(_sys.MasterGetter().GetFloorSettingMasterOrDefault(_sys.Dungeon().FloorId()).EnteredHelpId);
    const auto boss = std::ranges::find_if(_sys.GetEnemies(), &Enemy::IsBoss);
    if (boss != _sys.GetEnemies().end())
        co_await DungeonEvent::EncounterBoss(**boss, _sys);
    else if (IsPlayerInEnemyHouse(_sys))
        co_await PlayHelpIf(HelpIdGetter::EnemyHouseEntered, _sys);
    _sys.ChangeGameState(GameState::TurnStart);
}

// ── the stairs

Routine FloorChanges::ConfirmDownStairsIterator(GameState cancelState) {
    const auto type = _sys.Dungeon().GetFloorType();
    const bool isGoing = co_await _sys.Ask(type == FloorType::Bottom       ? RunTexts::ConfirmDungeonComplete
                                           : type == FloorType::BeforeBoss ? RunTexts::ConfirmBeforeBossDownStairs
                                                                           : RunTexts::ConfirmDownStairs);
    if (!isGoing) {
        _sys.ChangeGameState(cancelState);
        co_return;
    }
    if (type == FloorType::Bottom) _sys.PlayTimer.Pause();
    _sys.Dungeon().SetLapRecordSeconds(_sys.Dungeon().FloorNumber, _sys.PlayTimer.ElapsedSeconds());
    if (_sys.Dungeon().IsPuzzle() && _sys.Model->Analytics)
        _sys.Model->Analytics->CustomEvent("ClearPuzzleDungeon", _sys.Dungeon().FloorNumber);
    if (type == FloorType::Bottom) {
        co_await _sys.Ends->CompleteDungeonIterator();
        co_return;
    }
    co_await DownStairsIterator();
}
Routine FloorChanges::DownStairsIterator() {
    co_await _sys.Ends->ShowDungeonRewardIterator(_sys.Dungeon().FloorNumber);
    _sys.MoveNextFloor(_sys.Dungeon().FloorNumber + 1,
                       {.IsPlaySe = true, .IsEnteredEnemyHouse = _sys.Floor().IsEnteredEnemyHouse()});
}

// ── the floors of scenes

// `prepare` runs while the transition still covers the floor.
Routine FloorChanges::MoveSceneFloor(int32_t floorNumber, DungeonMapChipType mapChip, std::function<void()> prepare) {
    FloorTransition transition(_sys.Screen.Get(), true);
    co_await transition.FadeIn({_sys.Dungeon().Master.DungeonName, floorNumber});
    _sys.CleanupFloor();
    co_await NextFrame();

    auto result = DebugFloorCreator::CreateFloor(floorNumber, &_sys.Player(), _sys.MasterGetter(), _sys.ItemFactory,
                                                 _sys.Random(), mapChip);
    _sys.SetFloor(std::move(result.Floor));
    _sys.Player().UpdateLoc(result.PlayerLoc);
    _sys.HideUi();
    _sys.Player().SyncCameraPosition();
    _sys.MapView().UpdateSpotlight(_sys.Player().Loc(), false, true);
    prepare();
    if (floorNumber == DebugFloorCreator::Opening) co_await Seconds(0.5f);
    co_await transition.FadeOut();
}

Routine FloorChanges::MoveExpeditionFloor(ExpeditionResult result) {
    const auto& expedition = *result.ExpeditionMaster;
    const auto silence = _sys.Audio ? FadeOut(_sys, AudioCategories::Bgm) : CompletedTask();
    co_await MoveSceneFloor(DebugFloorCreator::Expedition, DungeonMapChipType(expedition.MapChipId),
                            [this] { _sys.MapView().ShowLanding(_sys.Player().Loc()); });
    co_await silence;
    if (_sys.Audio) pelmora::Play(_sys, GetPlayList(expedition.Bgm));
    _sys.AddAct(std::make_unique<ActPlayerExpedition>(_sys.Player(), result.Rewards));
    _sys.ChangeGameState(GameState::Act);
}
Routine FloorChanges::MoveOpeningFloor() {
    co_await MoveSceneFloor(DebugFloorCreator::Opening, {},
                            [this] { _sys.AddAct(std::make_unique<ActPlayerOpening>(_sys.Player())); });
    _sys.ChangeGameState(GameState::Act);
}

}  // namespace pelmora

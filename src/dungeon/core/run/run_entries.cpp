#include "dungeon/core/run/run_entries.h"

#include "drama/help_ids.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/dungeon_event.h"
#include "dungeon/core/run/floor_changes.h"
#include "dungeon/core/run/help_and_dramas.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/playback.h"
#include "dungeon/core/run/room_changes.h"
#include "dungeon/core/run/run_ends.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/mapgen/floor_builder.h"
#include "dungeon/view/floor_transition.h"
#include "dungeon/view/key_pad.h"
#include "engine/device.h"
#include "engine/engine.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/item_guide_model.h"
#include "gamemodels/option_model.h"
#include "masterdata/expedition.h"
#include "masterdata/item_guide.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "storage/musics.h"
#include "texts/terms/continuation.h"

namespace pelmora {

Task<> RunEntries::StartDungeonAsync(std::shared_ptr<DungeonPageModel> model, CancellationToken token) {
    return Begin(std::move(model), {}, InitializeDungeonIterator(), std::move(token));
}
Task<> RunEntries::ContinueDungeonAsync(std::shared_ptr<DungeonPageModel> model, const PackedInterruptionData& record,
                                        CancellationToken token) {
    const auto& data = record.DungeonInterruptionData.value();
    model->SelectedDungeonMasterId = data.DungeonId;
    model->SelectedCharacterMasterId = data.PlayerCharacterMasterId;
    model->OnBaggageTakenIn();  // the program may have been killed before it emptied the home's baggage
    return Begin(std::move(model), ReplayManager(record.DungeonReplayInterruptionData), RestoreFloor(data),
                 std::move(token));
}
Task<> RunEntries::ReplayDungeonAsync(std::shared_ptr<DungeonPageModel> model, ReplayManager replay,
                                      CancellationToken token) {
    if (_sys.KeyPad().IsDashMode) _sys.KeyPad().ToggleDashButton();
    auto start = RestoreFloor(replay.Start());
    return Begin(std::move(model), std::move(replay), std::move(start), std::move(token));
}
Task<> RunEntries::StartExpeditionAsync(std::shared_ptr<DungeonPageModel> model, ExpeditionResult result,
                                        CancellationToken token) {
    return Begin(std::move(model), {}, PresentIterator(_sys.Floors->MoveExpeditionFloor(std::move(result))),
                 std::move(token));
}
Task<> RunEntries::StartOpeningAsync(std::shared_ptr<DungeonPageModel> model, CancellationToken token) {
    return Begin(std::move(model), {}, PresentIterator(_sys.Floors->MoveOpeningFloor()), std::move(token));
}

Task<> RunEntries::Begin(std::shared_ptr<DungeonPageModel> model, ReplayManager replay, Routine start,
                         CancellationToken token) {
    _sys.Model = std::move(model);
    _sys.ReplayManager = std::move(replay);
    _sys.NavigationToken = std::move(token);
    _sys.Ends->Begin();
    _sys.Subscriptions += engine::Engine::Current().Device().Paused().Subscribe(
        [this](bool isPaused) { isPaused ? _sys.PlayTimer.Pause() : _sys.PlayTimer.Continue(); });
    _sys.Subscriptions += _sys.KeyPad().AiDashModeChanged.Subscribe([this] { SwitchAutoDash(); });
    if (const auto* options = _sys.Model->OptionModel) {
        _sys.Subscriptions += options->IsLeftHanded.Subscribe([this](bool is) { _sys.KeyPad().SetupKeyPad(is); });
        _sys.Subscriptions +=
            options->IsDashModeDisabled.Subscribe([this](bool is) { _sys.KeyPad().SetupDashModeDisabled(is); });
    }
    const auto end = _sys.RunTask();
    _sys.StartCoroutine(std::move(start));
    return end;
}

Routine RunEntries::InitializeDungeonIterator() {
    const auto& masters = _sys.MasterGetter().Masters;
    const auto* dungeon = masters.GetDungeon(_sys.Model->SelectedDungeonMasterId);
    const auto* character = masters.GetCharacter(_sys.Model->SelectedCharacterMasterId);
    if (!dungeon || !character) throw std::invalid_argument("there is no such dungeon or character");
    const auto now = engine::Engine::Current().Now();
    const auto floorSeed = _sys.Model->Seed.value_or(uint32_t(now.Ticks / TimeSpan::kTicksPerMillisecond));
    auto run = std::make_unique<Dungeon>(*dungeon, *character, int32_t(floorSeed),
                                         _sys.Model->Seed ? XorshiftRandom::FromSeed(*_sys.Model->Seed)
                                                          : XorshiftRandom::FromLongSeed(uint64_t(now.Ticks)));
    run->IsStartFromCheckpoint = _sys.Model->PlayerLevel != 1 && !run->IsBossRush();
    for (const auto& item : _sys.Model->BaggageItems)
        run->InitialItemIdCounter = std::max(run->InitialItemIdCounter, item.Id + 1);
    _sys.SetDungeon(std::move(run));

    std::vector<ItemRef> items;
    for (const auto& item : _sys.Model->BaggageItems)
        if (const auto* master = masters.GetItem(item.ItemMasterId))
            items.push_back(_sys.ItemFactory.CreateFromItem(item, *master));
    _sys.SetPlayer(PlayerFactory::Create(_sys, *character, Loc::Zero, _sys.Model->PlayerLevel, items.empty()));
    _sys.Player().SetVisible(false);  // until there is a floor to stand on
    co_await InitializePlayerIterator(items, false);
    for (const auto& item : items) _sys.Player().IdentifyItemDirectly(*item);  // items from home are identified

    _sys.PlayTimer.Reset();
    _sys.PlayTimer.Start();
    _sys.MoveNextFloor(_sys.Model->SelectedFloorNumber, {.IsJustArrivedFromHome = true});
}

// An expedition or the opening has a floor and a player, but no dungeon of its own.
Routine RunEntries::PresentIterator(Routine scene) {
    const auto& masters = _sys.MasterGetter().Masters;
    const auto now = engine::Engine::Current().Now();
    _sys.SetDungeon(std::make_unique<Dungeon>(masters.Dungeons().at(0), masters.Characters().at(0),
                                              int32_t(now.Ticks / TimeSpan::kTicksPerMillisecond),
                                              XorshiftRandom::FromLongSeed(uint64_t(now.Ticks))));
    _sys.SetPlayer(PlayerFactory::Create(_sys, masters.Characters()[0], Loc::Zero, 1, false));
    _sys.Player().SetVisible(false);  // only the camera needs a player here
    co_await InitializePlayerIterator({}, false);
    co_await scene;
}

Routine RunEntries::InitializePlayerIterator(std::vector<ItemRef> items, bool isFromInterruption) {
    co_await NextFrame();
    _sys.Player().ResetEquipment();
    _sys.Player().InitItems(items);
    for (const auto& item : items)
        if (item->CanEquip() && std::ranges::count(_sys.Model->EquippedItemIds, item->Id)) _sys.Player().Equip(item);
    if (_sys.Model->EquippedHeadgear) _sys.Player().EquipHeadgear(*_sys.Model->EquippedHeadgear);
    if (!isFromInterruption) _sys.Player().SetupReinforcementByAbility();
    SubscribeHelps();

    auto& keys = _sys.KeyPad();
    keys.AutoDashInvalid = _sys.Dungeon().IsPuzzle();
    keys.IsAIDashMode =
        !keys.AutoDashInvalid && (!_sys.Model->OptionModel || _sys.Model->OptionModel->DefaultIsAutoDash);
}

void RunEntries::SwitchAutoDash() {
    auto& keys = _sys.KeyPad();
    if (keys.AutoDashInvalid) return;
    keys.IsAIDashMode = !keys.IsAIDashMode;
    if (!_sys.Model->OptionModel) return;
    _sys.Model->OptionModel->DefaultIsAutoDash = keys.IsAIDashMode.Value();
    try {
        _sys.Model->OptionModel->SaveClientConfig();
    } catch (const std::exception&) {  // it holds until the game is closed, and the run goes on
    }
}

namespace {
void ReserveItemGuideHelp(const DungeonItem& item, GameState next, MainSystem& sys) {
    const auto& masters = sys.MasterGetter().Masters;
    for (const auto* guide : ItemGuideModel(masters).MatchAll(*masters.GetItem(item.MasterId())))
        if (guide->HelpId) ReserveHelpIf(next, *guide->HelpId, sys);
}
}  // namespace

// Reserves help when its moment comes.
void RunEntries::SubscribeHelps() {
    const auto onHp = [this] {
        if (_sys.State() == GameState::Act && _sys.Player().IsAlertHp() &&
            _sys.Player().FindItem(SkillType::CureHp, true))
            ReserveHelpIf(GameState::TurnEnded, HelpIdGetter::PlayerHpAlert, _sys);
    };
    const auto onSatiety = [this] {
        if (_sys.Player().IsAlertSatiety() && _sys.Player().HasItem(ItemCategoryType::Food))
            ReserveHelpIf(_sys.State() == GameState::Act ? GameState::Act : GameState::TurnEnded,
                          HelpIdGetter::PlayerSatietyAlert, _sys);
    };
    _sys.Subscriptions += _sys.Player().HpData.Changed().Subscribe([=](const auto&) { onHp(); });
    _sys.Subscriptions += _sys.Player().SatietyData.Changed().Subscribe([=](const auto&) { onSatiety(); });
    _sys.Subscriptions += _sys.Player().ObserveItemAdd.Subscribe([=, this](const ItemRef& item) {
        if (_sys.State() != GameState::Act) return;
        if (item->IsUnidentified()) {
            ReserveHelpIf(GameState::Act, HelpIdGetter::UnidentifiedItemGot, _sys);
        } else {
            ReserveItemGuideHelp(*item, GameState::Act, _sys);
            if (item->HasSkill(SkillType::CureHp)) onHp();
        }
        if (item->IsType(ItemCategoryType::Food)) onSatiety();
    });
}

// ── restoring: what the tables don't have any more is left out

namespace {
std::unique_ptr<Dungeon> FromInterruptionData(const DungeonInterruptionData& data, const MasterRepository& masters) {
    const auto* master = masters.GetDungeon(data.DungeonId);
    const auto* character = masters.GetCharacter(data.PlayerCharacterMasterId);
    if (!master || !character || data.FloorNumber > master->FloorCount)
        throw std::invalid_argument("the run's dungeon or character is gone");
    auto random = XorshiftRandom::FromSeed(0);
    random.LoadState(data.GameLogicRandomState);
    auto dungeon = std::make_unique<Dungeon>(*master, *character, data.FloorGenerationRandomSeed, random);
    dungeon->InitialItemIdCounter = data.InitialItemIdCounter;
    dungeon->IsStartFromCheckpoint = data.IsStartFromCheckpoint;
    dungeon->DungeonTurnCount = data.DungeonTurnCount;
    dungeon->FloorTurnCount = data.FloorTurnCount;
    dungeon->FloorNumber = data.FloorNumber;
    auto& laps = dungeon->LapRecordsSeconds;
    std::copy_n(data.LapRecordsSeconds.begin(), std::min(data.LapRecordsSeconds.size(), laps.size()), laps.begin());
    return dungeon;
}

// A record that another version wrote: something is inside a wall.
bool IsInvalidFloorSituation(const MainSystem& sys) {
    const auto isWall = [&](Loc loc) { return sys.Floor().IsWallCell(loc); };
    return isWall(sys.Player().Loc()) || std::ranges::any_of(sys.FieldItems, isWall, &FieldItemContentModel::Loc) ||
           std::ranges::any_of(sys.FieldTraps, isWall, [](const FieldTrapRef& trap) { return trap->Loc; }) ||
           std::ranges::any_of(sys.GetEnemies(), [&](const Enemy* enemy) {
               return enemy->IsQuad() ? std::ranges::any_of(enemy->Loc().Quad(), isWall) : isWall(enemy->Loc());
           });
}
}  // namespace

Routine RunEntries::RestoreFloor(DungeonInterruptionData data) {
    ThrowIfMalformed(data);
    const auto& masters = _sys.MasterGetter().Masters;
    const auto& player = data.PlayerInterruptionData;
    _sys.StopTurn(GameState::NextFloorTransition);
    _sys.SetDungeon(FromInterruptionData(data, masters));
    _sys.ItemFactory.ItemIdCounter = data.ItemIdCounter;
    _sys.AchievementRecorder = DungeonAchievementRecorder(masters, data.EnemyAchievements, data.ItemAchievements);
    _sys.PlayTimer = PlayTimer(data.ElapsedTime);
    _sys.PlayTimer.Start();

    FloorTransition transition(_sys.Screen.Get(), true);
    const auto silence = _sys.Audio ? FadeOut(_sys, AudioCategories::Bgm) : CompletedTask();
    co_await transition.FadeIn({_sys.Dungeon().Master.DungeonName, data.FloorNumber, _sys.Dungeon().Master.FloorCount});
    co_await silence;

    _sys.SetPlayer(PlayerFactory::Create(_sys, player, _sys.Dungeon().CharacterMaster));
    _sys.ReplayManager.ItemSorted = player.ItemSortedOnTurn;
    _sys.Model->EquippedItemIds = player.EquipmentItemIds;
    _sys.Model->EquippedHeadgear = masters.GetItem(player.EquippedHeadgearMasterId);
    co_await InitializePlayerIterator(_sys.ItemFactory.CreateFromInterruptionData(player.Items, masters), true);

    _sys.SetFloor(FloorBuilder(_sys.Dungeon(), _sys.MasterGetter(), _sys.ItemFactory).Restore(data.Minimap));
    _sys.EnemyCrystalDropCountdownCounter = data.EnemyCrystalDropCountdownCounter.value_or(0);
    RestoreFloorObjects(data);
    co_await Seconds(0.5f);

    const auto music = _sys.Floors->FindDungeonBgmType(data.FloorNumber);
    if (_sys.Audio && data.EnemyHouseVisited)
        pelmora::Play(_sys, GetPlayList(Musics::BgmEnemyHouse));
    else if (_sys.Audio && std::ranges::any_of(_sys.GetEnemies(), &Enemy::IsDevilDragon))
        pelmora::Play(_sys, GetPlayList(Musics::BgmSatanCastle2));
    else if (_sys.Audio && music)
        pelmora::Play(_sys, GetPlayList(*music));
    if (DungeonEvent::NeedsPlayOpeningEvent(true, _sys)) DungeonEvent::SetupOpeningEvent(_sys);
    const auto isShown = _sys.IsReplaying() ? _sys.Playback->ShowItemsInReplay(nullptr) : CompletedTask();
    co_await transition.FadeOut();
    co_await isShown;
    _sys.ChangeGameState(GameState::ContinueFromInterruptionData);
}

void RunEntries::RestoreFloorObjects(const DungeonInterruptionData& data) {
    const auto& masters = _sys.MasterGetter().Masters;
    for (const auto& record : data.ItemInterruptionDataArray)
        if (const auto* master = masters.GetItem(record.Item.ItemMasterId)) {
            auto item = _sys.ItemFactory.CreateFromInterruptionData(record, *master);
            const auto& thing = _sys.FieldItems.emplace_back(
                std::make_shared<FieldItemContentModel>(std::move(item), Loc::From(record.Loc)));
            thing->IsDiscovered = record.IsDiscovered;
        }
    for (const auto& record : data.TrapInterruptionDataArray)
        if (const auto* master = masters.GetTrap(record.TrapId))
            _sys.FieldTraps.emplace_back(std::make_shared<FieldTrap>(*master, Loc::From(record.Loc), _sys))
                ->IsDiscovered = record.IsDiscovered;
    for (const auto& record : data.TipsInterruptionDataArray)
        if (const auto* master = masters.GetTips(record.TipsId))
            _sys.FieldTips.push_back(std::make_shared<FieldTips>(master, Loc::From(record.Loc)));
    for (const auto& record : data.EnemyInterruptionDataArray)
        if (const auto* master = masters.GetEnemy(record.EnemyId)) {
            const auto& stolen = record.StolenItem;
            const auto* stolenMaster = stolen ? masters.GetItem(stolen->Item.ItemMasterId) : nullptr;
            auto& enemy = _sys.AddEnemy(EnemyFactory::Create(
                _sys, record,
                stolenMaster ? _sys.ItemFactory.CreateFromInterruptionData(*stolen, *stolenMaster) : nullptr, *master));
            enemy.RestoreStatus(record.StatusData, {});
            enemy.Dir = record.Dir;
            enemy.OnInitialFloorPlaced();
            if (enemy.IsStatus(StatusType::PowerCharged)) enemy.View().SetAuraVisible(true);
        }
    if (std::ranges::any_of(_sys.GetEnemies(), &Enemy::IsBoss))
        _sys.Floor().HideStairs();
    else if (std::ranges::any_of(_sys.GetEnemies(), &Enemy::IsStairsKeeper))
        _sys.Floor().HideStairsCrystal();

    _sys.Player().RestoreStatus(data.PlayerInterruptionData.StatusData, data.PlayerInterruptionData.DoubleSpeedStep);
    for (Room& room : _sys.Floor().Rooms())
        if (room.Id == data.EnemyHouseRoomNo) {
            room.IsEnemyHouse = true;
            room.IsEntered = data.EnemyHouseVisited;
            if (room.IsEntered) RevealFloorEnemyAll(_sys);
        }
    LookAround(_sys);
    if (auto* room = _sys.Floor().FindRoom(_sys.Player().Loc()))
        OnRoomEntering(*room, _sys.Player().Loc(), _sys);
    else
        OnPassageMoving(_sys.Player().Loc(), _sys);
}

Routine RunEntries::OnContinueFromInterruptionData() {
    _sys.RestoreTurnStartEvent();  // also for a player who fell with the boss and may get up again
    if (IsInvalidFloorSituation(_sys)) {
        co_await _sys.ShowBox(TermDefinition::Continuation::ValidationError());
        if (_sys.Model->DungeonModel && !_sys.IsReplaying()) _sys.Model->DungeonModel->RescueSuspendedRun();
        _sys.Ends->ResultAdventure();
    } else if (_sys.Player().Hp() > 0) {
        if (DungeonEvent::NeedsPlayOpeningEvent(true, _sys)) co_await DungeonEvent::PlayOpeningEvent(_sys);
        co_await DungeonEvent::ShowTipsUnderfoot(_sys);
        _sys.ChangeGameState(GameState::TurnStart);
    } else {  // the run was suspended during the player's death
        _sys.Ends->StartPlayerDeath();
    }
}

}  // namespace pelmora

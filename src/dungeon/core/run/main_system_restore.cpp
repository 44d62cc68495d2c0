// Suspending and resuming. A resumed run must go on exactly as the straight one would: any state that lasts from turn
// to turn has to be stored and restored here.
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/mapgen/floor_builder.h"
#include "dungeon/view/floor_transition.h"
#include "gamemodels/dungeon_model.h"
#include "masterdata/status_type.h"
#include "storage/musics.h"
#include "texts/terms/continuation.h"

namespace pelmora {

// ── storing

namespace {
template <class Things>
auto ToRecords(const Things& things) {
    std::vector<std::decay_t<decltype(things.front()->ToInterruptionData())>> records;
    records.reserve(things.size());
    for (const auto& thing : things) records.push_back(thing->ToInterruptionData());
    return records;
}
}  // namespace

// The counterpart of RestoreFloor and RestoreFloorObjects. A field added here has no effect until
// one of them reads it back, and what is missing here falls back to the value of a fresh floor.
DungeonInterruptionData MainSystem::ToInterruptionData() const {
    // Null on a floor without an enemy house; the room number then stays empty and the visited
    // flag is false.
    const auto* house = _floor->GetEnemyHouseRoom();
    return {
        .Version = kRecordVersion,
        .DungeonId = _dungeon->Master.Id,
        .GameLogicRandomState = _dungeon->Random.SaveState(),
        .FloorGenerationRandomSeed = _dungeon->FloorGenerationRandomSeed,
        .DungeonTurnCount = _dungeon->DungeonTurnCount,
        .FloorTurnCount = _dungeon->FloorTurnCount,
        .FloorNumber = _dungeon->FloorNumber,
        .ElapsedTime = _playTimer.ElapsedSeconds(),
        .LapRecordsSeconds = _dungeon->LapRecordsSeconds,
        .IsStartFromCheckpoint = _dungeon->IsStartFromCheckpoint,
        .EnemyHouseRoomNo = house ? std::optional(house->Id) : std::nullopt,
        .EnemyHouseVisited = house && house->IsEntered,
        .Minimap = _floor->MappingModel->ToInterruptionData(),
        .InitialItemIdCounter = _dungeon->InitialItemIdCounter,
        .ItemIdCounter = ItemFactory.ItemIdCounter,
        .ItemInterruptionDataArray = ToRecords(FieldItems),
        .TrapInterruptionDataArray = ToRecords(FieldTraps),
        .TipsInterruptionDataArray = ToRecords(FieldTips),
        .PlayerCharacterMasterId = _dungeon->CharacterMaster.Id,
        .PlayerInterruptionData = _player->ToInterruptionData(),
        .EnemyInterruptionDataArray = ToRecords(_enemies),
        .EnemyAchievements = AchievementRecorder.ToEnemyAchievementInterruptionData(),
        .ItemAchievements = AchievementRecorder.ToItemAchievementInterruptionData(),
        .EnemyCrystalDropCountdownCounter = _enemyCrystalDropCountdownCounter,
    };
}
void MainSystem::SaveInterruptionData(const DungeonInterruptionData& data) {
    // The floor number is above 0 once the run has entered a floor, and there is nothing to resume
    // before that.
    if (Model->DungeonModel && !IsReplaying() && _dungeon->FloorNumber > 0)
        Model->DungeonModel->InterruptionManager.Save(data, ReplayManager);
}

// ── restoring. What the tables don't have any more is left out

namespace {
// Rebuilds the run's numbers, without floor or player. It throws when the run cannot exist in the
// present tables: with 10 floors in the master, a run on floor 10 is accepted and one on floor 11
// is not.
std::unique_ptr<Dungeon> FromInterruptionData(const DungeonInterruptionData& data, const MasterRepository& masters) {
    const auto* master = masters.GetDungeon(data.DungeonId);
    const auto* character = masters.GetCharacter(data.PlayerCharacterMasterId);
    if (!master || !character || data.FloorNumber > master->FloorCount)
        throw std::invalid_argument("the run's dungeon or character is gone");
    // The seed is a placeholder that LoadState replaces. The restored state makes the next random
    // draws continue where the suspended run stopped.
    auto random = XorshiftRandom::FromSeed(0);
    random.LoadState(data.GameLogicRandomState);
    auto dungeon = std::make_unique<Dungeon>(*master, *character, data.FloorGenerationRandomSeed, random);
    dungeon->InitialItemIdCounter = data.InitialItemIdCounter;
    dungeon->IsStartFromCheckpoint = data.IsStartFromCheckpoint;
    dungeon->DungeonTurnCount = data.DungeonTurnCount;
    dungeon->FloorTurnCount = data.FloorTurnCount;
    dungeon->FloorNumber = data.FloorNumber;
    // The laps are taken over only if their number still suits the dungeon. Otherwise the new
    // object's own list stays, so its length remains what the dungeon expects.
    if (data.LapRecordsSeconds.size() == dungeon->LapRecordsSeconds.size())
        dungeon->LapRecordsSeconds = data.LapRecordsSeconds;
    return dungeon;
}
}  // namespace

// The data comes by value because the coroutine is suspended several times and the caller's copy
// may be gone by then. The order is dungeon, player, floor, then the things on the floor: later
// steps use the members set by the earlier ones.
Routine MainSystem::RestoreFloor(DungeonInterruptionData data) {
    // Checked before a member is changed, so malformed data does not leave a half-restored run
    // behind.
    ThrowIfMalformed(data);
    const auto& masters = _masterGetter->Masters;
    const auto& player = data.PlayerInterruptionData;
    _gameState = GameState::NextFloorTransition;
    SetDungeon(FromInterruptionData(data, masters));
    // SetDungeon has just reset the counter to its initial value and made an empty recorder, so
    // both are overwritten after it. With the initial counter, new items would repeat the ids of
    // those being restored.
    ItemFactory.ItemIdCounter = data.ItemIdCounter;
    AchievementRecorder = DungeonAchievementRecorder(masters, data.EnemyAchievements, data.ItemAchievements);
    _playTimer = PlayTimer(data.ElapsedTime);
    _playTimer.Start();

    FloorTransition transition(Screen.Get(), true);
    // The fade of the music is started here and awaited after the transition, so both run at the
    // same time. Without audio there is nothing to wait for.
    const auto silence = Audio ? FadeOut(*this, AudioCategories::Bgm) : CompletedTask();
    co_await transition.FadeIn({_dungeon->Master.DungeonName, data.FloorNumber, _dungeon->Master.FloorCount});
    co_await silence;

    // The player comes before the floor because SetFloor takes the minimap frame from the view
    // that SetPlayer creates.
    SetPlayer(PlayerFactory::Create(*this, player, _dungeon->CharacterMaster));
    ReplayManager.ItemSorted = player.ItemSortedOnTurn;
    Model->EquippedItemIds = player.EquipmentItemIds;
    Model->EquippedHeadgear = masters.GetItem(player.EquippedHeadgearMasterId);
    // The items are created again from their records and handed to the player here, before the
    // floor exists.
    co_await InitializePlayerIterator(ItemFactory.CreateFromInterruptionData(player.Items, masters), true);

    // The generator is not asked for a new layout as such: Restore gets the saved minimap, so
    // explored parts remain known.
    SetFloor(FloorBuilder(*_dungeon, *_masterGetter, ItemFactory).Restore(data.Minimap));
    RestoreFloorObjects(data);
    co_await Seconds(0.5f);

    // A visited enemy house has the first claim on the music, then a devil dragon, then the
    // floor's own piece. This has to follow RestoreFloorObjects, which brings the enemies back.
    const auto music = FindDungeonBgmType(data.FloorNumber);
    if (Audio && data.EnemyHouseVisited)
        pelmora::Play(*this, GetPlayList(Musics::BgmEnemyHouse));
    else if (Audio && std::ranges::any_of(_enemies, &Enemy::IsDevilDragon))
        pelmora::Play(*this, GetPlayList(Musics::BgmSatanCastle2));
    else if (Audio && music)
        pelmora::Play(*this, GetPlayList(*music));
    if (NeedsPlayOpeningEvent(true)) SetupOpeningEvent();
    // Started before the curtain lifts and awaited after it, so in a replay the item list can open
    // while the transition is still fading.
    const auto isShown = IsReplaying() ? ShowItemsInReplay(nullptr) : CompletedTask();
    co_await transition.FadeOut();
    co_await isShown;
    ChangeGameState(GameState::ContinueFromInterruptionData);
}

void MainSystem::RestoreFloorObjects(const DungeonInterruptionData& data) {
    const auto& masters = _masterGetter->Masters;
    // The counter is optional in the record; without one, counting starts from 0.
    _enemyCrystalDropCountdownCounter = data.EnemyCrystalDropCountdownCounter.value_or(0);
    for (const auto& record : data.ItemInterruptionDataArray)
        if (const auto* master = masters.GetItem(record.Item.ItemMasterId)) {
            // The loops run over the records in their stored order. The searches return the first
            // match in a list, so this order has to survive a resume.
            auto item = ItemFactory.CreateFromInterruptionData(record, *master);
            const auto& thing = FieldItems.emplace_back(
                std::make_shared<FieldItemContentModel>(std::move(item), Loc::From(record.Loc)));
            thing->IsDiscovered = record.IsDiscovered;
        }
    for (const auto& record : data.TrapInterruptionDataArray)
        if (const auto* master = masters.GetTrap(record.TrapId))
            FieldTraps.emplace_back(std::make_shared<FieldTrap>(*master, Loc::From(record.Loc), *this))->IsDiscovered =
                record.IsDiscovered;
    for (const auto& record : data.TipsInterruptionDataArray)
        if (const auto* master = masters.GetTips(record.TipsId))
            FieldTips.push_back(std::make_shared<pelmora::FieldTips>(master, Loc::From(record.Loc)));
    for (const auto& record : data.EnemyInterruptionDataArray)
        if (const auto* master = masters.GetEnemy(record.EnemyId)) {
            const auto& stolen = record.StolenItem;
            // When the stolen item's master is gone, the enemy comes back without it. The enemy
            // itself is not dropped for that.
            const auto* stolenMaster = stolen ? masters.GetItem(stolen->Item.ItemMasterId) : nullptr;
            auto& enemy = AddEnemy(EnemyFactory::Create(
                *this, record, stolenMaster ? ItemFactory.CreateFromInterruptionData(*stolen, *stolenMaster) : nullptr,
                *master));
            // Status and direction are set after AddEnemy, on the enemy in its final place.
            enemy.RestoreStatus(record.StatusData, {});
            enemy.Dir = record.Dir;
            // The aura belongs to the view and does not come back with the status, so it is
            // switched on again here.
            if (enemy.IsStatus(StatusType::PowerCharged)) enemy.View().SetAuraVisible(true);
        }
    // Asked after the loop, once the enemies are complete. The floor was rebuilt without knowing
    // of them, so its stairs have to be hidden again as long as one boss or keeper is left.
    if (std::ranges::any_of(_enemies, &Enemy::IsBoss)) _floor->HideStairs();
    if (std::ranges::any_of(_enemies, &Enemy::IsStairsKeeper)) _floor->HideStairsCrystal();

    _player->RestoreStatus(data.PlayerInterruptionData.StatusData, data.PlayerInterruptionData.DoubleSpeedStep);
    // The stored number is optional. An empty one equals no room id, so no room is marked on a
    // floor without an enemy house.
    for (Room& room : _floor->Rooms())
        if (room.Id == data.EnemyHouseRoomNo) {
            room.IsEnemyHouse = true;
            room.IsEntered = data.EnemyHouseVisited;
            // The enemies were revealed when the house was entered, and that is not stored
            // separately. It has to be repeated after they have been added.
            if (room.IsEntered) RevealFloorEnemyAll();
        }
    // Visibility is worked out last, when items, traps, enemies and the player's status are in
    // place.
    LookAround();
    // Whatever depends on the player's surroundings is set by entering the room or passage again.
    // The true tells OnRoomEntering apart from an ordinary step.
    if (auto* room = _floor->FindRoom(_player->Loc()))
        OnRoomEntering(*room, _player->Loc(), true);
    else
        OnPassageMoving(_player->Loc());
}

// Ends in one of three ways: an invalid floor shows an error and goes to the result, a living
// player starts a turn, and a dead one goes back into the death sequence.
Routine MainSystem::OnContinueFromInterruptionData() {
    if (IsInvalidFloorSituation()) {
        co_await ShowBox(TermDefinition::Continuation::ValidationError());
        // A replay does not touch the player's own suspended run, even when the replayed floor
        // turns out to be invalid.
        if (Model->DungeonModel && !IsReplaying()) Model->DungeonModel->RescueSuspendedRun();
        ResultAdventure();
    } else if (_player->Hp() > 0) {
        // The opening event and the tips underfoot are awaited before TurnStart, so no turn begins
        // while they are shown.
        if (NeedsPlayOpeningEvent(true)) {
            co_await PlayOpeningEvent();
            co_await ShowTipsUnderfoot();
        }
        ChangeGameState(GameState::TurnStart);
    } else {  // the run was suspended during the player's death
        StartPlayerDeath();
    }
}

}  // namespace pelmora

// Suspended runs and replays: what is stored is enough to go on, or to see it again.
#include <gtest/gtest.h>

#include "base/difference.h"
#include "drama/help_ids.h"
#include "drama/help_manager.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/playback.h"
#include "dungeon/core/run/run_records.h"
#include "dungeon/view/motion.h"
#include "dungeon/whole_run.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/gallery_model.h"
#include "gamemodels/game_model.h"
#include "masterdata/gallery.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "masterdata/tables.h"
#include "savedata/player_act_type.h"
#include "storage/temporary_folder.h"

namespace pelmora {
namespace {

PackedInterruptionData Suspend(const MainSystem& sys) {
    const PackedInterruptionData data{ToInterruptionData(sys), sys.ReplayManager.CreateDungeonReplayInterruptionData()};
    const auto bytes = SerializeToBytes(MessagePackSerializerFactory(), data);
    return *DeserializeFromBytes<PackedInterruptionData>(MessagePackSerializerFactory(), bytes);
}
std::string Describe(DungeonInterruptionData run) {
    run.ElapsedTime = 0;  // curtains take their time
    run.LapRecordsSeconds.clear();
    return ToJson(run);
}
std::string Describe(const MainSystem& sys) {
    return Describe(ToInterruptionData(sys));
}

// Who looks on turns to no enemies, reads nothing on the floor and tames nobody.
std::string DescribeSeen(const MainSystem& sys) {
    auto data = ToInterruptionData(sys);
    data.PlayerInterruptionData.Dir = Dir::N;
    data.TipsInterruptionDataArray.clear();
    data.EnemyAchievements.clear();
    return Describe(std::move(data));
}

TEST(SuspendedRun, GoesOnAsIfNobodyHadEverLeft) {
    const auto& masters = Masters();
    int32_t turns = 0;
    for (uint32_t seed = 1; seed <= 60; seed++) {
        const auto& dungeon = masters.Dungeons()[seed % masters.Dungeons().size()];
        const int32_t floor = 1 + int32_t(seed * 7) % dungeon.FloorCount;
        SCOPED_TRACE("dungeon " + std::to_string(dungeon.Id) + ", floor " + std::to_string(floor) + ", seed " +
                     std::to_string(seed));
        Wanderer wanderer(seed);
        WholeRun run(masters, dungeon.Id, seed, floor);
        for (int i = 0; i < 60 && run.IsAsked(); i++) run.Do(wanderer.Choose(run));
        if (!run.IsAsked()) continue;
        WholeRun again(masters, Suspend(run.Sys));
        ASSERT_EQ(Difference(Describe(run.Sys), Describe(again.Sys)), "");
        for (int i = 0; i < 60 && run.IsAsked(); i++, turns++) {
            const auto command = wanderer.Choose(run);
            run.Do(command);
            again.Do(command);
            ASSERT_EQ(Difference(Describe(run.Sys), Describe(again.Sys)), "") << "after " << i << " more commands";
        }
        if (!run.IsAsked()) continue;
        const WholeRun seen(masters, *again.Sys.ReplayManager.CreateReplayData(DungeonResultType::GameOver));
        EXPECT_EQ(Difference(DescribeSeen(run.Sys), DescribeSeen(seen.Sys)), "");
    }
    EXPECT_GT(turns, 500);
}

TEST(SuspendedRun, BringsEnemiesBackAsTheyWere) {
    TestRun run({"#######", "#@.s..#", "#######"});
    auto& enemy = run.First();
    enemy.ExpBonus = 3;
    enemy.FollowLoc = Loc{1, 5};
    enemy.IsLooted = true;
    enemy.ApplyStatus(StatusType::HalfSpeed, {7});
    const auto data = enemy.ToInterruptionData();
    const auto again = EnemyFactory::Create(run.Sys, data, nullptr, enemy.Master());
    again->RestoreStatus(data.StatusData, {});
    EXPECT_EQ(Difference(ToJson(data), ToJson(again->ToInterruptionData())), "");
    EXPECT_EQ(again->Exp(), 8);
}

TEST(SuspendedRun, KeepsItsLapsWhenTheDungeonHasOtherFloorsNow) {
    const auto record = Suspend(WholeRun(Masters(), 10, 5).Sys);
    const size_t floors = record.DungeonInterruptionData->LapRecordsSeconds.size();
    ASSERT_GT(floors, 2u);
    for (const size_t before : {floors - 1, floors + 1}) {
        auto older = record;
        auto& laps = older.DungeonInterruptionData->LapRecordsSeconds;
        laps = {30, 70};
        laps.resize(before);
        const WholeRun run(Masters(), older);
        laps.resize(floors);
        EXPECT_EQ(run.Sys.Dungeon().LapRecordsSeconds, laps);
    }
}

TEST(SuspendedRun, LeavesTheFuseOfASleepingBomberOut) {
    auto masters = SmallCellar();
    masters.Enemies['s'].ImageId = 15;
    const auto tables = masters.Build();
    auto record = Suspend(WholeRun(*tables, 1, 5).Sys);
    for (auto& enemy : record.DungeonInterruptionData->EnemyInterruptionDataArray)
        enemy.StatusData = {0, 3, int32_t(StatusType::LightSleep), 0, 99};
    const WholeRun again(*tables, record);
    auto& bomber = again.Sys.GetEnemies()[0]->View();
    const auto seen = bomber.Root()->Area();
    bomber.ChangeBlastMode(BlastMode::Active);
    EXPECT_GT(bomber.Root()->Area().h, seen.h);
}

TEST(SuspendedRun, HidesTheStairsBehindABossAsBefore) {
    const WholeRun run(Masters(), 3, 5, 15);
    ASSERT_FALSE(run.Sys.Floor().IsStairsVisible());
    EXPECT_FALSE(WholeRun(Masters(), Suspend(run.Sys)).Sys.Floor().IsStairsVisible());

    auto cellar = SmallCellar();  // and behind the boss stands somebody who keeps the stairs
    cellar.AddEnemy('B', "Boss", 9, 1, 1).IsBoss = true;
    cellar.AddEnemy('k', "Keeper", 9, 1, 1).ImageId = 51;
    cellar.Others.FixedFloor = {
        {.Id = 1, .MapData = "120,0,0,0\n0,0,0,0\n0,0,0,96", .EnemyData = Format("-1,-1,{0},{1}", 'B' - 1, 'k' - 1)}};
    cellar.Others.FloorSetting[0].FixedFloorId = 1;
    const auto masters = cellar.Build();
    const WholeRun keepersRun(*masters, 1, 5);
    EXPECT_FALSE(keepersRun.Sys.Floor().IsStairsVisible());
    EXPECT_FALSE(WholeRun(*masters, Suspend(keepersRun.Sys)).Sys.Floor().IsStairsVisible());
}

struct Advice final : HelpManager {
    bool ExistsHelp(int32_t id) const override { return !std::ranges::count(Told, id); }
    Task<> PlayHelpAsync(int32_t id, std::optional<int32_t>) override {
        Told.push_back(id);
        return CompletedTask();
    }
    std::vector<int32_t> Told;
};

TEST(SuspendedRun, TellsTheWitchsSceneOnceAfterItsBossHasFallen) {
    for (const auto& [floor, scene] : {std::pair(15, 8000), {30, 8001}, {14, 0}}) {
        const WholeRun run(Masters(), 8, 5, floor);
        auto record = Suspend(run.Sys);
        record.DungeonInterruptionData->EnemyInterruptionDataArray.clear();
        for (const bool hasFallenToo : {false, true}) {  // and gets up again
            if (hasFallenToo) record.DungeonInterruptionData->PlayerInterruptionData.Hp = 0;
            Advice advice;
            for (int times = 0; times < 2; times++) WholeRun(Masters(), record, &advice);
            EXPECT_EQ(advice.Told, scene ? std::vector{scene} : std::vector<int32_t>()) << floor << hasFallenToo;
        }
    }
}

TEST(SuspendedRun, OfAFallenPlayerTellsWhatRemainsWhereThingsAreLost) {
    constexpr int32_t larder = 4, bossRush = 12;
    for (const int32_t dungeon : {larder, bossRush}) {
        auto record = Suspend(WholeRun(Masters(), dungeon, 5).Sys);
        record.DungeonInterruptionData->PlayerInterruptionData.Hp = 0;
        Advice advice;
        const WholeRun fallen(Masters(), record, &advice);
        EXPECT_EQ(fallen.Sys.Result()->ResultType, DungeonResultType::GameOver);
        EXPECT_EQ(std::ranges::count(advice.Told, HelpIdGetter::PlayerDied), dungeon == larder);
    }
}

// Whenever the game is killed, either the run or its result is there.
TEST(SuspendedRun, IsStoredAgainAndAgainUntilItsResultIs) {
    const TemporaryFolder folder;
    const auto masters = SmallCellar().Build();
    const auto storage = std::make_shared<LocalFolderStorage>(folder.Path);
    GameModel game(storage, storage, "0123456789abcdef0123456789ABCDEF");
    game.SetMasters(masters);
    const auto files = game.DungeonModel;
    WholeRun run(*masters, 1, 2026, 1, files);
    int32_t saves = 0, savedTurn = 0;
    while (run.IsAsked()) {
        ASSERT_EQ(files->InterruptionManager.Validate(), ValidateResultType::Success);
        const auto record = *files->InterruptionManager.Read();
        if (std::exchange(savedTurn, record.DungeonInterruptionData->DungeonTurnCount) != savedTurn &&
            saves++ % 10 == 0) {
            const WholeRun again(*masters, record);
            EXPECT_EQ(Difference(Describe(*record.DungeonInterruptionData), Describe(again.Sys)), "");
        }
        run.Do(Script(run));
    }
    EXPECT_GT(saves, 30);
    EXPECT_FALSE(files->InterruptionManager.Exists());
    EXPECT_EQ(files->DungeonResultManager.Validate(), ValidateResultType::Success);
    EXPECT_EQ(*files->DungeonResultManager.Read(), *run.Sys.Result());
}

TEST(SuspendedRun, EndsAtOnceWhenThePlayerFellOrStandsInAWall) {
    const auto masters = SmallCellar().Build();
    const auto record = Suspend(WholeRun(*masters, 1, 1).Sys);
    const auto resume = [&](auto change) {
        auto changed = record;
        change(changed.DungeonInterruptionData->PlayerInterruptionData);
        const WholeRun run(*masters, changed);
        return run.IsAsked() ? "goes on" : run.Sys.Result() ? "is over" : "is lost";
    };
    EXPECT_STREQ(resume([](auto&) {}), "goes on");
    EXPECT_STREQ(resume([](auto& player) { player.Hp = 0; }), "is over");
    EXPECT_STREQ(resume([](auto& player) { player.Loc = 0; }), "is lost");
}

TEST(SuspendedRun, MayPutAQuadOutsideEveryRoomWhereItCannotAdvance) {
    TestRun run({"####", "#@s#", "####"});
    EXPECT_FALSE(run.Sys.Floor().CanAdvanceQuad({0, 0}, Dir::SE, false));
}

TEST(SuspendedRun, IsRefusedWhenNobodyCanHaveWrittenIt) {
    const TemporaryFolder folder;
    const InterruptionManager files(std::make_shared<LocalFolderStorage>(folder.Path), {});
    TestRun run({"####", "#@s#", "####"});
    const auto good = ToInterruptionData(run.Sys);
    const auto validate = [&](auto change) {
        PackedInterruptionData record{good, {}};
        change(*record.DungeonInterruptionData);
        static_cast<const PackedInterruptionDataStorage&>(files).Save(record);
        return files.Validate();
    };
    EXPECT_EQ(validate([](auto& data) { data.Version = 5; }), ValidateResultType::Success);
    EXPECT_EQ(validate([](auto& data) { data.Version = 0; }), ValidateResultType::VersionDifference);
    EXPECT_EQ(validate([](auto& data) { data.FloorNumber = -1; }), ValidateResultType::Error);
    EXPECT_EQ(validate([](auto& data) { data.PlayerInterruptionData.Dir = Dir(8); }), ValidateResultType::Error);
    EXPECT_EQ(validate([](auto& data) { data.EnemyInterruptionDataArray[0].StrategyType = StrategyType(99); }),
              ValidateResultType::Error);
    EXPECT_EQ(validate([](auto& data) { data.PlayerInterruptionData.StatusData = {0, 3, 7, 0, 10}; }),
              ValidateResultType::Error);  // three at once
    files.Delete();
    EXPECT_EQ(files.Validate(), ValidateResultType::Error);
}

TEST(Replay, KeepsTheLatestActsOfAFloor) {
    ReplayManager replay;
    replay.Snapshot({}, SnapshotType::FloorMoved, 3);  // never less than 5
    for (int32_t turn = 1; turn <= 23; turn++) {
        replay.AddPlayerActRecord({PlayerActType::UseOwnItem, Dir::E, turn});
        if (replay.IsRequireSnapshot()) replay.Snapshot({}, SnapshotType::FloorEventOccured);
    }
    const auto acts =
        ReplayBuffer::ToPlayerActRecords(*replay.CreateReplayData(DungeonResultType::GameOver)->HistoryData);
    EXPECT_EQ(acts.size(), 8u);
    EXPECT_EQ(acts.front().Arg1, 16);
    EXPECT_EQ(acts.back().Arg1, 23);
}

TEST(Replay, KeepsItsWindowWhenAContinueAddsASecondActToATurn) {
    for (const int32_t fatalTurn : {5, 10}) {
        ReplayManager replay;
        replay.Snapshot({}, SnapshotType::FloorMoved, 5);
        for (int32_t turn = 1; turn <= 100; turn++) {
            if (turn == fatalTurn) replay.AddPlayerActRecord({PlayerActType::Continued});
            replay.AddPlayerActRecord({PlayerActType::Move});
            if (replay.IsRequireSnapshot()) replay.Snapshot({}, SnapshotType::FloorEventOccured);
        }
        EXPECT_EQ(replay.CreateReplayData(DungeonResultType::GameOver)->HistoryData->ActHistoryData.size(), 5u);
    }
}

TEST(Replay, CountsAScrollOfIdentificationReadFromTheFloorAsAcquired) {
    TestMasters masters;
    masters.AddItem(60, "Insight", ItemCategoryType::Magic, Skill{SkillType::IdentifyItem});
    masters.AddItem(2, "Tea", ItemCategoryType::Potion);
    const auto entry = std::make_shared<GalleryMasterItem>();
    entry->ItemMasterIds = {60};
    masters.Others.Gallery = {entry};
    for (const auto type : {PlayerActType::ApplyOwnItemByFootItem, PlayerActType::IdentifyOwnItemByFootItem}) {
        TestRun run({"####", "#@.#", "####"}, masters);
        run.Lay(60, {1, 1});
        run.Do({type, Dir::S, run.Give(2)->Id});
        EXPECT_EQ(run.Sys.AchievementRecorder.ToItemAchievementInterruptionData(), std::vector<int32_t>{60});
    }
}

TEST(Replay, GoesOnWhereThePlayerFellAsleep) {
    const std::vector<std::string> floor = {"######", "#@...#", "######"};
    TestRun first(floor), second(floor);
    for (auto* run : {&first, &second}) run->Sys.Player().ApplyStatus(StatusType::DeepSleep, {4});
    first.Play("step, move E");
    second.PlayBack(first);
    EXPECT_EQ(second.Sys.Player().Loc(), (Loc{1, 2}));
}

TEST(Replay, ShowsWhereThePlayerTurned) {
    TestMasters masters;
    masters.AddItem(2, "Sword", ItemCategoryType::Weapon);
    const std::vector<std::string> floor = {"####", "#@.#", "####"};
    TestRun first(floor, masters), second(floor, masters);
    const int32_t sword = first.Give(2)->Id;
    second.Give(2);
    first.Do({PlayerActType::UseOwnItem, Dir::E, sword});
    second.PlayBack(first);
    EXPECT_EQ(second.Sys.Player().View().Root()->Facing(), engine::Direction::E);
}

// The tables may have changed since it was recorded. Whoever looks on must not find himself in the player's place.
TEST(Replay, EndsAtACommandThatCannotBeDone) {
    TestMasters masters;
    masters.AddItem(60, "Insight", ItemCategoryType::Magic, Skill{SkillType::IdentifyItem});
    masters.AddItem(2, "Sword", ItemCategoryType::Weapon);
    masters.AddItem(3, "Gold", ItemCategoryType::Gold);
    using enum PlayerActType;
    for (const auto& [type, foot] :
         {std::pair(PutOwnItem, 2), {UseFootItem, 2}, {SwapFootItem, 3}, {ApplyOwnItemByOwnItem, 3}}) {
        TestRun run({"####", "#@.#", "####"}, masters);
        const auto scroll = run.Give(60);
        run.Lay(foot, {1, 1});
        run.Sys.ReplayManager = ReplayManager::Replaying(
            {ToInterruptionData(run.Sys), ReplayBuffer::SerializeActData({{type, Dir::S, scroll->Id, 999}})});
        run.Sys.ChangeGameState(GameState::TurnStart);
        run.Idle();
        EXPECT_TRUE(run.Sys.RunTask().IsCompleted()) << int(type);
    }
}

// Whoever fell there and did not want to go on has not won.
TEST(Replay, CelebratesNobodyWhoFellOnTheLastStairs) {
    TestMasters masters;
    masters.Dungeon.FloorCount = 1;
    masters.Dungeon.MaxContinueCountInternal = 1;
    masters.Hero.InitialHp = 1;
    TestRun run({"#####", "#@>s#", "#####"}, masters);
    run.Sys.ReplayManager = ReplayManager::Replaying(
        {ToInterruptionData(run.Sys), ReplayBuffer::SerializeActData({{PlayerActType::Move, Dir::E}})});
    run.Sys.ChangeGameState(GameState::TurnStart);
    run.Idle();
    EXPECT_EQ(run.Sys.Player().View().State(), Motion::Die1);
    EXPECT_TRUE(run.Sys.Playback->HasEndedAs(DungeonResultType::GameOver));
}

TEST(Replay, IsStoredInFewWords) {
    using enum PlayerActType;
    const std::vector<PlayerActRecord> acts = {{Move, Dir::N}, {ShootArrow, Dir::E, 7, 1}, {Continued, Dir::S}};
    auto history = ReplayBuffer::SerializeActData(acts);
    EXPECT_EQ(history.ActHistoryData, (std::vector<int32_t>{1, 523, 7, 1, 1050}));
    EXPECT_TRUE(history.ItemSortedData.empty());
    EXPECT_EQ(ReplayBuffer::ToPlayerActRecords(history), acts);
    history.ActHistoryData.insert(history.ActHistoryData.end(), {523, 8});  // without its second argument
    EXPECT_EQ(ReplayBuffer::ToPlayerActRecords(history).back(), (PlayerActRecord{ShootArrow, Dir::E, 8, 0}));
}

// The record of each floor begins when it is entered and ends with the last command on it.
TEST(Replay, ShowsEveryFloorOfARunAsItWas) {
    auto masters = SmallCellar();
    masters.Setting.FloorReplayTurns = 1000;
    const auto tables = masters.Build();
    WholeRun run(*tables, 1, 2026);
    int32_t floors = 0;
    while (run.IsAsked()) {
        const int32_t floor = run.Sys.Dungeon().FloorNumber;
        std::string end;
        std::optional<DungeonReplayData> record;
        while (run.IsAsked() && run.Sys.Dungeon().FloorNumber == floor) {
            end = DescribeSeen(run.Sys);
            record = run.Sys.ReplayManager.CreateReplayData(DungeonResultType::GameOver);
            run.Do(Script(run));
        }
        const WholeRun seen(*tables, *record);
        EXPECT_EQ(Difference(end, DescribeSeen(seen.Sys)), "");
        EXPECT_FALSE(seen.Sys.Result());
        floors++;
    }
    EXPECT_EQ(floors, 3);
    const WholeRun seen(*tables, *run.Sys.Result()->DungeonReplayData);
    EXPECT_EQ(seen.Sys.Random().NextUInt(), run.Sys.Random().NextUInt());
    EXPECT_EQ(seen.Sys.Player().Hp(), 0);
}

MasterTables Gallery() {
    MasterTables tables;
    const auto slimes = std::make_shared<GalleryMasterEnemy>();
    slimes->Id = 10, slimes->EnemyMasterIds = {1, 2};
    const auto swords = std::make_shared<GalleryMasterEquipment>();
    swords->Id = 20, swords->ItemMasterIds = {100, 101};
    tables.Gallery = {slimes, swords};
    return tables;
}

TEST(Achievements, OfARunAreCountedByTheGallerysEntries) {
    const MasterRepository masters(Gallery());
    DungeonAchievementRecorder recorder(masters);
    for (int i = 0; i < 70000; i++) recorder.IncreaseKilledCount(1);
    for (int i = 0; i < 200; i++) recorder.IncreaseCrystalCroppedCount(1);
    recorder.IncreaseKilledCount(2);
    recorder.SetTamed(2);
    recorder.IncreaseKilledCount(3);  // has no entry
    for (const int32_t id : {100, 101, 100, 300}) recorder.AcquiredItem(id);
    EXPECT_EQ(recorder.ToEnemyAchievementInterruptionData(), (std::vector<int32_t>{0x7FFFFF01, int32_t(0x80000102)}));
    EXPECT_EQ(recorder.ToItemAchievementInterruptionData(), (std::vector<int32_t>{100, 101}));

    const DungeonAchievementRecorder again(masters, recorder.ToEnemyAchievementInterruptionData(),
                                           recorder.ToItemAchievementInterruptionData());
    const auto all = again.GetGalleryAchievements();
    ASSERT_EQ(all.size(), 2u);
    const auto& slimes = dynamic_cast<const GalleryAchievementEnemy&>(*all[0]);
    EXPECT_EQ(slimes.KilledCount, 65536);
    EXPECT_EQ(slimes.CrystalDroppedCount, 127);
    EXPECT_TRUE(slimes.IsTamed && again.IsTamed(1));
    EXPECT_EQ(all[1]->GalleryMasterId, 20);
}

TEST(Achievements, CountAnEnemyTamedAtHomeAndInTheRunOnce) {
    const TemporaryFolder folder;
    const auto storage = std::make_shared<LocalFolderStorage>(folder.Path);
    GameModel game(storage, storage, "0123456789abcdef0123456789ABCDEF");
    game.SetMasters({std::shared_ptr<void>(), &Masters()});
    const auto enemyOf = [](int32_t entry) {
        return dynamic_cast<const GalleryMasterEnemy*>(Masters().GetGallery(entry))->EnemyMasterId();
    };
    DungeonAchievementRecorder recorder(Masters());
    for (const int32_t entry : {1, 2}) recorder.SetTamed(enemyOf(entry));
    game.GalleryModel->AddGalleryAchievements(recorder.GetGalleryAchievements());
    recorder = DungeonAchievementRecorder(Masters());
    for (const int32_t entry : {2, 3}) recorder.SetTamed(enemyOf(entry));
    recorder.IncreaseKilledCount(enemyOf(4));
    EXPECT_EQ(recorder.GetTamedCount(*game.GalleryModel), 3);
}

TEST(Result, SaysWhatIsBroughtHome) {
    using enum DungeonResultType;
    MasterTables tables;
    const auto setting = std::make_shared<GameSettingMasterDungeon>();
    setting->FloorAchievementBonusScore = 1000, setting->FloorReachingBonusScore = 100;
    tables.GameSetting = {setting};
    using enum ItemCategoryType;
    for (const auto type : {Weapon, Accessory, Food, Crystal, Feed}) {
        auto& item = tables.Item.emplace_back();
        item.Id = int32_t(tables.Item.size()), item.Type = type, item.BaseSellingPrice = 60;
    }
    for (const auto type : {DungeonType::Normal, DungeonType::Puzzle, DungeonType::BossRush}) {
        auto& dungeon = tables.Dungeon.emplace_back();
        dungeon.Id = int32_t(type), dungeon.DungeonType = type;
    }
    const MasterRepository masters(std::move(tables));

    DungeonResultData data{
        .FloorNumber = 10, .PlayerInterruptionData = PlayerInterruptionData(), .InitialItemIdCounter = 3};
    auto& player = *data.PlayerInterruptionData;
    player.Gold = 500;
    player.EquipmentItemIds = {1, 2};
    player.EquippedHeadgearMasterId = 2;
    for (int32_t id = 1; id <= 5; id++) player.Items.push_back({.Item = {.Id = id, .ItemMasterId = id}});
    player.Items[0].Item.IsCursed = true;

    const struct {
        DungeonResultType Type;
        DungeonType Dungeon;
        std::vector<int32_t> Ids;
        int32_t Score;
    } cases[] = {{GameClear, DungeonType::Normal, {1, 2, 3, 5}, 2700},
                 {GameOver, DungeonType::Normal, {1, 5}, 1700},
                 {GiveUp, DungeonType::Normal, {}, 1700},
                 {EscapeWithAllItems, DungeonType::Normal, {1, 2, 3, 5}, 1700},
                 {EscapeWithOnlyEquipments, DungeonType::Normal, {1, 2, 5}, 1700},
                 {EscapeWithOnlyWeaponAndShield, DungeonType::Normal, {1, 5}, 1700},
                 {GameClear, DungeonType::Puzzle, {}, 2700},
                 {GameClear, DungeonType::BossRush, {1, 2, 3, 5}, 2700},
                 {GiveUp, DungeonType::BossRush, {1, 2}, 1700}};
    for (const auto& c : cases) {
        SCOPED_TRACE("result " + std::to_string(int(c.Type)) + " in a dungeon of type " +
                     std::to_string(int(c.Dungeon)));
        data.ResultType = c.Type;
        data.DungeonId = int32_t(c.Dungeon);
        const auto result = GetDungeonResult(masters, data, {});
        std::vector<int32_t> ids;
        for (const auto& item : result.BaggageItems) ids.push_back(item.Id);
        EXPECT_EQ(ids, c.Ids);
        EXPECT_EQ(result.CursedEquippedItemIds.size(), c.Ids.empty() ? 0u : 1u);
        EXPECT_EQ(result.AdventureResult.Score, c.Score);
        EXPECT_EQ(result.AdventureResult.HeadgearId, 2);
        EXPECT_EQ(result.AdventureResult.CompletedFloorNumber, c.Type == GameClear ? 10 : 9);
    }
}

}  // namespace
}  // namespace pelmora

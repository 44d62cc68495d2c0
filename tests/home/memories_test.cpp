// The rules behind the memories' dialogs. The scripts beside this file reach the dialogs through the hub.
#include <gtest/gtest.h>

#include "app/dungeonpage/adventure_result_lap_record_dialog.h"
#include "app/dungeonpage/adventure_result_selection_dialog.h"
#include "app/shell/main_scene.h"
#include "app/storehouse/memories/gallery_detail_dialogs.h"
#include "app/storehouse/memories/gallery_selection_dialog.h"
#include "base/format.h"
#include "debug/debug_progress.h"
#include "dungeon/core/dungeon_achievement_recorder.h"
#include "dungeon/core/run/main_system.h"
#include "engine/puppet.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/gallery_model.h"
#include "player.h"
#include "savedata/player_act_type.h"
#include "storage/temporary_folder.h"

namespace pelmora {
namespace {

// Dialogs above the title page.
struct Memories : testing::Test {
    static constexpr int32_t OldCellar = 2, SunkenKitchen = 7, HotDelivery = 10;
    static constexpr int32_t DoughSlime = 1, CellarBat = 2, Scullion = 3, SheetGhost = 8, Grumbelly = 19;

    Memories() { Player.WaitFor("Start", 900); }
    Task<> Open(AnyModel model) {
        auto closed = ShowAsync(GetDialogGroup(), std::move(model));
        Player.Wait(30);
        return closed;
    }
    void See(std::initializer_list<const char*> texts) {
        for (const auto* text : texts) Player.See(text, true);
    }
    void Tap(const std::string& what) {
        Player.Tap(what);
        Player.Wait(30);
    }
    // Each is a minute younger than the one before.
    AdventureResult AddRun(int32_t dungeonId, DungeonResultType type, int32_t score, int32_t seconds = 0) {
        Player.Wait(1);
        Date = Date.AddSeconds(60);
        const AdventureResult result{.DungeonMasterId = dungeonId,
                                     .CharacterMasterId = 1,
                                     .ResultType = type,
                                     .ElapsedSeconds = seconds,
                                     .Score = score,
                                     .Date = Date};
        Rankings.Add(result);
        return result;
    }
    GallerySelectionDialogModel Gallery(GalleryMasterType type, const DungeonAchievementRecorder* recorder) {
        return {type, recorder, *Game.GalleryModel, *Game.Masters()};
    }

    int32_t CountRows(GalleryMasterType type) const {
        return int32_t(std::ranges::count(Game.Masters()->Galleries(), type, &GalleryMaster::Discriminator));
    }

    const TemporaryFolder Folder;
    drive::Player Player{{}, Folder.Path};
    GameModel& Game = Player.Game().Scene().GameModel;
    DialogModelFactory& Models = Player.Game().Scene().DialogModelFactory;
    RankingStorage& Rankings = Game.DungeonModel->RankingStorage;
    DateTime Date = Player.Game().Engine().Date().AddSeconds(-3600);
};

// ── galleries

TEST_F(Memories, GalleriesJoinTheRunWithTheSavedProgress) {
    using Count = Fraction<int32_t>;
    DungeonAchievementRecorder earlier(*Game.Masters()), run(*Game.Masters());
    earlier.IncreaseKilledCount(DoughSlime);
    earlier.SetTamed(CellarBat);
    earlier.AcquiredItem(400);
    auto saved = earlier.GetGalleryAchievements();
    dynamic_cast<GalleryAchievementItem&>(*saved.back()).IsAcquired = false;  // being saved is enough
    Game.GalleryModel->AddGalleryAchievements(saved);
    for (const int32_t enemy : {DoughSlime, Grumbelly, 21}) run.IncreaseKilledCount(enemy);  // 21 shares a row with 19
    run.IncreaseCrystalCroppedCount(Scullion);
    run.AcquiredItem(401);
    run.AcquiredItem(100);

    const auto home = Gallery(GalleryMasterType::Enemy, nullptr), below = Gallery(GalleryMasterType::Enemy, &run);
    const int32_t enemies = CountRows(GalleryMasterType::Enemy), items = CountRows(GalleryMasterType::Item);
    EXPECT_EQ(home.Count, (Count{1, enemies}));
    EXPECT_EQ(below.Count, (Count{2, enemies}));
    EXPECT_EQ(below.Enemies[0]->EnemyAchievement.KilledCount, 2);
    EXPECT_EQ(below.Enemies[18]->EnemyAchievement.KilledCount, 2);
    EXPECT_TRUE(home.Enemies[18]->IsHidden && !below.Enemies[18]->IsHidden);
    EXPECT_TRUE(below.Enemies[1]->IsTamed() && !below.Enemies[1]->IsUnlocked);
    EXPECT_TRUE(below.Enemies[2]->IsAcquiredCrystal() && !below.Enemies[2]->IsUnlocked);
    EXPECT_EQ(GetGalleryProgress(*Game.Masters(), *Game.GalleryModel, &run, GalleryMasterType::Enemy),
              (Count{3, enemies + below.CrystalCount->Bottom}));
    EXPECT_EQ(Gallery(GalleryMasterType::Item, nullptr).Count, (Count{1, items}));
    EXPECT_EQ(Gallery(GalleryMasterType::Item, &run).Count, (Count{2, items}));
    EXPECT_EQ(Gallery(GalleryMasterType::Equipment, &run).Count, (Count{1, CountRows(GalleryMasterType::Equipment)}));
}

TEST_F(Memories, TheDungeonMenuOpensEachGalleryWithWhatTheRunHasFound) {
    Player.Enter(OldCellar, {}, 1);
    Player.Wait(400);
    auto& recorder = const_cast<MainSystem*>(Player.Game().Run())->AchievementRecorder;
    recorder.IncreaseKilledCount(Scullion);
    for (const int32_t item : {400, 401, 100, 101, 102}) recorder.AcquiredItem(item);
    using enum GalleryMasterType;
    for (const auto& [name, known, type] :
         {std::tuple("Monster book", 1, Enemy), {"Item book", 2, Item}, {"Gear book", 3, Equipment}}) {
        Tap("menu");
        Player.Shot("dungeon-menu");
        Tap(name);
        See({(std::to_string(known) + "/" + std::to_string(CountRows(type))).c_str()});
        Tap("Close");
    }
    EXPECT_EQ(Game.GalleryModel->GetGalleryCurrentCount(), 0);
}

TEST_F(Memories, PagingSkipsLockedRowsAndEndsWithoutAnUnlockedOne) {
    DungeonAchievementRecorder run(*Game.Masters());
    const auto visited = [&](int32_t from, std::vector<int32_t> steps) {
        EnemyGalleryDetailDialogModel pager(from, Gallery(GalleryMasterType::Enemy, &run).Enemies);
        for (auto& step : steps) pager.AddIndex(step), step = pager.Current.Value()->Index;
        return std::pair(pager.CanPage(), steps);
    };
    using Visits = std::pair<bool, std::vector<int32_t>>;
    EXPECT_EQ(visited(5, {1, -1}), (Visits{false, {5, 5}}));
    run.IncreaseKilledCount(CellarBat);
    EXPECT_EQ(visited(1, {1, -1}), (Visits{false, {1, 1}}));
    run.IncreaseKilledCount(SheetGhost);
    run.IncreaseKilledCount(Grumbelly);
    EXPECT_EQ(visited(1, {1, 1, 1, -1, -1}), (Visits{true, {7, 18, 1, 18, 7}}));
}

TEST_F(Memories, AGalleryEnemyAttacksTenTimesSleepsAndWakesWhenNudged) {
    DungeonAchievementRecorder run(*Game.Masters());
    for (int i = 0; i < 1204; i++) run.IncreaseKilledCount(Scullion);
    run.IncreaseKilledCount(SheetGhost);
    (void)Open(std::make_shared<EnemyGalleryDetailDialogModel>(2, Gallery(GalleryMasterType::Enemy, &run).Enemies));
    See({"Scullion", "1,204", "Crystal: ???"});
    const auto puppets = [&] {
        return Player.Game().Engine().FindFirst<DialogBase>()->Object().GetComponentsInChildren<engine::Puppet>();
    };
    const size_t awake = puppets().size();  // asleep it has its sleep mark, too
    auto& enemy = *puppets().front();

    Player.Touch({0, 100}, {110, 100}, 10);
    EXPECT_EQ(enemy.Facing(), engine::Direction::W);
    Player.Wait(11 * 3 * 60 - 60);
    EXPECT_EQ(puppets().size(), awake);
    Player.Wait(20 * 60);
    EXPECT_EQ(puppets().size(), awake + 1);
    EXPECT_EQ(enemy.Facing(), engine::Direction::S);
    Tap("nudge");
    EXPECT_EQ(puppets().size(), awake);

    Tap("next");
    See({"Sheet Ghost", "None"});
    Player.See("Crystal:", false);
    EXPECT_EQ(puppets().size(), awake);
}

TEST_F(Memories, NoGalleryRowCutsItsTextsInAnyLanguage) {
    using enum GalleryMasterType;
    DebugProgress(Game).DebugUnlockAllEnemyAchievements(true, true);
    for (const auto type : {Enemy, Item, Equipment})
        EXPECT_EQ(Gallery(type, nullptr).Count, (Fraction{CountRows(type), CountRows(type)}));
    const auto pageThrough = [&](const auto& pager, size_t count) {
        (void)Open(pager);
        for (; count > 0; count--, pager->AddIndex(1)) {
            Player.Wait(1);
            for (const auto& text : engine::SeenTexts(Player.Game().Engine())) EXPECT_FALSE(text.IsCut) << text.Words;
        }
        Tap("close");
    };
    for (const auto* language : {"en", "ja", "zht"}) {
        Player.SetLanguage(language);
        Player.Wait(120);
        const auto enemies = Gallery(Enemy, nullptr).Enemies;
        pageThrough(std::make_shared<EnemyGalleryDetailDialogModel>(0, enemies), enemies.size());
        for (const auto type : {Item, Equipment}) {
            const auto items = Gallery(type, nullptr).Items;
            pageThrough(std::make_shared<ItemGalleryDetailDialogModel>(0, items), items.size());
        }
    }
}

// ── finished runs

TEST_F(Memories, TheSummaryTellsTheLatestRunAndItsRowsTakeNoAction) {
    using enum DungeonResultType;
    for (const int32_t score : {9000, 7000, 7000, 5000}) AddRun(OldCellar, GameOver, score);
    auto latest = AddRun(OldCellar, GameClear, 1234);
    (void)Open(Models.CreateAdventureResultSelection(OldCellar, &latest));
    See({"Best Scores", "Your score", "No. 4", "1,234", "55m ago"});
    Player.Shot("ranking-summary");
    Tap("9,000");
    Player.See("Delivery Report", false);
    Tap("Close");

    latest.Date = Date.AddSeconds(1);
    (void)Open(Models.CreateAdventureResultSelection(OldCellar, &latest));
    See({"Not ranked"});
    Tap("Close");

    // Only a game over has no time in the summary; in the rows only a clear has one.
    latest = AddRun(HotDelivery, EscapeWithAllItems, 0, 83);
    (void)Open(Models.CreateAdventureResultSelection(HotDelivery, &latest));
    See({"Best Times", "Your time", "01:23", "--:--"});

    const AdventureResultSelectionContentModel row(*Game.Masters(), Rankings, latest, 0, false);
    EXPECT_EQ(row.ElapsedTime(Date.AddSeconds(-500)), "0s ago");
    EXPECT_EQ(row.ElapsedTime(Date.AddSeconds(150 * 86400)), "99d ago");
}

TEST_F(Memories, APlayedRunReachesTheLeaderboardAndCanBeWatchedFromTheHistory) {
    const auto group = [&] { return Player.Game().Scene().GroupNavigator.CurrentGroupKey(); };
    Player.GoHome();
    Player.Enter(OldCellar, {}, 1);
    // Stands still until beaten, and declines whatever is asked.
    for (int ticks = 0; ticks < 100000 && (ticks < 400 || group() == "Dungeon"); ticks++, Player.Wait(1)) {
        const auto* dialog = Player.Game().Scene().DialogManager.CurrentDialog();
        if (auto* run = const_cast<MainSystem*>(Player.Game().Run()); run && run->State() == GameState::WaitInput)
            run->Execute({PlayerActType::Stepping, Dir::S});
        else if (dialog && dialog->Name == "DangerDialog")  // asked again, since declining ends the run
            Player.Tap("positive");
        else if (Player.Game().Engine().FindFirst<DialogBase>())
            Player.Hold(engine::Control::Escape, 1);
    }
    Player.GoHome();
    const auto played = Rankings.GetHistory().at(0);
    const auto choose = [&](const char* row) {
        Tap("memories");
        Tap(row);
        Player.Wait(30);
    };
    choose("Leaderboards");
    See({Format("{0:N0}", played.Score).c_str()});
    Tap("Close");

    choose("Past Runs");
    Tap("Score");
    Player.Wait(120);
    Player.Shot("played-report");
    Tap("Watch");
    Player.WaitFor("Delivery Report", 100000);
    EXPECT_EQ(group(), "Dungeon");
    Player.WaitFor("Memories", 600);
    EXPECT_EQ(Rankings.GetHistory().size(), 1u);
}

TEST_F(Memories, ProtectionStopsAtItsLimitAndShowsOnTheRowBelow) {
    std::vector<AdventureResult> runs;
    for (int i = 0; i < 10; i++)
        Rankings.TrySetProtect(runs.emplace_back(AddRun(OldCellar, DungeonResultType::GameOver, i)).Date, true);
    const auto wanted = AddRun(SunkenKitchen, DungeonResultType::GameOver, 4321);
    const auto list = std::make_shared<AdventureResultSelectionDialogModel>(*Game.DungeonModel, *Game.Masters());
    const auto& row = *list->ContentModels.front();
    (void)Open(list);
    Tap("4,321");
    Tap("Keep");
    See({"You can't keep any more runs."});
    Player.Hold(engine::Control::Escape, 1);
    Player.Wait(30);
    EXPECT_FALSE(row.IsProtected);

    Rankings.TrySetProtect(runs[0].Date, false);
    Tap("Keep");
    See({"Kept"});
    EXPECT_TRUE(row.IsProtected);
    EXPECT_TRUE(Rankings.IsProtected(wanted.Date));
}

TEST_F(Memories, TheFormsAfterAReplayCloseAfterThreeSeconds) {
    auto run = AddRun(SunkenKitchen, DungeonResultType::GameOver, 12345, 4000);
    run.LapRecordsSeconds = {120, 300};
    for (const auto& model : {Models.CreateAdventureResultDetailReplay(run),
                              AnyModel(std::make_shared<AdventureResultLapRecordReplayDialogModel>(run))}) {
        const auto closed = Open(model);
        See({"1:06:40"});
        Player.See("Close", false);
        Player.Wait(145);
        EXPECT_FALSE(closed.IsCompleted());
        Player.Wait(30);
        EXPECT_TRUE(closed.IsCompleted());
    }
}

TEST_F(Memories, TheReportNamesTheCheckpointAndSurvivesUnknownIds) {
    auto run = AddRun(SunkenKitchen, DungeonResultType::GameOver, 1);
    run.CompletedFloorNumber = 20;
    Game.DungeonModel->AddAdventureResult(run);
    run.IsStartFromCheckpoint = true;
    run.Weapon = RewardItem{100, 3};
    (void)Open(Models.CreateAdventureResultDetail(run, false));
    See({"16F (Checkpoint)", "Rolling Pin", "None"});
    Player.See("Keep", false);
    Tap("Close");

    run.DungeonMasterId = run.CharacterMasterId = run.Weapon->ItemMasterId = -7;
    run.HeadgearId = -7;
    (void)Open(Models.CreateAdventureResultDetail(run, true));
    See({"1F (Checkpoint)"});
}

TEST_F(Memories, LapsStopAtTheFirstGapAndAnUnclearedRunAddsItsLastFloor) {
    const struct {
        std::vector<int32_t> laps;
        bool isCleared;
        size_t rows;
        int32_t columnLength, lastIndex, lastSeconds;
    } cases[] = {
        {{120, 300, 0, 500}, true, 2, 15, 1, 300},
        {{120, 300, 0, 500}, false, 3, 15, 2, 999},
        {{}, false, 1, 15, 0, 999},
        {std::vector(16, 5), true, 16, 15, 0, 5},
        {std::vector(30, 5), true, 30, 15, 14, 5},
        {std::vector(30, 5), false, 31, 16, 14, 999},
    };
    for (const auto& c : cases) {
        const auto model = std::make_shared<AdventureResultLapRecordDialogModel>(
            AdventureResult{.ResultType = c.isCleared ? DungeonResultType::GameClear : DungeonResultType::GameOver,
                            .ElapsedSeconds = 999,
                            .LapRecordsSeconds = c.laps});
        ASSERT_EQ(model->ContentModels.size(), c.rows);
        const auto& last = *model->ContentModels.back();
        EXPECT_EQ(std::tuple(model->ColumnLength, last.Index, last.RecordTime, last.IsFailed),
                  std::tuple(c.columnLength, c.lastIndex, TimeSpan::FromSeconds(c.lastSeconds), !c.isCleared));
        (void)Open(model);
        See({(std::to_string(c.rows) + "F").c_str(), "TOTAL TIME", "16:39"});
        Player.Shot("laps-" + std::to_string(c.rows));
        Tap("Close");
    }
}

}  // namespace
}  // namespace pelmora

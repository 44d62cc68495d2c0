// The player's progress from run to run, with the game's own tables.
#include "savedata/progress.h"

#include <gtest/gtest.h>

#include <future>
#include <thread>

#include "dungeon/whole_run.h"
#include "engine/engine.h"
#include "gamemodels/backup_model.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/expedition_model.h"
#include "gamemodels/game_model.h"
#include "gamemodels/home_model.h"
#include "gamemodels/item_model.h"
#include "gamemodels/read_models.h"
#include "masterdata/gift.h"
#include "masterdata/tables.h"
#include "savedata/sync_repository.h"
#include "savedata/time_service.h"
#include "storage/temporary_folder.h"

namespace pelmora {
namespace {

constexpr int32_t kTutorial = 1, kCellar = 2, kRootwood = 3;

struct Progress : testing::Test {
    TemporaryFolder Folder;
    std::shared_ptr<IStorage> Storage = std::make_shared<LocalFolderStorage>(Folder.Path);
    std::optional<engine::Engine> Engine;
    std::unique_ptr<GameModel> Game;

    Progress() { Restart(); }
    // On another day.
    bool Restart(int day = 0, int hour = 12) {
        Engine.reset();
        const auto date = std::chrono::local_days(std::chrono::year(2026) / 5 / 10) + std::chrono::days(day);
        Engine.emplace(engine::EngineOptions{.start = DateTime::FromUtc(date + std::chrono::hours(hour))});
        Game = std::make_unique<GameModel>(Storage, Storage->OpenFolder("Cache"), "0123456789abcdef0123456789ABCDEF");
        Game->SetMasters({std::shared_ptr<void>(), &Masters()});
        return Game->LoadSyncResult();
    }
    DungeonModel& Runs() { return *Game->DungeonModel; }
    bool Finish(int32_t dungeon, DungeonResultType type, int32_t floors = 1, int32_t gold = 0) {
        return Runs().AddAdventureResult({.DungeonMasterId = dungeon,
                                          .CharacterMasterId = 2,
                                          .ResultType = type,
                                          .Gold = gold,
                                          .CompletedFloorNumber = floors,
                                          .Date = Engine->Now().AddSeconds(_results++)});
    }
    int32_t Gold() { return Game->Repository->Gold.Item(); }

private:
    int _results = 0;
};

// ── how it is kept

TEST_F(Progress, IsInPlaceBeforeAnybodyHearsOfIt) {
    auto& live = *Game->Repository;
    std::string heard;
    const auto follow = [&](const auto& field, std::string name) {
        return field.Changed().Subscribe(
            [&, name](const auto&) { heard += name + std::to_string(live.FavoriteMonsters.Count()) + " "; });
    };
    Scope scope;
    scope += follow(live.BaggageItems, "baggage");
    scope += follow(live.Gold, "gold");
    scope += follow(live.FavoriteMonsters, "friends");
    SyncResult stored;
    stored.Gold = 5;
    stored.FavoriteMonsters = {{1}, {2}};
    live.Reset(stored);
    EXPECT_EQ(heard, "gold2 baggage2 friends2 ");
    EXPECT_EQ(live.ToSyncResult(), stored);

    heard.clear();
    live.ChangeImmediate({SyncDifferenceItem::Update(&SyncRepository::Gold, 7),
                          SyncDifferenceItem::Add(&SyncRepository::FavoriteMonsters, {3}),
                          SyncDifferenceItem::Update(&SyncRepository::Gold, 9)});
    EXPECT_EQ(heard, "gold2 friends3 gold3 ");

    heard.clear();
    const auto tell = live.Change(SyncDifferenceItem::Update(&SyncRepository::Gold, 8));
    EXPECT_EQ(live.Gold.Item(), 8);
    EXPECT_EQ(heard, "");
    tell();
    EXPECT_EQ(heard, "gold3 ");
    EXPECT_FALSE(live.Change(SyncDifferenceItem::Add(&SyncRepository::FavoriteMonsters, {3})));
}

TEST_F(Progress, SurvivesADamagedFile) {
    const std::string file = "SyncResult/SyncResult.dat1";
    Game->ItemModel->AddGold(10);
    Game->ItemModel->AddGold(10);
    Storage->Write(file, "cut off");
    EXPECT_TRUE(Restart());
    EXPECT_EQ(Gold(), 10);  // the version before

    Game->ItemModel->AddGold(10);
    Storage->Write(file, "cut off");
    Storage->Write(file + ".bak", "too");
    EXPECT_FALSE(Restart());
    EXPECT_EQ(Gold(), 0);
    EXPECT_EQ(Storage->Read(file + ".damaged"), "cut off");
    EXPECT_EQ(Storage->Read(file + ".bak.damaged"), "too");
    Game->ItemModel->AddGold(5);
    EXPECT_TRUE(Restart());
    EXPECT_EQ(Gold(), 5);
}

TEST_F(Progress, IsNeverReplacedByOneThatWasNotLoaded) {
    Game->ItemModel->AddGold(10);
    const GameModel early(Storage, Storage->OpenFolder("Cache"), Game->AesKey);
    early.SaveSyncResult();
    EXPECT_TRUE(Restart());
    EXPECT_EQ(Gold(), 10);
    Game->DeleteSyncResult();
    Game->SaveSyncResult();  // as at every end of the game
    EXPECT_TRUE(Restart());
    EXPECT_EQ(Gold(), 0);
}

TEST_F(Progress, ChangesTogetherOrNotAtAll) {
    EXPECT_THROW(Game->ChangeTogether([&] {
        Game->ItemModel->AddGold(10);
        throw std::runtime_error("the disk is full");
    }),
                 std::runtime_error);
    EXPECT_EQ(Gold(), 0);
    Game->ChangeTogether([&] { Game->ItemModel->AddGold(10); });
    Restart();
    EXPECT_EQ(Gold(), 10);
}

TEST_F(Progress, LosesTheItemsThatTheGameNoLongerHas) {
    auto stored = Game->Repository->ToSyncResult();
    stored.StorehouseItems = {{1, 99999}, {2, 400}};
    Game->ResetSyncResult(stored);
    Restart();
    ASSERT_EQ(Game->ItemModel->StorehouseItems().Count(), 1u);
    EXPECT_EQ(Game->ItemModel->GetMaxItemId(), 2);
}

// ── runs

TEST_F(Progress, CountsWhatEachEndOfARunIsWorth) {
    using enum DungeonResultType;
    struct {
        DungeonResultType Type;
        int32_t Gold, Achieved, Failed;
        bool IsRanked;
    } const ends[] = {{GiveUp, 0, 0, 0, false},
                      {GameOver, 0, 0, 1, true},
                      {GameClear, 100, 1, 1, true},
                      {EscapeWithAllItems, 200, 1, 1, true},
                      {EscapeWithOnlyEquipments, 200, 1, 1, true}};
    int32_t played = 0;
    for (const auto& end : ends) {
        SCOPED_TRACE(int32_t(end.Type));
        EXPECT_EQ(Finish(kCellar, end.Type, 10 - played, 100), end.IsRanked);
        const auto record = Game->Repository->DungeonRecords.GetItem(kCellar);
        EXPECT_EQ(Gold(), end.Gold);
        EXPECT_EQ(record.AchievedCount, end.Achieved);
        EXPECT_EQ(record.FailCount, end.Failed);
        EXPECT_EQ(record.TotalPlayCount, ++played);
        EXPECT_EQ(record.CompletedFloorNumber, 10);
    }
    EXPECT_EQ(Runs().RankingStorage.GetRanking(kCellar).size(), 4u);
    EXPECT_EQ(Game->Repository->LatestSelectedCharacterId.Item(), 2);
    EXPECT_FALSE(Finish(kTutorial, GameClear));
    EXPECT_TRUE(Runs().IsTutorialCleared());
}

TEST_F(Progress, OffersTheFairysBreadAgainAfterARun) {
    Game->Repository->IsAcquiredBread.Update(true);
    Finish(kCellar, DungeonResultType::GameOver);
    EXPECT_FALSE(Game->Repository->IsAcquiredBread.Item());
}

// Played by somebody without a plan, to the bitter end.
TEST_F(Progress, GrowsByARunThatWasReallyPlayed) {
    Game->ItemModel->AddBaggageItems({{.ItemMasterId = 400, ._masters = &Masters()}});
    WholeRun run(Masters(), kCellar, 7, 1, Game->DungeonModel);
    EXPECT_EQ(Game->ItemModel->BaggageItems().Count(), 0u);  // the run has it now
    EXPECT_TRUE(Runs().InterruptionManager.Exists());
    for (Wanderer wanderer(7); run.IsAsked();) run.Do(wanderer.Choose(run));

    const auto& data = *run.Sys.Result();
    const auto result = GetDungeonResult(Masters(), data, run.Engine.Now());
    EXPECT_TRUE(run.Sys.Model->SaveAdventureResult(result, data).IsRanked);
    Restart();
    const auto& progress = *Game->Repository;
    EXPECT_EQ(progress.TotalDungeonPlayTimeSeconds.Item(), data.ElapsedTime);
    EXPECT_GT(data.ElapsedTime, 0);
    EXPECT_EQ(progress.BaggageItems.Count(), result.BaggageItems.size());
    EXPECT_GE(progress.GalleryAchievements.Count(), data.GalleryAchievements.size());
    EXPECT_GT(data.GalleryAchievements.size(), 0u);
    EXPECT_EQ(Runs().GetTotalPlayCount(kCellar), 1);
    EXPECT_EQ(Runs().RankingStorage.GetRanking(kCellar).size(), 1u);
}

TEST_F(Progress, OpensWhatItsDungeonsLeadTo) {
    EXPECT_FALSE(Runs().IsUnlocked(kRootwood));
    Finish(kTutorial, DungeonResultType::GameClear);
    EXPECT_FALSE(Runs().IsNew(kCellar));
    Finish(kCellar, DungeonResultType::GameClear, 10);
    EXPECT_TRUE(Runs().IsUnlocked(kRootwood));
    EXPECT_TRUE(Runs().IsNew(kRootwood));
    Finish(kRootwood, DungeonResultType::GameOver);
    EXPECT_FALSE(Runs().IsNew(kRootwood));
    Restart();
    EXPECT_TRUE(Runs().IsUnlocked(kRootwood));
}

TEST_F(Progress, GivesEachRewardOnce) {
    for (const auto& dungeon : Masters().Dungeons())
        for (const auto& row : dungeon.DungeonRewards) {
            const int32_t floor = row.FloorNumber.value_or(dungeon.FloorCount);
            const auto* gift = Runs().GetDungeonReward(1, dungeon.Id, floor);
            ASSERT_TRUE(gift) << dungeon.Id << ", floor " << floor;
            Runs().OpenDungeonReward(gift->Id);
            EXPECT_NE(Runs().GetDungeonReward(1, dungeon.Id, floor), gift);
            const auto before = Game->Repository->ToSyncResult();
            Runs().OpenDungeonReward(gift->Id);
            EXPECT_EQ(Game->Repository->ToSyncResult(), before);
            Restart();
            EXPECT_TRUE(Game->Repository->OpenedDungeonRewardGiftIds.TryGetItem(gift->Id));
        }
}

TEST_F(Progress, GivesACharacterItsOwnRewardWhereThereIsNoneForAll) {
    constexpr int32_t kForAll = 1, kForPinch = 2, kAnother = 3, kPinch = 2;
    TestMasters masters;
    masters.Others.Gift = {{.Id = kForAll}, {.Id = kForPinch}, {.Id = kAnother}};
    const std::vector<GiftForEachCharacter> own = {{1, kAnother}, {kPinch, kForPinch}, {kPinch, kAnother}};
    masters.Dungeon.DungeonRewards = {{1, {}, own}, {2, kForAll, own}};
    Game->SetMasters(masters.Build());
    EXPECT_EQ(Runs().GetDungeonReward(kPinch, masters.Dungeon.Id, 1)->Id, kForPinch);
    EXPECT_EQ(Runs().GetDungeonReward(kPinch, masters.Dungeon.Id, 2)->Id, kForAll);
}

TEST_F(Progress, TakesInWhatASuspendedRunCarried) {
    const auto& sword = Masters().Items().front();
    DungeonInterruptionData data;
    data.PlayerInterruptionData.Items = {
        {.Item = {7, sword.Id, 2}}, {.Item = {8, 400}}, {.Item = {9, sword.Id, 0, {}, true}}};
    data.PlayerInterruptionData.EquipmentItemIds = {7, 9};
    EXPECT_FALSE(Runs().RescueItemsFromDungeonInterruptionData());
    static_cast<const PackedInterruptionDataStorage&>(Runs().InterruptionManager).Save({data, {}});
    EXPECT_TRUE(Runs().RescueItemsFromDungeonInterruptionData());
    EXPECT_EQ(Game->ItemModel->BaggageItems().Count(), 3u);
    ASSERT_EQ(Game->ItemModel->EquippedItems().size(), 1u);
    EXPECT_EQ(Game->ItemModel->EquippedItems()[0].Value, 2);
}

// ── errands

TEST_F(Progress, SendsSomebodyOnErrandsForTicketsOrOnceInAWhile) {
    auto& errands = *Game->ExpeditionModel;
    const auto& free = *Masters().GetExpedition(1);
    const auto& mushrooms = *Masters().GetExpedition(2);
    const int32_t daily = errands.GetExpeditionCount(free);
    EXPECT_GT(daily, 0);
    EXPECT_EQ(errands.ExecExpedition(free, daily)->Rewards.size(), size_t(daily));
    EXPECT_EQ(errands.GetExpeditionCount(free), 0);
    EXPECT_FALSE(errands.ExecExpedition(free, 1));

    errands.AddExpeditionTicket(13);
    EXPECT_EQ(errands.GetExpeditionCount(mushrooms), 5);
    int32_t medals = 0;
    for (int i = 0; i < 13; i++) {
        const auto result = errands.ExecExpedition(mushrooms, 1);
        const auto& item = result->Rewards.at(0).Item;
        if (item.ItemMaster()->Type == ItemCategoryType::Medal)
            medals += item.Value;
        else
            EXPECT_EQ(*Game->ItemModel->StorehouseItems().TryGetItem(item.Id), item);
    }
    EXPECT_EQ(errands.ExpeditionTickets().Item(), 0);
    EXPECT_EQ(Game->Repository->ExpeditionRecords.GetItem(2).AchievedCount, 13);
    EXPECT_GE(Game->ItemModel->Medal().Item(), medals);
    errands.AddExpeditionTicket(4);
    EXPECT_EQ(errands.ExecExpedition(mushrooms, 3)->Rewards.size(), 3u);
    EXPECT_EQ(errands.ExpeditionTickets().Item(), 1);
    errands.AddExpeditionTicket(-5);
    EXPECT_EQ(errands.ExpeditionTickets().Item(), 0);

    Restart(1);
    EXPECT_EQ(Game->ExpeditionModel->GetExpeditionCount(free), daily);
}

// ── home

TEST_F(Progress, GivesAPresentADay) {
    const auto days = {std::pair(0, 1), {0, 22}, {1, 1}, {0, 12}};
    std::string given;
    for (const auto& [day, hour] : days) {
        Restart(day, hour);
        const auto gift = Game->HomeModel->TryGetDailyGift();
        given += gift ? "yes " : "no ";
        if (gift) Game->HomeModel->OpenDailyGift(gift->DateTime);
    }
    EXPECT_EQ(given, "yes no yes no ");

    auto& home = *Game->HomeModel;
    for (const auto* gift : home.OneTimeGifts()) home.OpenOneTimeGift(gift->Id);
    EXPECT_TRUE(home.OneTimeGifts().empty());
    EXPECT_GT(Game->ItemModel->StorehouseItems().Count(), 0u);
}

TEST_F(Progress, HasFreeErrandsButNoDailyGiftUntilTheTimeServersAnswer) {
    auto& errands = *Game->ExpeditionModel;
    auto& time = *Game->TimeService;
    const auto tomorrow = Engine->Date().AddSeconds(86400);
    std::promise<std::optional<DateTime>> answer;
    time.Source = [later = answer.get_future().share()] { return later.get(); };
    EXPECT_FALSE(Game->HomeModel->TryGetDailyGift());
    EXPECT_EQ(errands.GetExpeditionCount(*Masters().GetExpedition(1)), 2);
    EXPECT_TRUE(errands.ExecExpedition(*Masters().GetExpedition(1), 2));
    auto arrival = time.AnswerIterator();
    int ticks = 0;
    while (!arrival.Step()) ticks++;
    EXPECT_EQ(ticks, kTicksPerSecond);
    EXPECT_TRUE(time.AnswerIterator().Step());  // nobody waits at every arrival

    answer.set_value(tomorrow);
    for (int i = 0; i < 1000 && !time.GetNtpTime(); i++) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    const auto gift = Game->HomeModel->TryGetDailyGift();
    ASSERT_TRUE(gift);
    EXPECT_EQ(LocalDay(gift->DateTime), LocalDay(tomorrow));
}

TEST_F(Progress, AsksForAReviewAfterTheFirstClearOnly) {
    const auto& dungeons = Masters().Dungeons();
    const auto& asking = *std::ranges::find(dungeons, std::optional(true), &DungeonMaster::IsReviewRequest);
    std::string asked;
    for (int i = 0; i < 3; i++) {
        asked += Game->HomeModel->IsShowReviewRequest(asking) ? "yes " : "no ";
        Finish(asking.Id, DungeonResultType::GameClear);
    }
    EXPECT_EQ(asked, "no yes no ");
}

TEST_F(Progress, RemembersWhatWasShown) {
    auto& dramas = *Game->ReadDramaModel;
    dramas.SetDramaAsRead(DramaCategory::Help, 5, 3);
    EXPECT_TRUE(dramas.IsRead(DramaCategory::Help, 5, {}));
    EXPECT_TRUE(dramas.IsUnread(DramaCategory::Help, 5, 4));
    EXPECT_EQ(Game->Repository->ReadDramas.Items()[0].Id, 10 + 5 * 256 + 3 * (1 << 28));
    for (const int32_t character : {1, 2, 4, 5}) dramas.SetDramaAsRead(DramaCategory::Help, 6, character);
    auto& tips = *Game->ReadTipsModel;
    for (const int32_t id : {7, 8}) tips.SetTipsAsRead(1, id);
    EXPECT_EQ(Game->Repository->ReadTips.Items()[1].Id, 1);
    Restart();
    EXPECT_TRUE(Game->ReadDramaModel->IsRead(DramaCategory::Help, 5, 3));
    EXPECT_TRUE(Game->ReadDramaModel->IsRead(DramaCategory::Help, 6, 5));
    EXPECT_TRUE(Game->ReadTipsModel->IsRead(1, 8));
    EXPECT_TRUE(Game->ReadTipsModel->IsUnread(2, 8));
}

// ── the cloud

TEST_F(Progress, ComesBackFromABackup) {
    Finish(kCellar, DungeonResultType::GameOver);
    const auto prefix = Runs().RankingStorage.GetRanking(kCellar).at(0).ReplayDataFileNamePrefix();
    Runs().DungeonReplayStorage.Save(prefix, {DungeonInterruptionData(), DungeonReplayHistoryData()});
    auto backup = Game->BackupModel->GetBackup();
    ASSERT_EQ(backup.ReplayData.size(), 1u);
    backup.ReplayData.push_back({"../../outside", backup.ReplayData[0].DungeonReplayData});
    const auto bytes = Game->BackupModel->Serialize(backup);
    EXPECT_THROW(Game->BackupModel->Deserialize(bytes.substr(32)), std::exception);

    Runs().ClearScoreRankings();
    Game->ItemModel->AddGold(100);
    Game->BackupModel->ResetFromBackup(Game->BackupModel->Deserialize(bytes));
    EXPECT_FALSE(Storage->Exists("Cache/../../outside-replaydata.dat"));
    Restart();
    EXPECT_EQ(Gold(), 0);
    EXPECT_TRUE(Runs().DungeonReplayStorage.Exists(prefix));
    EXPECT_EQ(Runs().RankingStorage.GetRanking(kCellar).size(), 1u);
}

}  // namespace
}  // namespace pelmora

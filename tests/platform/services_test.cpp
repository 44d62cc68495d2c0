#include <gtest/gtest.h>

#include <filesystem>

#include "app/shell/local_games_service.h"
#include "app/shell/main_scene.h"
#include "gamemodels/option_model.h"
#include "masterdata/dungeon.h"
#include "platform/app_info.h"
#include "platform/device_services.h"
#include "savedata/ranking.h"
#include "spare/games_service_storage.h"
#include "storage/temporary_folder.h"

namespace pelmora {
namespace {

struct FakeService final : IGamesService {
    bool accepts = true, isIn = false;
    std::optional<TaskSource<bool>> slowAnswer;
    std::vector<std::string> told;
    bool IsAuthenticated() const override { return isIn; }
    Task<bool> AuthenticateAsync() override {
        told.push_back("in");
        if (slowAnswer) return slowAnswer->Task();
        isIn = accepts;
        return FromResult(isIn);
    }
    Task<> SignOutAsync() override {
        isIn = false;
        return CompletedTask();
    }
    Task<> ReportScoreAsync(std::string id, int64_t score) override {
        told.push_back(id + " " + std::to_string(score));
        return CompletedTask();
    }
    Task<> ReportProgressAsync(std::string id, double) override {
        told.push_back(id);
        return CompletedTask();
    }
    void ShowLeaderboardUI() override { isIn = false; }  // the player signs out there
    void ShowAchievementsUI() override {}

    bool captures = false;
    std::optional<std::string> captureFailure;
    bool IsCaptureSupported() const override { return captures; }
    Task<std::optional<std::string>> ShowCaptureOverlayAsync() override {
        told.push_back("overlay");
        return FromResult(captureFailure);
    }
};

struct GamesService : testing::Test {
    GamesService() { wait(60); }
    void wait(int ticks) {
        while (ticks-- > 0) engine.Tick();
    }
    const TemporaryFolder folder;
    engine::Engine engine{
        {.dataFolder = folder.Path, .assetFolder = BINARY_DIR "/assets", .viewFolder = SOURCE_DIR "/content/views"}};
    MainScene& scene = MainScene::Create(engine);
    Property<bool>& wish = scene.GameModel.OptionModel->IsSignin;
    FakeService& service = *new FakeService;
    SocialController social{scene.GameModel, scene.DialogManager.Create(scene.UpperPanel(), scene.UpperPanel(), {}, 1),
                            std::unique_ptr<IGamesService>(&service)};
};

TEST_F(GamesService, MayBeSignedInBeforeItIsFirstAsked) {
    service.isIn = true;
    EXPECT_TRUE(social.SignIn(false).Result());
    social.ReportScoreAsync("board", 5).FireAndForget();
    EXPECT_EQ(service.told, std::vector<std::string>{"board 5"});
}

TEST_F(GamesService, KeepsThePlayersWishAndSendsNothingAgainstIt) {
    wish = false;
    EXPECT_FALSE(social.SignIn(false).Result());
    social.ReportScoreAsync("board", 5).FireAndForget();
    EXPECT_TRUE(service.told.empty());

    EXPECT_TRUE(social.SignIn(true).Result());
    EXPECT_TRUE(wish);
    social.ReportScoreAsync("board", 5).FireAndForget();
    social.ReportScoreAsync("", 5).FireAndForget();
    EXPECT_EQ(service.told, (std::vector<std::string>{"in", "board 5"}));

    social.ShowLeaderboardUI();
    wait(5);
    EXPECT_FALSE(wish);

    // Refused: the player hears of it at once, and the wish ends with the waiting.
    service.accepts = false;
    wish = true;
    const auto refused = social.SignIn(true);
    wait(60);
    EXPECT_EQ(scene.DialogManager.Dialogs().size(), 1u);
    EXPECT_FALSE(refused.IsCompleted());
    wait(1800);
    EXPECT_FALSE(refused.Result());
    EXPECT_FALSE(wish);
}

TEST_F(GamesService, ReportsShareOneAttemptAndAnOvertakenSignInWaitsForTheLast) {
    service.slowAnswer.emplace();
    const auto signIn = social.SignIn(false);
    social.ReportScoreAsync("board", 5).FireAndForget();
    social.ReportProgressAsync("badge").FireAndForget();
    EXPECT_EQ(service.told, std::vector<std::string>{"in"});

    const auto overtaking = social.AuthAsync(true);
    wait(5);
    EXPECT_FALSE(signIn.IsCompleted());
    EXPECT_TRUE(wish);
    service.isIn = true;
    service.slowAnswer->TrySetResult(true);
    EXPECT_TRUE(signIn.Result() && wish);
    EXPECT_EQ(service.told, (std::vector<std::string>{"in", "in", "board 5", "badge"}));
}

TEST_F(GamesService, IsToldWhatARunHasEarned) {
    using enum DungeonResultType;
    const struct {
        int32_t dungeon;
        DungeonResultType type;
        std::vector<std::string> told;
    } cases[] = {
        {2, GameClear, {"dungeon-2 700", "clear-2"}},
        {2, GameOver, {"dungeon-2 700"}},
        {2, GiveUp, {}},
        {10, GameClear, {"dungeon-10 83", "clear-10"}},
        {10, GameOver, {}},
        {1, GameClear, {}},
    };
    service.isIn = true;
    for (const auto& c : cases) {
        social.ReportDungeonResult(
            AdventureResult{.DungeonMasterId = c.dungeon, .ResultType = c.type, .ElapsedSeconds = 83, .Score = 700});
        EXPECT_EQ(std::exchange(service.told, {}), c.told) << c.dungeon << " " << int(c.type);
    }
}

TEST_F(GamesService, DebugReportsReachEveryLeaderboardAndAchievement) {
    service.isIn = true;
    social.DebugReportAllLeaderboards().Result();
    EXPECT_EQ(service.told.size(), 10u);
    for (const char* report : {"dungeon-2 2", "dungeon-10 45296"})
        EXPECT_EQ(std::ranges::count(service.told, report), 1) << report;
    service.told.clear();
    social.DebugReportAllAchievements().Result();
    ASSERT_EQ(service.told.size(), 22u);
    EXPECT_EQ(service.told.front(), "monsters-10");
}

TEST_F(GamesService, OpensItsCaptureOverlayOnlyWhereSupportedAndNamesAFailure) {
    ReplayController capture(social);
    EXPECT_EQ(capture.AndroidShowCaptureOverlayAsync().Result(), "");
    EXPECT_EQ(service.told, std::vector<std::string>{"in"});
    service.captures = true;
    EXPECT_EQ(capture.AndroidShowCaptureOverlayAsync().Result(), "");
    EXPECT_EQ(service.told.back(), "overlay");
    service.captureFailure = "Timeout";
    EXPECT_EQ(capture.AndroidShowCaptureOverlayAsync().Result(), "Error: Timeout");
}

TEST_F(GamesService, TheLocalOneKeepsTheBestAndTrustsNothingInItsFile) {
    const auto& game = scene.GameModel;
    const SingleFileStorage<GamesServiceData> file(game.UncachedStorage, game.AesKey, "games-service.dat");
    const auto stored = [&] {
        std::string all;
        const auto data = file.Read().value();
        for (const auto& score : data.Scores) all += score.LeaderboardId + "=" + std::to_string(score.Score) + " ";
        for (const auto& id : data.AchievementIds) all += id + " ";
        return all;
    };
    file.Save({{{"dungeon-2", 50}, {"dungeon-2", 900}, {"dungeon-3", -1}, {"../nobody", 5}, {"dungeon-10", 90}},
               {"clear-2", "clear-2", "nothing"}});
    LocalGamesService local(game, nullptr);
    (void)local.ReportScoreAsync("dungeon-4", 1);  // before signing in
    ASSERT_TRUE(local.AuthenticateAsync().Result());
    for (const int64_t score : {int64_t(80), int64_t(85), int64_t(1) << 40})
        for (const auto* board : {"dungeon-2", "dungeon-10"}) (void)local.ReportScoreAsync(board, score);
    (void)local.ReportProgressAsync("stars-2", 50);
    for (const auto* id : {"monsters-10", "monsters-10", "nothing"}) (void)local.ReportProgressAsync(id, 100);
    EXPECT_EQ(stored(), "dungeon-2=900 dungeon-10=80 clear-2 monsters-10 ");

    // A malformed file is set aside; one that can't be read fails the report.
    game.UncachedStorage->Write("games-service.dat", "crumbs");
    ASSERT_TRUE(local.AuthenticateAsync().Result());
    (void)local.ReportScoreAsync("dungeon-2", 1);
    EXPECT_TRUE(game.UncachedStorage->Exists("games-service.dat.damaged"));
    EXPECT_EQ(stored(), "dungeon-2=1 ");
    (void)local.SignOutAsync();
    file.Delete();
    std::filesystem::create_directory(folder.Path + "/Cache/games-service.dat");
    EXPECT_TRUE(local.AuthenticateAsync().Result());
    EXPECT_TRUE(local.ReportScoreAsync("dungeon-2", 2).IsFaulted());
}

struct SavedGames final : ISavedGameClient {
    SavedGameRequestStatus status = SavedGameRequestStatus::Success;
    SavedGame game;
    std::string data;
    Task<SavedGameAnswer<SavedGame>> OpenAsync(std::string name) override {
        game.Name = name;
        return FromResult(SavedGameAnswer<SavedGame>{status, game});
    }
    Task<SavedGameRequestStatus> CommitAsync(SavedGame changed, std::string bytes) override {
        game = changed;
        data = bytes;
        return FromResult(status);
    }
    Task<SavedGameAnswer<std::string>> ReadAsync(SavedGame) override {
        return FromResult(SavedGameAnswer<std::string>{status, data});
    }
    void Delete(const SavedGame&) override { data.clear(); }
};

TEST_F(GamesService, KeepsTheSlotOfThePlayer) {
    SavedGames games;
    GamesServiceCloudStorage slot(social, games);
    EXPECT_FALSE(slot.Read().Result().Data);
    for (int i = 0; i < 2; i++) EXPECT_TRUE(slot.Write("progress").Result().IsSuccess());
    EXPECT_EQ(service.told, std::vector<std::string>{"in"});
    EXPECT_EQ(games.game.TotalTimePlayed, TimeSpan::FromSeconds(120));
    EXPECT_TRUE(slot.Read().Result().Description.starts_with("Saved at: "));
    EXPECT_EQ(slot.Read().Result().Data, "progress");
    games.status = SavedGameRequestStatus::TimeoutError;
    EXPECT_EQ(slot.Delete().Result().ErrorMessage, "The cloud save did not answer in time.");
    EXPECT_FALSE(slot.Read().Result().Data);
    EXPECT_EQ(games.data, "progress");
}

TEST(DeviceServices, TellPlatformsRegionsAndAddresses) {
    const PlatformId phone{ClientPlatformType::Ios, "a"}, desktop{ClientPlatformType::Editor, "b"};
    EXPECT_EQ(CurrentPlatformId({phone, desktop}), "b");
    EXPECT_EQ(CurrentPlatformId({phone}), std::nullopt);
    for (const auto* region : {"DE", "NO", "GR", "GB", "UK", ""}) EXPECT_TRUE(IsRequestLocationInEeaOrUnknown(region));
    for (const auto* region : {"JP", "TW", "US", "de"}) EXPECT_FALSE(IsRequestLocationInEeaOrUnknown(region));
    EXPECT_EQ(GetUrl(GameServer::None), "");
    EXPECT_THROW(GetUrl(GameServer(4)), std::invalid_argument);
    EXPECT_EQ(EscapeUriData("a-Z 9\n&形"), "a-Z%209%0A%26%E5%BD%A2");
}

}  // namespace
}  // namespace pelmora

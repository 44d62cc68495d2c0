#include <gtest/gtest.h>

#include <filesystem>

#include "app/shell/main_scene.h"
#include "masterdata/dungeon.h"
#include "platform/device_services.h"

namespace pelmora {
namespace {

struct FakeService final : IGamesService {
    bool accepts = true, isIn = false;
    std::vector<std::string> told;
    bool IsAuthenticated() const override { return isIn; }
    Task<bool> AuthenticateAsync() override {
        told.push_back("in");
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
};

TEST(SocialController, KeepsThePlayersWishAndSendsNothingAgainstIt) {
    const std::string data = testing::TempDir() + "pelmora_social";
    std::filesystem::remove_all(data);
    engine::Engine engine(
        {.dataFolder = data, .assetFolder = BINARY_DIR "/assets", .viewFolder = SOURCE_DIR "/content/views"});
    auto& scene = MainScene::Create(engine);
    const auto wait = [&](int ticks) {
        while (ticks-- > 0) engine.Tick();
    };
    wait(60);
    auto owned = std::make_unique<FakeService>();
    auto& service = *owned;
    SocialController social(scene.GameModel, scene.GetCurrentPageDialogGroup(), std::move(owned));
    auto& wish = scene.GameModel.OptionModel.IsSignin;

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
    std::filesystem::remove_all(data);
}

TEST(DeviceServices, TellPlatformsRegionsAndAddresses) {
    const PlatformId phone{ClientPlatformType::Ios, "a"}, desktop{ClientPlatformType::Editor, "b"};
    EXPECT_EQ(CurrentPlatformId({phone, desktop}), "b");
    EXPECT_EQ(CurrentPlatformId({phone}), std::nullopt);
    for (const auto* region : {"DE", "NO", "GR", "GB", "UK", ""}) EXPECT_TRUE(IsRequestLocationInEeaOrUnknown(region));
    for (const auto* region : {"JP", "TW", "US", "de"}) EXPECT_FALSE(IsRequestLocationInEeaOrUnknown(region));
    EXPECT_EQ(EscapeUriData("a-Z 9\n&形"), "a-Z%209%0A%26%E5%BD%A2");
}

}  // namespace
}  // namespace pelmora

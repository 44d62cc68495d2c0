#include "app/shell/social_controller.h"

#include <algorithm>

#include "gamemodels/dungeon_model.h"
#include "gamemodels/game_model.h"
#include "gamemodels/option_model.h"
#include "masterdata/dungeon.h"
#include "masterdata/game_setting.h"
#include "platform/device_services.h"
#include "savedata/ranking.h"
#include "tasks/combinators.h"
#include "tasks/task_helper.h"
#include "texts/terms/social_controller.h"

namespace pelmora {

namespace {
constexpr int64_t kLeaderboardUnitsPerSecond = kCurrentPlatformType == ClientPlatformType::Android ? 1000 : 1;
}

SocialController::SocialController(GameModel& game, DialogGroupRef group, std::unique_ptr<IGamesService> service)
    : _game(game), _group(std::move(group)), _service(std::move(service)) {}

bool SocialController::IsSignIn() const {
    return _game.OptionModel->IsSignin;
}
void SocialController::SaveIsSignIn(bool isSignIn) {
    if (IsSignIn() == isSignIn) return;
    _game.OptionModel->IsSignin = isSignIn;
    _game.OptionModel->SaveClientConfig();
}

// ── signing in

Task<> SocialController::AuthAsync(bool showError) {
    if (!_service || IsAuthenticated()) return CompletedTask();
    // The overtaken attempt ends last, so that its waiters find the new one.
    const auto overtaken = std::exchange(_pending, TaskSource<>());
    const auto attempt = _attempt = AttemptAsync(_pending, showError);
    overtaken.TrySetCanceled();
    return attempt;
}

// A refusal doesn't end the attempt: the player may still sign in on the service's own screen.
Task<> SocialController::AttemptAsync(TaskSource<> pending, bool showError) {
    constexpr int timeoutFrames = 1800;
    const auto wait = DelayFrame(timeoutFrames);
    OnSuccess(_service->AuthenticateAsync(), [pending, showError, group = _group](bool isSignedIn) {
        if (isSignedIn)
            pending.TrySetResult();
        else if (showError)
            ShowAsync(group, TermDefinition::SocialController::FailedAuthenticate()).FireAndForget();
    }).FireAndForget();
    (void)co_await WhenAny<void>({wait, pending.Task()});
    pending.TrySetCanceled();
}

Task<> SocialController::AwaitLastAttempt() {
    while (!_attempt.IsCompleted()) co_await Task<>(_attempt);
}

// Reports come several in a row. They wait for the attempt that is under way instead of overtaking it.
Task<> SocialController::ShareAttemptAsync() {
    if (IsAuthenticated()) co_return;
    if (_attempt.IsCompleted()) co_await AuthAsync(true);
    co_await AwaitLastAttempt();
}

Task<bool> SocialController::SignIn(bool isForce) {
    if (!_service || (!IsSignIn() && !isForce)) co_return false;
    co_await AuthAsync(isForce);
    co_await AwaitLastAttempt();  // being overtaken is no refusal
    SaveIsSignIn(IsAuthenticated());
    co_return IsAuthenticated();
}

Task<> SocialController::SignOutAsync() {
    if (!_service) co_return;
    co_await _service->SignOutAsync();
    SaveIsSignIn(false);
}

// ── reports

Task<> SocialController::ReportScoreAsync(std::string leaderboardId, int64_t score) {
    if (!_service || !IsSignIn() || leaderboardId.empty()) co_return;
    co_await ShareAttemptAsync();
    co_await _service->ReportScoreAsync(std::move(leaderboardId), score);
}

Task<> SocialController::ReportProgressAsync(std::string achievementId) {
    if (!_service || !IsSignIn() || achievementId.empty()) co_return;
    co_await ShareAttemptAsync();
    co_await _service->ReportProgressAsync(std::move(achievementId), 100);
}

void SocialController::ReportDungeonResult(const AdventureResult& result) {
    const auto* dungeon = _game.Masters()->GetDungeon(result.DungeonMasterId);
    if (!_service || !dungeon) return;
    const bool isCleared = result.ResultType == DungeonResultType::GameClear;
    if (dungeon->IsTimeAttack() ? isCleared : IsNormalResult(result.ResultType)) {
        const int64_t score =
            dungeon->IsTimeAttack() ? result.ElapsedSeconds * kLeaderboardUnitsPerSecond : result.Score;
        ReportScoreAsync(CurrentPlatformId(dungeon->LeaderboardIds).value_or(""), score).FireAndForget();
    }
    if (!isCleared) return;
    const auto stars = _game.DungeonModel->GetDungeonClearStatus(dungeon->Id);
    const bool hasAllStars = !stars.empty() && std::ranges::all_of(stars, [](const auto& star) { return star.second; });
    for (const auto& achievement : dungeon->Achievements)
        if (hasAllStars || !dynamic_cast<const DungeonAchievementStarCompletion*>(achievement.get()))
            ReportProgressAsync(CurrentPlatformId(achievement->Ids).value_or("")).FireAndForget();
}
void SocialController::ReportDungeonResult(const std::vector<AdventureResult>& results) {
    for (const auto& result : results) ReportDungeonResult(result);
}

// ── the service's own screens

// The player can sign out on these screens, which switches the option off.
Task<> SocialController::ShowUI(void (IGamesService::*show)()) {
    if (!_service) co_return;
    co_await AuthAsync(true);
    (_service.get()->*show)();
    co_await DelayFrame(2);
    if (!IsAuthenticated()) SaveIsSignIn(false);
}

// ── for developers

Task<> SocialController::DebugReportAllLeaderboards() {
    constexpr int64_t time = (12 * 3600 + 34 * 60 + 56) * kLeaderboardUnitsPerSecond;
    for (const auto& dungeon : _game.Masters()->Dungeons())
        co_await ReportScoreAsync(CurrentPlatformId(dungeon.LeaderboardIds).value_or(""),
                                  dungeon.IsTimeAttack() ? time : dungeon.Id);
}

Task<> SocialController::DebugReportAllAchievements() {
    const auto& masters = *_game.Masters();
    for (const auto& book : masters.GallerySettingMaster()->Achievements)
        co_await ReportProgressAsync(CurrentPlatformId(book.Ids).value_or(""));
    for (const auto& dungeon : masters.Dungeons())
        for (const auto& achievement : dungeon.Achievements)
            co_await ReportProgressAsync(CurrentPlatformId(achievement->Ids).value_or(""));
}

}  // namespace pelmora

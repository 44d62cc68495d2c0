#pragma once
#include <memory>
#include <vector>

#include "navigation/dialog_group.h"
#include "platform/games_service.h"

namespace pelmora {

class GameModel;
struct AdventureResult;

// The games service as the game uses it. Whether the player chose to be signed in is a saved option, `IsSignin`.
// Without a service nothing is asked, sent or changed.
class SocialController {
public:
    SocialController(GameModel& game, DialogGroupRef group, std::unique_ptr<IGamesService> service);

    bool IsAvailable() const { return _service != nullptr; }  // else the option menu has no row for it
    bool IsSignIn() const;                                    // the option
    bool IsAuthenticated() const { return _service && _service->IsAuthenticated(); }
    IGamesService* Service() const { return _service.get(); }

    // One attempt to sign in. Ends with its success, after 30 seconds, or when another attempt begins.
    Task<> AuthAsync(bool showError);
    // Without force, only when the option is on. The outcome is saved as the option.
    Task<bool> SignIn(bool isForce);
    Task<> SignOutAsync();

    Task<> ReportScoreAsync(std::string leaderboardId, int64_t score);
    Task<> ReportProgressAsync(std::string achievementId);
    void ReportDungeonResult(const AdventureResult& result);
    void ReportDungeonResult(const std::vector<AdventureResult>& results);

    void ShowLeaderboardUI() { ShowUI(&IGamesService::ShowLeaderboardUI).FireAndForget(); }
    void ShowAchievementsUI() { ShowUI(&IGamesService::ShowAchievementsUI).FireAndForget(); }

    Task<> DebugReportAllLeaderboards();
    Task<> DebugReportAllAchievements();
    void ResetAllAchievements() {}  // games services take no achievement back

private:
    Task<> AttemptAsync(TaskSource<> pending, bool showError);
    Task<> AwaitLastAttempt();
    Task<> ShareAttemptAsync();
    Task<> ShowUI(void (IGamesService::*show)());
    void SaveIsSignIn(bool isSignIn);
    GameModel& _game;
    DialogGroupRef _group;
    std::unique_ptr<IGamesService> _service;
    Task<> _attempt = CompletedTask();  // the latest one
    TaskSource<> _pending;              // ends it
};

}  // namespace pelmora

#pragma once
#include <memory>
#include <vector>

#include "navigation/dialog_group.h"
#include "platform/games_service.h"

namespace pelmora {

class GameModel;
struct AdventureResult;

// The games service as the game uses it. The player's wish to be signed in is an option and outlives the session.
// Without a service nothing is asked, sent or changed.
class SocialController {
public:
    SocialController(GameModel& game, DialogGroupRef group, std::unique_ptr<IGamesService> service);

    bool IsAvailable() const { return _service != nullptr; }  // else no menu leads to it
    bool IsSignIn() const;                                    // the player's wish
    bool IsAuthenticated() const { return _service && _service->IsAuthenticated(); }
    IGamesService* Service() const { return _service.get(); }

    // An attempt to sign in. Ends with it, when the player has waited long enough, or when another attempt begins.
    Task<> AuthAsync(bool showError);
    // At the start only for those who wished it; forced by the menu. What comes of it is the new wish.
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
    void Wish(bool isSignIn);
    GameModel& _game;
    DialogGroupRef _group;
    std::unique_ptr<IGamesService> _service;
    Task<> _attempt;        // the latest one
    TaskSource<> _pending;  // ends it
};

}  // namespace pelmora

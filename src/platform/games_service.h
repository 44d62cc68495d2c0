// A service that knows the player on every device and keeps leaderboards and achievements. A port to a platform that
// has one implements this; the ids are those of the master tables for that platform.
#pragma once
#include <optional>
#include <string>

#include "tasks/task.h"

namespace pelmora {

class IGamesService {
public:
    virtual ~IGamesService() = default;
    virtual bool IsAuthenticated() const = 0;
    virtual Task<bool> AuthenticateAsync() = 0;  // whether the player is signed in then
    virtual Task<> SignOutAsync() = 0;
    virtual Task<> ReportScoreAsync(std::string leaderboardId, int64_t score) = 0;
    virtual Task<> ReportProgressAsync(std::string achievementId, double percent) = 0;
    virtual void ShowLeaderboardUI() = 0;
    virtual void ShowAchievementsUI() = 0;

    virtual bool IsCaptureSupported() const { return false; }
    // Opens the video capture overlay if capture to a file is available now; else gives the name of the failure.
    virtual Task<std::optional<std::string>> ShowCaptureOverlayAsync() { co_return std::nullopt; }
};

}  // namespace pelmora

// The games service of a device that has none: it keeps the best score of each leaderboard and the unlocked
// achievements in a file of its own, and shows both as list dialogs. Nothing leaves the device. The tables list the
// leaderboards and achievements.
#pragma once
#include "navigation/dialog_group.h"
#include "platform/games_service.h"
#include "savedata/save_data_storage.h"

namespace pelmora {

class GameModel;

struct GamesServiceScore {
    std::string LeaderboardId;
    int32_t Score = 0;
    FIELDS(LeaderboardId, Score)
};
struct GamesServiceData {
    std::vector<GamesServiceScore> Scores;
    std::vector<std::string> AchievementIds;
    FIELDS(Scores, AchievementIds)
};

class LocalGamesService final : public IGamesService {
public:
    LocalGamesService(const GameModel& game, DialogGroupRef group);

    bool IsAuthenticated() const override { return _isAuthenticated; }
    // Never refused: a refusal switches the sign-in option off, which a passing I/O error must not do.
    Task<bool> AuthenticateAsync() override;
    Task<> SignOutAsync() override;
    // Reports count only while the player is signed in, and only for ids that the tables know.
    Task<> ReportScoreAsync(std::string leaderboardId, int64_t score) override;
    Task<> ReportProgressAsync(std::string achievementId, double percent) override;
    void ShowLeaderboardUI() override;
    void ShowAchievementsUI() override;

private:
    // Both tell whether the data changed.
    bool AddScore(GamesServiceData& data, const std::string& leaderboardId, int64_t score) const;
    bool AddAchievement(GamesServiceData& data, const std::string& achievementId) const;
    GamesServiceData Load() const;  // an I/O error is thrown, so that nothing is saved over the file

    const GameModel& _game;
    DialogGroupRef _group;
    SingleFileStorage<GamesServiceData> _file;
    bool _isAuthenticated = false;
};

}  // namespace pelmora

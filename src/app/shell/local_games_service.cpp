#include "app/shell/local_games_service.h"

#include <algorithm>
#include <limits>

#include "base/format.h"
#include "gamemodels/game_model.h"
#include "masterdata/dungeon.h"
#include "masterdata/game_setting.h"
#include "navigation/list_dialog.h"
#include "platform/device_services.h"
#include "texts/terms/games_service.h"
#include "texts/value_texts.h"
#include "ui/images.h"

namespace pelmora {

namespace {

struct NamedAchievement {
    std::string Id, Name, Description;
};

std::vector<NamedAchievement> ListAchievements(const MasterRepository& masters) {
    using Texts = TermDefinition::GamesService;
    std::vector<NamedAchievement> all;
    const auto add = [&all](const std::vector<PlatformId>& ids, std::string name, std::string description) {
        if (const auto id = CurrentPlatformId(ids)) all.push_back({*id, std::move(name), std::move(description)});
    };
    for (const auto& dungeon : masters.Dungeons())
        for (const auto& achievement : dungeon.Achievements) {
            const bool isClear = achievement->Discriminator() == DungeonAchievementType::ClearDungeon;
            add(achievement->Ids,
                Format(isClear ? Texts::ClearDungeonFormat() : Texts::StarCompletionFormat(), dungeon.DungeonName),
                isClear ? Texts::ClearDungeonDescription() : Texts::StarCompletionDescription());
        }
    for (const auto& book : masters.GallerySettingMaster()->Achievements)
        add(book.Ids, Format(Texts::EnemyCollectionFormat(), book.Count),
            Format(Texts::EnemyCollectionDescriptionFormat(), book.Count));
    return all;
}

}  // namespace

// ── the two screens

struct LeaderboardContentModel : BindableBase {
    LeaderboardContentModel(const DungeonMaster& dungeon, std::optional<int32_t> score)
        : Dungeon(dungeon), Score(score) {}
    const DungeonMaster& Dungeon;
    const std::optional<int32_t> Score;  // seconds in a time attack
};
struct LeaderboardsDialogModel : BindableBase {
    std::vector<std::shared_ptr<LeaderboardContentModel>> ContentModels;
};

class LeaderboardContent final : public View<LeaderboardContentModel> {
    Part<engine::Image> _type{this, "type"};
    Part<engine::Text> _name{this, "name"}, _score{this, "score"};
    void Bind(LeaderboardContentModel& row) override {
        SetDungeonTypeImage(*_type, row.Dungeon.DungeonType);
        Show(_name, row.Dungeon.DungeonName);
        Show(_score, !row.Score                   ? "–"
                     : row.Dungeon.IsTimeAttack() ? TermExtensions::FormatDigital(TimeSpan::FromSeconds(*row.Score))
                                                  : Format("{0:N0}", *row.Score));
    }
};
REGISTER_VIEW(LeaderboardContent, "Contents/LeaderboardContent");

class LeaderboardsDialog final : public ListDialog<LeaderboardsDialogModel, LeaderboardContentModel> {
    void Bind(LeaderboardsDialogModel& model) override { ShowRows(model.ContentModels); }
};
REGISTER_VIEW(LeaderboardsDialog, "Dialogs/LeaderboardsDialog");

struct GamesAchievementContentModel : BindableBase {
    std::string Name, Description;
    bool IsUnlocked = false;
};
struct GamesAchievementsDialogModel : BindableBase {
    std::vector<std::shared_ptr<GamesAchievementContentModel>> ContentModels;
    Fraction<int32_t> Count;
};

class GamesAchievementContent final : public View<GamesAchievementContentModel> {
    Part<> _unlocked{this, "unlocked"};
    Part<engine::Text> _name{this, "name"}, _description{this, "description"};
    void Bind(GamesAchievementContentModel& row) override {
        ShowIf(_unlocked, row.IsUnlocked);
        Show(_name, row.Name);
        Show(_description, row.Description);
    }
};
REGISTER_VIEW(GamesAchievementContent, "Contents/GamesAchievementContent");

class GamesAchievementsDialog final : public ListDialog<GamesAchievementsDialogModel, GamesAchievementContentModel> {
    Part<engine::Text> _count{this, "count"};
    void Bind(GamesAchievementsDialogModel& model) override {
        Show(_count, TermExtensions::Format(model.Count));
        ShowRows(model.ContentModels);
    }
};
REGISTER_VIEW(GamesAchievementsDialog, "Dialogs/GamesAchievementsDialog");

void LocalGamesService::ShowLeaderboardUI() {
    if (!_isAuthenticated) return;
    const auto data = Load();
    const auto model = std::make_shared<LeaderboardsDialogModel>();
    for (const auto& dungeon : _game.Masters()->Dungeons()) {
        const auto id = CurrentPlatformId(dungeon.LeaderboardIds);
        if (!id) continue;
        const auto best = std::ranges::find(data.Scores, *id, &GamesServiceScore::LeaderboardId);
        model->ContentModels.push_back(std::make_shared<LeaderboardContentModel>(
            dungeon, best == data.Scores.end() ? std::nullopt : std::optional(best->Score)));
    }
    ShowAsync(_group, model).FireAndForget();
}

void LocalGamesService::ShowAchievementsUI() {
    if (!_isAuthenticated) return;
    const auto data = Load();
    const auto model = std::make_shared<GamesAchievementsDialogModel>();
    for (const auto& achievement : ListAchievements(*_game.Masters())) {
        auto& row = *model->ContentModels.emplace_back(std::make_shared<GamesAchievementContentModel>());
        row.Name = achievement.Name;
        row.Description = achievement.Description;
        row.IsUnlocked = std::ranges::count(data.AchievementIds, achievement.Id) > 0;
        model->Count.Top += row.IsUnlocked;
        model->Count.Bottom++;
    }
    ShowAsync(_group, model).FireAndForget();
}

// ── signing in

LocalGamesService::LocalGamesService(const GameModel& game, DialogGroupRef group)
    : _game(game), _group(std::move(group)), _file(game.UncachedStorage, game.AesKey, "games-service.dat") {}

Task<bool> LocalGamesService::AuthenticateAsync() {
    return FromResult(_isAuthenticated = true);
}

Task<> LocalGamesService::SignOutAsync() {
    _isAuthenticated = false;
    return CompletedTask();
}

// ── reports

GamesServiceData LocalGamesService::Load() const {
    GamesServiceData stored, data;
    try {
        stored = _file.Read().value_or(GamesServiceData());
    } catch (const FormatException&) {
        // Reading has set it aside. The best result of each dungeon is reported again at every start.
    }
    // The file's entries pass the same checks as reports.
    for (const auto& score : stored.Scores) AddScore(data, score.LeaderboardId, score.Score);
    for (const auto& achievement : ListAchievements(*_game.Masters()))
        if (std::ranges::count(stored.AchievementIds, achievement.Id)) data.AchievementIds.push_back(achievement.Id);
    return data;
}

Task<> LocalGamesService::ReportScoreAsync(std::string leaderboardId, int64_t score) {
    if (!_isAuthenticated) co_return;
    if (auto data = Load(); AddScore(data, leaderboardId, score)) _file.Save(data);
}

Task<> LocalGamesService::ReportProgressAsync(std::string achievementId, double percent) {
    if (!_isAuthenticated || percent < 100) co_return;
    if (auto data = Load(); AddAchievement(data, achievementId)) _file.Save(data);
}

bool LocalGamesService::AddScore(GamesServiceData& data, const std::string& leaderboardId, int64_t score) const {
    const auto& dungeons = _game.Masters()->Dungeons();
    const auto dungeon = std::ranges::find_if(
        dungeons, [&](const DungeonMaster& each) { return CurrentPlatformId(each.LeaderboardIds) == leaderboardId; });
    if (dungeon == dungeons.end() || score < 0 || score > std::numeric_limits<int32_t>::max()) return false;
    auto best = std::ranges::find(data.Scores, leaderboardId, &GamesServiceScore::LeaderboardId);
    if (best == data.Scores.end())
        best = data.Scores.insert(best, {leaderboardId});
    else if (dungeon->IsTimeAttack() ? score >= best->Score : score <= best->Score)
        return false;
    best->Score = int32_t(score);
    return true;
}

bool LocalGamesService::AddAchievement(GamesServiceData& data, const std::string& achievementId) const {
    if (std::ranges::count(data.AchievementIds, achievementId) ||
        !std::ranges::count(ListAchievements(*_game.Masters()), achievementId, &NamedAchievement::Id))
        return false;
    data.AchievementIds.push_back(achievementId);
    return true;
}

}  // namespace pelmora

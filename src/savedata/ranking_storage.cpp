#include "savedata/ranking_storage.h"

#include "base/format.h"
#include "base/repository.h"
#include "masterdata/dungeon.h"
#include "masterdata/game_setting.h"
#include "masterdata/master_repository.h"

namespace pelmora {

std::string AdventureResult::ReplayDataFileNamePrefix() const {
    return Format("{0:yyyyMMddHHmmss}", Date.ToUtc());
}

namespace {

// Negative: a is the better one. In a time attack, cleared runs come first, by their time; the others by the floor
// reached.
int64_t Compare(const AdventureResult& a, const AdventureResult& b, bool isTimeAttack) {
    const auto isClear = [](const auto& result) { return result.ResultType == DungeonResultType::GameClear; };
    const auto laps = [](const auto& result) {
        return std::ranges::count_if(result.LapRecordsSeconds, [](int32_t seconds) { return seconds > 0; });
    };
    const int64_t byScore = int64_t(b.Score) - a.Score;
    if (!isTimeAttack) return byScore;
    if (isClear(a) != isClear(b)) return isClear(a) ? -1 : 1;
    if (isClear(a)) return int64_t(a.ElapsedSeconds) - b.ElapsedSeconds;
    return laps(a) != laps(b) ? laps(b) - laps(a) : byScore;
}

}  // namespace

void RankingStorage::SortByRank(RankingItem& item) const {
    const auto* dungeon = _getMasters().GetDungeon(item.DungeonMasterId);
    const bool isTimeAttack = dungeon && dungeon->DungeonType == DungeonType::TimeAttack;
    std::ranges::stable_sort(item.Items, {}, &AdventureResult::Date);
    std::ranges::stable_sort(item.Items, [&](const auto& a, const auto& b) { return Compare(a, b, isTimeAttack) < 0; });
    for (std::size_t i = 0; i < item.Items.size(); i++)  // equals share a rank
        item.Items[i].Rank =
            i == 0 ? 1 : item.Items[i - 1].Rank + (Compare(item.Items[i - 1], item.Items[i], isTimeAttack) != 0);
}

std::optional<Ranking> RankingStorage::GetRanking() const {
    try {
        return _file.Read();
    } catch (const FormatException&) {  // it is set aside, and the rankings begin anew
        return {};
    }
}

std::vector<RankingItem>& RankingStorage::Items() {
    if (_ranking) return _ranking->Items;
    _ranking = GetRanking().value_or(Ranking());
    SetRepository(*_ranking, _getMasters());
    for (auto& item : _ranking->Items) {
        for (auto& result : item.Items)  // older versions had no seal for continues
            if (result.AppInternalVersion < 2 && result.ResultType == DungeonResultType::GameClear)
                result.Sealed = result.Sealed | SealType::Continue;
        SortByRank(item);
    }
    return _ranking->Items;
}

std::vector<AdventureResult> RankingStorage::GetRanking(int32_t dungeonMasterId) {
    const auto found = std::ranges::find(Items(), dungeonMasterId, &RankingItem::DungeonMasterId);
    return found != Items().end() ? found->Items : std::vector<AdventureResult>();
}
std::vector<AdventureResult> RankingStorage::Newest(bool isProtected) {
    std::vector<AdventureResult> results;
    for (const auto& item : Items())
        std::ranges::copy_if(item.Items, std::back_inserter(results),
                             [&](const auto& result) { return result.IsProtected() == isProtected; });
    std::ranges::stable_sort(results, std::greater(), &AdventureResult::Date);
    return results;
}
std::vector<AdventureResult> RankingStorage::GetHistory() {
    auto results = Newest(false);
    const auto max = std::size_t(_getMasters().DungeonSettingMaster()->HistoryMaxCount);
    if (results.size() > max) results.resize(max);
    return results;
}
std::vector<AdventureResult> RankingStorage::GetProtectedItems() {
    return Newest(true);
}

void RankingStorage::Add(const AdventureResult& result) {
    for (auto& item : Items())  // an earlier attempt
        std::erase_if(item.Items, [&](const auto& other) { return other.Date == result.Date; });

    // The protected and the latest results stay although others are better; "latest" as before this one is added.
    std::vector<DateTime> kept = {result.Date};
    for (const auto& other : GetHistory()) kept.push_back(other.Date);
    for (const auto& other : GetProtectedItems()) kept.push_back(other.Date);

    auto found = std::ranges::find(Items(), result.DungeonMasterId, &RankingItem::DungeonMasterId);
    if (found == Items().end()) found = Items().insert(found, RankingItem{result.DungeonMasterId});
    auto& results = found->Items;
    results.push_back(result);
    SortByRank(*found);
    std::vector<std::string> dropped;
    for (std::size_t i = results.size();
         i-- > std::size_t(_getMasters().DungeonSettingMaster()->ScoreRankingMaxCount);) {
        if (std::ranges::count(kept, results[i].Date)) continue;
        dropped.push_back(results[i].ReplayDataFileNamePrefix());
        results.erase(results.begin() + std::ptrdiff_t(i));
    }
    SortByRank(*found);
    Save();
    for (const auto& prefix : dropped) _replays.Delete(prefix);
}

bool RankingStorage::TrySetProtect(DateTime date, bool isProtected) {
    if (isProtected && int32_t(GetProtectedItems().size()) >= _getMasters().DungeonSettingMaster()->ProtectionMaxCount)
        return false;
    for (auto& item : Items())
        for (auto& result : item.Items)
            if (result.Date == date) {
                result.IsProtectedInternal = isProtected;
                Save();
                _protectedChanged.OnNext();
                return true;
            }
    return true;
}
bool RankingStorage::IsProtected(DateTime date) {
    return std::ranges::count(GetProtectedItems(), date, &AdventureResult::Date) > 0;
}

// After a failure the file is read again: a change that it lacks was not made.
void RankingStorage::Save() {
    auto ranking = std::exchange(_ranking, {});
    _file.Save(*ranking);
    _ranking = std::move(ranking);
}

void RankingStorage::ResetRanking(Ranking ranking) {
    _ranking.reset();
    _file.Save(ranking);
}
void RankingStorage::Delete() {
    _file.Delete();
    _ranking.reset();
}

}  // namespace pelmora

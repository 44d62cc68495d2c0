#pragma once
#include <functional>

#include "savedata/ranking.h"
#include "savedata/run_storages.h"
#include "tasks/events.h"

namespace pelmora {

class MasterRepository;

// The best runs of each dungeon, and the latest of all. A run that leaves them takes its replay along.
class RankingStorage {
public:
    RankingStorage(std::function<const MasterRepository&()> getMasters, std::shared_ptr<IStorage> storage,
                   std::string_view aesKey, const DungeonReplayStorage& replays)
        : _getMasters(std::move(getMasters)), _file(std::move(storage), aesKey, "ranking.dat"), _replays(replays) {}

    std::vector<AdventureResult> GetRanking(int32_t dungeonMasterId);  // the best first
    std::vector<AdventureResult> GetHistory();                         // the latest that are not protected
    std::vector<AdventureResult> GetProtectedItems();                  // the latest first, too
    void Add(const AdventureResult& result);
    // False when no more can be protected. A date that no result has changes nothing.
    bool TrySetProtect(DateTime date, bool isProtected);
    // Results are handed out as copies, so whoever shows the protection of one asks here and follows the changes.
    bool IsProtected(DateTime date);
    const Subject<>& ProtectedChanged() const { return _protectedChanged; }

    std::optional<Ranking> GetRanking() const;  // as stored, for the backup
    void ResetRanking(Ranking ranking);
    void Delete();

private:
    std::vector<RankingItem>& Items();
    std::vector<AdventureResult> Newest(bool isProtected);
    void SortByRank(RankingItem& item) const;
    void Save();

    std::function<const MasterRepository&()> _getMasters;
    SingleFileStorage<Ranking> _file;
    const DungeonReplayStorage& _replays;
    std::optional<Ranking> _ranking;  // loaded on first use
    Subject<> _protectedChanged;
};

}  // namespace pelmora

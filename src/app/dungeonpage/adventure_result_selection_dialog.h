#pragma once
#include <memory>

#include "savedata/ranking.h"
#include "tasks/bindable.h"

namespace pelmora {

class DungeonModel;
class MasterRepository;
class RankingStorage;

class AdventureResultSelectionContentModel : public DisposeOnDetachingBindableBase {
public:
    AdventureResultSelectionContentModel(const MasterRepository& masters, RankingStorage& rankings,
                                         pelmora::AdventureResult result, int32_t rank, bool isNew);
    const pelmora::AdventureResult AdventureResult;
    const int32_t Rank;  // 0 in the history, which has none
    const bool IsNew;    // the run that has just ended
    int32_t CharacterImageId = 0;
    bool IsTimeAttack = false;
    Property<bool> IsProtected;  // follows the ranking storage while the row is shown

    std::string ElapsedTime(DateTime now) const;  // since the run ended; 99 days at most

protected:
    void OnFirstAttaching() override;

private:
    RankingStorage& _rankings;
};

// A list of finished runs. Answers the run whose replay the player wants to see, as std::optional<AdventureResult>.
struct AdventureResultSelectionDialogModel : BindableBase {
    // The ranking of a dungeon. With a latest run, a summary of that run heads the list and the rows take no action.
    AdventureResultSelectionDialogModel(DungeonModel& dungeons, int32_t dungeonMasterId, const AdventureResult* latest,
                                        const MasterRepository& masters);
    // The history of all dungeons, and after it the protected runs.
    AdventureResultSelectionDialogModel(DungeonModel& dungeons, const MasterRepository& masters);

    std::vector<std::shared_ptr<AdventureResultSelectionContentModel>> ContentModels;
    std::string Title;
    bool IsTimeAttack = false;

    bool ShowLatelyResult = false, IsGameOver = false;
    // These keep their defaults when the latest run is not among the rows.
    std::optional<int32_t> LatelyRank;
    int32_t CharacterImageId = 0, LatelyScore = 0;
    TimeSpan LatelyTime;
};

}  // namespace pelmora

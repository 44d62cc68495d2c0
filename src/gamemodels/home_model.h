#pragma once
#include <map>
#include <optional>
#include <vector>

#include "base/date_time.h"
#include "gamemodels/child_model_base.h"
#include "savedata/inventory.h"

namespace pelmora {

enum class DramaCategory : int32_t;
struct DungeonMaster;
struct GiftMaster;

// The home's state: gifts, the trophy, and the rotation of its dramas.
class HomeModel final : public ChildModelBase {
public:
    using ChildModelBase::ChildModelBase;

    std::vector<const GiftMaster*> OneTimeGifts() const;  // still to be given
    void OpenOneTimeGift(int32_t giftMasterId);

    struct DailyGift {
        const pelmora::GiftMaster* GiftMaster;
        pelmora::DateTime DateTime;  // the day that it is for
    };
    std::optional<DailyGift> TryGetDailyGift() const;  // once a local day
    void OpenDailyGift(DateTime dateTime);

    bool IsShowReviewRequest(const DungeonMaster& dungeonMaster) const;  // it was cleared for the first time
    void SetReviewed();

    const ItemHolder<bool>& IsAcquiredTrophy() const;
    bool CanAcquireTrophy() const;
    void SetAcquireTrophy();

    // Each drama of a category is played before one repeats. None when the category is empty.
    std::optional<int32_t> NextHintDramaId();
    std::optional<int32_t> NextGiftFromFairyDramaId();
    std::optional<int32_t> NextRancherDramaId();

private:
    std::optional<int32_t> NextDramaId(DramaCategory category);
    std::map<DramaCategory, std::vector<int32_t>> _dramaIds;  // still to come, the next one last
};

}  // namespace pelmora

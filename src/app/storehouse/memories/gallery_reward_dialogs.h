// The gifts for collecting. These dialogs only show them; the hub hands them out.
#pragma once
#include <memory>

#include "app/storehouse/item_row.h"
#include "masterdata/gallery.h"
#include "masterdata/gift.h"
#include "tasks/bindable.h"

namespace pelmora {

class GalleryModel;

struct GalleryRewardSelectionContentModel : BindableBase {
    GalleryRewardSelectionContentModel(const GalleryReward& reward, bool isAchieved)
        : IsAchieved(isAchieved), RequiredCount(reward.Count), GiftMaster(*reward.GiftMaster()) {}
    const bool IsAchieved;  // its gift was received; reaching the count is not enough
    const int32_t RequiredCount;
    const pelmora::GiftMaster& GiftMaster;
};

struct GalleryRewardSelectionDialogModel : BindableBase {
    GalleryRewardSelectionDialogModel(const MasterRepository& masters, const GalleryModel& gallery, bool isRanchReward);
    std::vector<std::shared_ptr<GalleryRewardSelectionContentModel>> RewardContentModels;
};

struct GalleryRewardDetailDialogModel : BindableBase {
    explicit GalleryRewardDetailDialogModel(const GiftMaster& gift)
        : ContentModels(CreateItemRows(gift.Items)), Name(gift.Name) {}
    const ItemRows ContentModels;
    const std::string Name;
};

}  // namespace pelmora

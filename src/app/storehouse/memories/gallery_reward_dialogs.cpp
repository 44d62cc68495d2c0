#include "app/storehouse/memories/gallery_reward_dialogs.h"

#include "app/shell/current_dialog_group.h"
#include "base/format.h"
#include "gamemodels/gallery_model.h"
#include "masterdata/game_setting.h"
#include "navigation/list_dialog.h"
#include "texts/terms/play_record_gallery_reward_content.h"

namespace pelmora {

GalleryRewardSelectionDialogModel::GalleryRewardSelectionDialogModel(const MasterRepository& masters,
                                                                     const GalleryModel& gallery, bool isRanchReward) {
    const auto& setting = *masters.GallerySettingMaster();
    for (const auto& reward : isRanchReward ? setting.RanchRewards : setting.GalleryRewards)
        RewardContentModels.push_back(std::make_shared<GalleryRewardSelectionContentModel>(
            reward, gallery.OpenedGalleryGiftIds().TryGetItem(reward.GiftMasterId) != nullptr));
}

// The whole row is its detail button, so that the game pad's cursor lights it.
class GalleryRewardSelectionContent final : public View<GalleryRewardSelectionContentModel, CommonButton> {
    Part<> _achieved{this, "achieved"};
    Part<engine::Text> _count{this, "count"};
    void Bind(GalleryRewardSelectionContentModel& row) override {
        ShowIf(_achieved, row.IsAchieved);
        Show(_count,
             Format(TermDefinition::PlayRecordGalleryRewardContent::AchievementCountFormat(), row.RequiredCount));
    }
};
REGISTER_VIEW(GalleryRewardSelectionContent, "Contents/GalleryRewardSelectionContent");

class GalleryRewardSelectionDialog final
    : public ListDialog<GalleryRewardSelectionDialogModel, GalleryRewardSelectionContentModel> {
public:
    GalleryRewardSelectionDialog() { OpeningSound = nullptr; }

private:
    void AwakeInternal() override {
        ListDialog::AwakeInternal();
        _close->Sound = UsualClickSound();
    }
    void Bind(GalleryRewardSelectionDialogModel& model) override { ShowRows(model.RewardContentModels); }
    void OnChosen(GalleryRewardSelectionContentModel& row) override {
        pelmora::ShowAsync(GetDialogGroup(), std::make_shared<GalleryRewardDetailDialogModel>(row.GiftMaster))
            .FireAndForget();
    }
    Part<CommonButton> _close{this, "close"};
};
REGISTER_VIEW(GalleryRewardSelectionDialog, "Dialogs/GalleryRewardSelectionDialog");

class GalleryRewardDetailDialog final : public Dialog<GalleryRewardDetailDialogModel> {
    Part<ItemsControl> _items{this, "items"};
    Part<engine::Text> _title{this, "title"};
    void Bind(GalleryRewardDetailDialogModel& model) override {
        Show(_title, model.Name);
        Show(_items, model.ContentModels);
    }
};
REGISTER_VIEW(GalleryRewardDetailDialog, "Dialogs/GalleryRewardDetailDialog");

}  // namespace pelmora

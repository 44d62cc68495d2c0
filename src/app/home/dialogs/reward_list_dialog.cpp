#include "app/home/dialogs/reward_list_dialog.h"

#include "base/format.h"
#include "navigation/list_dialog.h"
#include "ui/images.h"

namespace pelmora {

// Rounded as a whole number: 0.15 % has no exact double.
std::string RewardItemContentModel::ProbabilityText() const {
    const int32_t tenthsOfPercent = (Probability + 5) / 10;
    return ToPercentage(tenthsOfPercent / 1000.0, 1);
}

class RewardItemContent final : public View<RewardItemContentModel> {
    Part<engine::Image> _icon{this, "icon"};
    Part<engine::Text> _name{this, "name"}, _probability{this, "probability"};
    Part<> _content{this, "content"}, _check{this, "check"}, _acquired{this, "acquired"};

    void Bind(RewardItemContentModel& row) override {
        Show(_name, row.ItemMaster.Name);
        SetItemIcon(*_icon, row.ItemMaster);
        Show(_probability, row.ProbabilityText());
        ShowIf(_check, row.IsAcquired.has_value());
        ShowIf(_acquired, row.IsAcquired == true);
        const float brightness = row.IsAcquired == true ? .5f : 1;
        for (auto* graphic : _content->GetComponentsInChildren<engine::Graphic>(true))
            graphic->State = {brightness, brightness, brightness, 1};
    }
};
REGISTER_VIEW(RewardItemContent, "Contents/RewardItemContent");

class RewardListDialog final : public ListDialog<RewardListDialogModel, RewardItemContentModel> {
    void Bind(RewardListDialogModel& model) override { ShowRows(model.ContentModels); }
};
REGISTER_VIEW(RewardListDialog, "Dialogs/RewardListDialog");

}  // namespace pelmora

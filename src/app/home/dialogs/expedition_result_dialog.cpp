#include "app/home/dialogs/expedition_result_dialog.h"

#include "base/format.h"
#include "navigation/dialog.h"
#include "storage/sound_effects.h"
#include "texts/colors.h"
#include "texts/item_texts.h"
#include "texts/terms/expedition_result_dialog.h"
#include "ui/item_thumbnail.h"
#include "ui/list_view.h"

namespace pelmora {

std::string ExpeditionResultDialogModel::Description() const {
    using Texts = TermDefinition::ExpeditionResultDialog;
    std::string lines;
    for (const auto& [item, isRare] : RewardItems) {
        auto name = GetDisplayNameWithColor(item);
        if (item.BonusAbility && item.BonusAbility->Ability)
            name += ToRichText(GetAbilityText(*item.BonusAbility->Ability, true), ColorConstants::BonusAbilityColor);
        lines += Format(Texts::AcquireItemMessage(), name) + "\n";
    }
    return lines;
}

struct ExpeditionResultContentModel : BindableBase {
    explicit ExpeditionResultContentModel(const ExpeditionReward& reward)
        : ItemThumbnail(std::make_shared<ItemThumbnailContentModel>(reward.Item.ItemMaster()->Type,
                                                                    reward.Item.ItemMaster()->ImageId)),
          IsRare(reward.IsRare) {}
    const AnyModel ItemThumbnail;
    const bool IsRare;
};

class ExpeditionResultContent final : public View<ExpeditionResultContentModel> {
    Part<ContentControl> _thumbnail{this, "thumbnail"};
    Part<> _effect{this, "effect"};

    void Bind(ExpeditionResultContentModel& icon) override {
        Show(_thumbnail, icon.ItemThumbnail);
        ShowIf(_effect, icon.IsRare);
    }
};
REGISTER_VIEW(ExpeditionResultContent, "Contents/ExpeditionResultContent");

class ExpeditionResultDialog final : public Dialog<ExpeditionResultDialogModel> {
    Part<engine::Text> _description{this, "description"};
    Part<ItemsControl> _icons{this, "icons"};

    void AwakeInternal() override {
        Dialog::AwakeInternal();
        OpeningSound = GetPlayList(SoundEffects::PlayerLevelUp);
    }
    void Bind(ExpeditionResultDialogModel& model) override {
        Show(_description, model.Description());
        std::vector<AnyModel> icons;
        for (const auto& reward : model.RewardItems)
            icons.push_back(std::make_shared<ExpeditionResultContentModel>(reward));
        Show(_icons, icons);
    }
};
REGISTER_VIEW(ExpeditionResultDialog, "Dialogs/ExpeditionResultDialog");

}  // namespace pelmora

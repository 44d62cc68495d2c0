#include "app/storehouse/memories/memories_dialog.h"

#include "app/storehouse/memories/gallery_selection_dialog.h"
#include "drama/help_ids.h"
#include "drama/help_manager.h"
#include "navigation/list_dialog.h"
#include "platform/device_services.h"
#include "texts/terms/adventure_result_selection_dialog.h"
#include "texts/terms/home_page.h"
#include "texts/terms/memories_dialog.h"
#include "texts/terms/ranking_selection_dialog.h"
#include "texts/value_texts.h"

namespace pelmora {

MemoriesDialogModel::MemoriesDialogModel(const MasterRepository& masters, const GalleryModel& gallery) {
    using enum MemoriesDialogResult;
    const auto add = [this](const std::string& label, MemoriesDialogResult result,
                            std::optional<Fraction<int32_t>> progress = {}) {
        ContentModels.push_back(std::make_shared<MemoriesContentModel>(label, result, progress));
    };
    const auto addGallery = [&](GalleryMasterType type, MemoriesDialogResult result) {
        add(GetGalleryTitle(type), result, GetGalleryProgress(masters, gallery, nullptr, type));
    };
    add(TermDefinition::HomePage::Ranking(), Ranking);
    addGallery(GalleryMasterType::Enemy, EnemyGallery);
    addGallery(GalleryMasterType::Item, ItemGallery);
    addGallery(GalleryMasterType::Equipment, EquipmentGallery);
    add(TermDefinition::AdventureResultSelectionDialog::History(), History);
    add(TermDefinition::MemoriesDialog::BattleRecord(), BattleRecord);
    add(TermDefinition::RankingSelectionDialog::Achievement(), Achievements);
    add(TermDefinition::RankingSelectionDialog::Leaderboard(), Leaderboards);
}

class MemoriesContent final : public View<MemoriesContentModel, CommonButton> {
    Part<engine::Text> _label{this, "label"}, _progress{this, "progress"};
    Part<> _icon{this, "icon"};

    void Bind(MemoriesContentModel& row) override {
        Show(_label, row.Label);
        // Android asks that the ways to its games service carry an icon.
        const bool isService =
            row.Result == MemoriesDialogResult::Achievements || row.Result == MemoriesDialogResult::Leaderboards;
        ShowIf(_icon, isService && kCurrentPlatformType == ClientPlatformType::Android);
        ShowIf(_progress, row.Progress.has_value());
        if (row.Progress) Show(_progress, TermExtensions::Format(*row.Progress));
    }
};
REGISTER_VIEW(MemoriesContent, "Contents/MemoriesContent");

class MemoriesDialog final : public ListDialog<MemoriesDialogModel, MemoriesContentModel, MemoriesDialogResult> {
    void Bind(MemoriesDialogModel& model) override {
        ShowRows(model.ContentModels);
        GetDataBagValue<HelpManager>(*this)->PlayHelpAsync(HelpIdGetter::HomePageMemoryDialogOpened).FireAndForget();
    }
    void OnChosen(MemoriesContentModel& row) override { Close(row.Result); }
};
REGISTER_VIEW(MemoriesDialog, "Dialogs/MemoriesDialog");

}  // namespace pelmora

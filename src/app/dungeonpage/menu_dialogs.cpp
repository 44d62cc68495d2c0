#include "app/dungeonpage/menu_dialogs.h"

#include "app/storehouse/memories/gallery_selection_dialog.h"
#include "navigation/list_dialog.h"
#include "texts/terms/dungeon_menu_dialog.h"

namespace pelmora {

DungeonMenuDialogModel::DungeonMenuDialogModel(bool isTutorial, bool isPuzzleFloor) {
    using Menu = TermDefinition::DungeonMenuDialog;
    using enum DungeonMenuType;
    const auto add = [this](const std::string& title, DungeonMenuType type) {
        ContentModels.push_back(std::make_shared<DungeonMenuContentModel>(title, type));
    };
    add(Menu::ShowFoot(), ShowFoot);
    add(Menu::ShowStatus(), ShowStatus);
    add(Menu::ShowMessageHistory(), ShowMessageHistory);
    add(Menu::Interrupt(), ShowDungeonInterruption);
    if (isPuzzleFloor) add(Menu::RestartPuzzleFloor(), RestartPuzzleFloor);
    if (!isTutorial) add(Menu::GiveUp(), ShowDungeonGiveUp);
    add(Menu::Setting(), ShowSettings);
    add(GetGalleryTitle(GalleryMasterType::Enemy), ShowEnemyGallery);
    add(GetGalleryTitle(GalleryMasterType::Item), ShowItemGallery);
    add(GetGalleryTitle(GalleryMasterType::Equipment), ShowEquipmentGallery);
}

class DungeonMenuDialog final
    : public ListDialog<DungeonMenuDialogModel, DungeonMenuContentModel, std::optional<DungeonMenuType>> {
    void Bind(DungeonMenuDialogModel& model) override { ShowRows(model.ContentModels); }
    void OnChosen(DungeonMenuContentModel& row) override { Close(row.Type); }
};
REGISTER_VIEW(DungeonMenuDialog, "Dialogs/DungeonMenuDialog");

// ── what has happened

DungeonMessageHistoryDialogModel::DungeonMessageHistoryDialogModel(const std::vector<std::string>& messages) {
    for (const auto& message : messages)
        ContentModels.push_back(std::make_shared<DungeonMessageHistoryContentModel>(message));
}

class DungeonMessageHistoryContent final : public View<DungeonMessageHistoryContentModel> {
    Part<engine::Text> _message{this, "message"};
    void Bind(DungeonMessageHistoryContentModel& row) override { Show(_message, row.Message); }
};
REGISTER_VIEW(DungeonMessageHistoryContent, "Contents/DungeonMessageHistoryContent");

class DungeonMessageHistoryDialog final
    : public ListDialog<DungeonMessageHistoryDialogModel, DungeonMessageHistoryContentModel> {
    void Bind(DungeonMessageHistoryDialogModel& model) override { ShowRows(model.ContentModels); }
};
REGISTER_VIEW(DungeonMessageHistoryDialog, "Dialogs/DungeonMessageHistoryDialog");

}  // namespace pelmora

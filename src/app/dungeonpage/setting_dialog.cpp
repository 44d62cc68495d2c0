#include "app/dungeonpage/setting_dialog.h"

#include "app/shell/current_dialog_group.h"
#include "app/shell/sound_setting_dialog.h"
#include "base/format.h"
#include "engine/input.h"
#include "navigation/dialog_group.h"
#include "navigation/list_dialog.h"
#include "texts/terms/common.h"
#include "texts/terms/dungeon_setting_dialog.h"
#include "texts/terms/game_pad_guide_dialog.h"
#include "texts/terms/option_menu_dialog.h"

namespace pelmora {

using Common = TermDefinition::Common;
using Terms = TermDefinition::DungeonSettingDialog;

namespace {

std::string Describe(DungeonSettingType type, const OptionModel& options) {
    switch (type) {
        case DungeonSettingType::Sound:
            return Terms::SoundSetting();
        case DungeonSettingType::LeftHand:
            return Format(Terms::LeftHandSetting_LabelFormat(),
                          options.IsLeftHanded ? Terms::LeftHandSetting_On() : Terms::LeftHandSetting_Off());
        case DungeonSettingType::Dash:
            return Format(Terms::DashSetting_LabelFormat(),
                          options.IsDashModeDisabled ? Terms::DashSetting_Off() : Terms::DashSetting_On());
        case DungeonSettingType::GamePad:
            return Format(Terms::UseGamePadFormat(), options.IsUseGamePad ? Common::On() : Common::Off());
        case DungeonSettingType::Swap: {
            using Guide = TermDefinition::GamePadGuideDialog;
            const auto &attack = Guide::GuideText10(), &dash = Guide::GuideText11();
            return options.SwapButtons ? "Ⓐ" + dash + "  Ⓑ" + attack : "Ⓐ" + attack + "  Ⓑ" + dash;
        }
        case DungeonSettingType::DefaultDashType:
            break;  // the key beside the directions sets it
    }
    return {};
}

}  // namespace

DungeonSettingDialogModel::DungeonSettingDialogModel(OptionModel& options) : Options(options) {
    Invalidate();
}

// Rows stay while their words change, and so does the game pad's cursor.
void DungeonSettingDialogModel::Invalidate() {
    using enum DungeonSettingType;
    std::vector types = {Sound, LeftHand, Dash, GamePad};
    if (Options.IsUseGamePad) types.push_back(Swap);
    if (ContentModels.Count() > types.size()) ContentModels.RemoveAt(types.size());
    while (ContentModels.Count() < types.size())
        ContentModels.Add(std::make_shared<DungeonSettingContentModel>(types[ContentModels.Count()]));
    for (const auto& row : ContentModels) row->Title = Describe(row->SettingType, Options);
}

void DungeonSettingDialogModel::Toggle(DungeonSettingType type, bool isPadConnected) {
    const auto flip = [](Property<bool>& option) { option = !option; };
    if (type == DungeonSettingType::LeftHand) flip(Options.IsLeftHanded);
    if (type == DungeonSettingType::Dash) flip(Options.IsDashModeDisabled);
    if (type == DungeonSettingType::GamePad) Options.IsUseGamePad = isPadConnected && !Options.IsUseGamePad;
    if (type == DungeonSettingType::Swap) flip(Options.SwapButtons);
    Invalidate();
}

class DungeonSettingDialog final : public ListDialog<DungeonSettingDialogModel, DungeonSettingContentModel> {
    void Bind(DungeonSettingDialogModel& model) override {
        Put(List(), model.ContentModels);
        SaveOnLeaving(*this, model.Options);
    }
    void OnChosen(DungeonSettingContentModel& row) override {
        auto& model = *ViewModel();
        const bool isPadConnected = Engine().Input().PadCount() > 0;
        if (row.SettingType == DungeonSettingType::Sound)
            return pelmora::ShowAsync(GetDialogGroup(), std::make_shared<SoundSettingDialogModel>(model.Options))
                .FireAndForget();
        if (row.SettingType == DungeonSettingType::GamePad && !isPadConnected)
            pelmora::ShowAsync(GetDialogGroup(), TermDefinition::OptionMenuDialog::GamePadNotConnected())
                .FireAndForget();
        model.Toggle(row.SettingType, isPadConnected);
    }
};
REGISTER_VIEW(DungeonSettingDialog, "Dialogs/DungeonSettingDialog");

}  // namespace pelmora

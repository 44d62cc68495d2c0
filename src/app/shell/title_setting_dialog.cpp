#include "app/shell/title_setting_dialog.h"

#include "app/shell/cloud_flows.h"
#include "app/shell/current_dialog_group.h"
#include "app/shell/dialog_model_factory.h"
#include "app/shell/language_selection_dialog.h"
#include "app/shell/localization_manager.h"
#include "app/shell/option_menu_content.h"
#include "app/shell/sound_setting_dialog.h"
#include "base/format.h"
#include "gamemodels/game_model.h"
#include "texts/terms/option_menu_dialog.h"
#include "texts/terms/title_setting_dialog.h"

namespace pelmora {

using Options = TermDefinition::OptionMenuDialog;
using SettingTexts = TermDefinition::TitleSettingDialog;

class TitleSettingDialog final : public OptionMenuDialogBase<TitleSettingDialogModel, bool> {
    Part<engine::Text> _title{this, "title"};

    void Bind(TitleSettingDialogModel& model) override {
        Show(_title, model.IsCloudMenu ? SettingTexts::CloudMenuTitle() : Options::Title());
        ShowRows(model.IsCloudMenu ? CloudRows() : OptionRows());
        SaveOnLeaving(*this, *model.Game.OptionModel);
    }
    Rows OptionRows() {
        const auto& localization = *GetDataBagValue<LocalizationManager>(*this);
        return {
            Row(Options::VolumeSettings(),
                [this] {
                    pelmora::ShowAsync(GetDialogGroup(), GetDialogModels(*this).CreateSoundSetting()).FireAndForget();
                }),
            Row(Format(Options::ChangeLanguageSettingFormat(), localization.CurrentLanguageDisplayName()),
                [this] { ChangeLanguage().FireAndForget(); })};
    }
    Task<> ChangeLanguage() {
        const engine::Handle<TitleSettingDialog> self = *this;
        if (co_await SelectLanguageAsync(*GetDataBagValue<LocalizationManager>(*this), NavigationToken) && self)
            Close(true);
    }
    // Their flows continue after the dialog has closed.
    Rows CloudRows() {
        const auto model = std::static_pointer_cast<TitleSettingDialogModel>(DataContext());
        return {Row(SettingTexts::SaveToCloud(), [model] { SaveToCloudAsync(model).FireAndForget(); }),
                Row(SettingTexts::RestoreFromCloud(), [model] { RestoreFromCloudAsync(model).FireAndForget(); })};
    }
};
REGISTER_VIEW(TitleSettingDialog, "Dialogs/TitleSettingDialog");

}  // namespace pelmora

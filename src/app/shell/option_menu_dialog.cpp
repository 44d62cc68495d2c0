#include "app/shell/option_menu_dialog.h"

#include "app/shell/option_menu_content.h"
#include "app/shell/option_rows.h"
#include "app/shell/sound_setting_dialog.h"
#include "drama/help_ids.h"
#include "drama/help_manager.h"
#include "gamemodels/game_model.h"
#include "masterdata/game_setting.h"

namespace pelmora {

class OptionMenuDialog final : public OptionMenuDialogBase<OptionMenuDialogModel, OptionMenuDialogResult> {
    void Bind(OptionMenuDialogModel& model) override {
        auto& options = *model.Game.OptionModel;
        ListOptions(*this, List(), options, &model.Game.Masters()->OptionMenuSettingMaster()->Items);
        SaveOnLeaving(*this, options);
        if (auto* help = GetDataBagValue<HelpManager>(*this))
            help->PlayHelpAsync(HelpIdGetter::HomePageOptionMenuDialogOpened, {}).FireAndForget();
    }
};
REGISTER_VIEW(OptionMenuDialog, "Dialogs/OptionMenuDialog");

}  // namespace pelmora

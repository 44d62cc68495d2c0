#include "app/dungeonpage/setting_dialog.h"

#include "app/shell/option_menu_content.h"
#include "app/shell/option_rows.h"
#include "app/shell/sound_setting_dialog.h"

namespace pelmora {

class DungeonSettingDialog final : public OptionMenuDialogBase<DungeonSettingDialogModel> {
    void Bind(DungeonSettingDialogModel& model) override {
        ListOptions(*this, List(), model.Options);
        SaveOnLeaving(*this, model.Options);
    }
};
REGISTER_VIEW(DungeonSettingDialog, "Dialogs/DungeonSettingDialog");

}  // namespace pelmora

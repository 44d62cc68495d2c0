#include "app/shell/dialog_model_factory.h"

#include "app/shell/sound_setting_dialog.h"
#include "gamemodels/game_model.h"

namespace pelmora {

// ── title and options

AnyModel DialogModelFactory::CreateSoundSetting() const {
    return std::make_shared<SoundSettingDialogModel>(Game.OptionModel);
}

// ── a run

// ── choosing a dungeon, a character, an expedition

// ── storehouse and shops

// ── memories and galleries

// ── ranch

}  // namespace pelmora

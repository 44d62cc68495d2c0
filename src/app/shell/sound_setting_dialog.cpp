#include "app/shell/sound_setting_dialog.h"

#include "engine/device.h"
#include "navigation/dialog.h"
#include "ui/game_pad_controller.h"

namespace pelmora {

void SaveOnLeaving(DialogBase& dialog, const OptionModel& options) {
    auto& scope = dialog.DataContextDisposables();
    // A failure must not keep the dialog from closing, nor the progress from being saved at the pause.
    const auto save = [&engine = dialog.Engine(), &options] { engine.Guard([&] { options.SaveClientConfig(); }); };
    scope += dialog.Closing().Subscribe(save);
    scope += dialog.Engine().Device().Paused().Subscribe([save](bool isPaused) {
        if (isPaused) save();
    });
}

class SoundSettingDialog final : public Dialog<SoundSettingDialogModel> {
    Part<engine::Selectable> _rows[2] = {{this, "bgm-row"}, {this, "se-row"}};
    Part<engine::Slider> _sliders[2] = {{this, "bgm"}, {this, "se"}};
    int _cursor = 0;

    void Bind(SoundSettingDialogModel& model) override {
        Edit(_sliders[0], model.Options.BgmVolume);
        Edit(_sliders[1], model.Options.SeVolume);
        SaveOnLeaving(*this, model.Options);

        const auto* pad = GetDataBagValue<GamePadController>(*this);
        if (!pad) return;
        using enum GamePad::DPadButtonType;
        const auto on = [&](GamePad::Button button, auto action) {
            DataContextDisposables() += pad->ButtonDown(button, *this, action);
        };
        on(Up, [this] { Select(0); });
        on(Down, [this] { Select(1); });
        on(Right, [this] { Turn(0.05f); });
        on(Left, [this] { Turn(-0.05f); });
        if (pad->IsInUse()) Select(0);
    }
    void Select(int row) {
        _cursor = row;
        Engine().Events().SetSelected(&_rows[row]->Object());
    }
    void Turn(float way) {
        if (Engine().Events().Selected() == &_rows[1 - _cursor]->Object()) _cursor = 1 - _cursor;  // by the mouse
        Select(_cursor);
        _sliders[_cursor]->SetValue(_sliders[_cursor]->Value() + way);
    }
};
REGISTER_VIEW(SoundSettingDialog, "Dialogs/SoundSettingDialog");

}  // namespace pelmora

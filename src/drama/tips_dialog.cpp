#include "drama/tips_dialog.h"

#include "navigation/dialog.h"
#include "ui/game_pad_controller.h"
#include "ui/images.h"

namespace pelmora {

class DungeonTipsDialog final : public Dialog<DungeonTipsDialogModel, std::optional<bool>> {
    Part<engine::Text> _title{this, "title"}, _description{this, "description"};
    Part<engine::Button> _suppression{this, "suppression"};
    Part<> _question{this, "question"}, _statement{this, "statement"};
    Part<engine::Toggle> _suppress{this, "suppress"};
    Part<CommonButton> _confirm{this, "confirm"}, _back{this, "back"}, _read{this, "read"};
    DateTime _readable;

    void Bind(DungeonTipsDialogModel& model) override {
        Show(_title, model.Title);
        Show(_description, model.Description);
        ShowIf(_suppression, model.IsSuppressible);
        ShowIf(_question, model.IsCancellable);
        ShowIf(_statement, !model.IsCancellable);
        // Tips may open in the middle of a fight: input is ignored at first, so that a key meant for the fight does not
        // close them unread.
        _readable = Engine().Now() + TimeSpan::FromSeconds(.5);
        const auto tick = [this] { _suppress->SetIsOn(!_suppress->IsOn()); };
        DataContextDisposables() += _suppression->Clicked().Subscribe(tick);
        // Keys and a pad first go up to the box.
        const auto agree = [this, tick] {
            if (Engine().Events().Selected() == &_suppression->Object()) return tick();
            if (Engine().Now() >= _readable) Close(_suppress->IsOn());
        };
        OnClick(_confirm, agree);
        OnClick(_read, agree);
        OnClick(_back, [this] { Close(); });
        const auto* pad = GetDataBagValue<GamePadController>(*this);
        if (!pad) return;
        const auto on = [&](GamePad::Button button, engine::Component& target, auto action) {
            DataContextDisposables() += pad->ButtonDown(button, target, action);
        };
        if (!model.IsCancellable)
            on(GamePad::ButtonType::Cancel, *_read, [this] {
                if (Engine().Now() >= _readable) Close();
            });
        on(GamePad::DPadButtonType::Up, *_suppression,
           [this] { Engine().Events().SetSelected(&_suppression->Object()); });
        on(GamePad::DPadButtonType::Down, *_suppression, [this] { Engine().Events().SetSelected(nullptr); });
    }
};
REGISTER_VIEW(DungeonTipsDialog, "Dialogs/DungeonTipsDialog");

class ImageDialog final : public Dialog<ImageDialogModel> {
    Part<engine::Text> _description{this, "description"};
    Part<engine::Image> _picture{this, "picture"};

    void Bind(ImageDialogModel& model) override {
        Show(_description, model.Description);
        SetThumbnailImage(*_picture, model.ImageId);
    }
};
REGISTER_VIEW(ImageDialog, "Dialogs/ImageDialog");

}  // namespace pelmora

#include "drama/tips_dialog.h"

#include "base/format.h"
#include "navigation/dialog.h"
#include "storage/sound_effects.h"
#include "texts/terms/dungeon_tips_dialog.h"
#include "ui/game_pad_controller.h"
#include "ui/images.h"

namespace pelmora {

namespace {
// What the player uses: the pad's button by its sign on the screen, the key, or the button on the screen. That one also
// for a pad's button whose sign is a picture; it stands beside it.
std::string NameButton(GamePad::InGameButtonType button, std::string onScreen, const GamePadController* pad) {
    if (!pad || !pad->IsInUse()) return onScreen;
    constexpr std::string_view kSigns[] = {"Ⓐ",  "Ⓑ", "Ⓧ", "Ⓨ",  "LB",
                                           "RB", "",  "",  "LT", "RT"};  // by their icons' numbers
    if (pad->ShowsIcons()) {
        const auto sign = kSigns[size_t(*GetGamePadIconNumber(button, pad->Pad.IsSwapButtons()))];
        return sign.empty() ? onScreen : std::string(sign);
    }
    const auto keys = pad->Pad.GetKeyBindings(button);
    return keys.empty() ? onScreen : Format(TermDefinition::DungeonTipsDialog::KeyFormat(), keys.front());
}

std::string NameButtons(const std::string& description, const GamePadController* pad) {
    using enum GamePad::InGameButtonType;
    using Texts = TermDefinition::DungeonTipsDialog;
    return Format(description, NameButton(InGameAttack, Texts::AttackButton(), pad),
                  NameButton(InGameItem, Texts::BasketButton(), pad), NameButton(InGameTurn, Texts::TurnButton(), pad),
                  NameButton(InGameShoot, Texts::ShootButton(), pad), NameButton(InGameMap, Texts::MapButton(), pad),
                  NameButton(InGameStep, Texts::WaitButton(), pad),
                  NameButton(InGameSkew, Texts::AutoSprintButton(), pad),
                  NameButton(InGameDash, Texts::SprintButton(), pad));
}
}  // namespace

class DungeonTipsDialog final : public Dialog<DungeonTipsDialogModel, std::optional<bool>> {
    Part<engine::Text> _title{this, "title"}, _description{this, "description"};
    Part<engine::Button> _suppression{this, "suppression"};
    Part<> _question{this, "question"}, _statement{this, "statement"};
    Part<engine::Toggle> _suppress{this, "suppress"};
    Part<CommonButton> _confirm{this, "confirm"}, _back{this, "back"}, _read{this, "read"};
    DateTime _readable;

    void AwakeInternal() override {
        Dialog::AwakeInternal();
        ShadeOverDialogs = .65625f;
    }
    void Bind(DungeonTipsDialogModel& model) override {
        _read->Sound = GetPlayList(SoundEffects::SystemCancel);
        Show(_title, model.Title);
        const auto* pad = GetDataBagValue<GamePadController>(*this);
        Show(_description, NameButtons(model.Description, pad));
        ShowIf(_suppression, model.IsSuppressible);
        ShowIf(_question, model.IsCancellable);
        ShowIf(_statement, !model.IsCancellable);
        // Tips may open in the middle of a fight: input is ignored at first, so that a key meant for the fight does not
        // close them unread.
        _readable = Engine().Now() + TimeSpan::FromSeconds(.5);
        BindSuppression();
        const auto leave = [this](std::optional<bool> answer) {
            if (Engine().Now() >= _readable) Close(answer);
        };
        const auto agree = [this, leave] {
            if (Engine().Events().Selected() == &_suppression->Object()) return _suppression->Press();
            leave(_suppress->IsOn());
        };
        OnClick(_confirm, agree);
        OnClick(_read, agree);
        OnClick(_back, [this] { Close(); });
        if (pad && !model.IsCancellable)
            DataContextDisposables() +=
                pad->ButtonDown(GamePad::ButtonType::Cancel, *_read, [leave] { leave(std::nullopt); });
    }

    // Keys and a pad go up to the box; there, confirming ticks it.
    void BindSuppression() {
        auto& scope = DataContextDisposables();
        scope += _suppression->Clicked().Subscribe([this] { _suppress->SetIsOn(!_suppress->IsOn()); });
        scope +=
            _suppress->ValueChanged().Subscribe([this](bool) { Play(*this, GetPlayList(SoundEffects::SystemSelect)); });
        const auto* pad = GetDataBagValue<GamePadController>(*this);
        if (!pad) return;
        const auto select = [&](GamePad::DPadButtonType way, engine::SceneObject* chosen) {
            scope += pad->ButtonDown(way, *_suppression, [=, this] { Engine().Events().SetSelected(chosen); });
        };
        select(GamePad::DPadButtonType::Up, &_suppression->Object());
        select(GamePad::DPadButtonType::Down, nullptr);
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

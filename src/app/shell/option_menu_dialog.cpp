#include "app/shell/option_menu_dialog.h"

#include "app/shell/change_music.h"
#include "app/shell/consent_dialogs.h"
#include "app/shell/credit_title_dialog.h"
#include "app/shell/current_dialog_group.h"
#include "app/shell/dialog_model_factory.h"
#include "app/shell/document_dialog.h"
#include "app/shell/option_menu_content.h"
#include "app/shell/social_controller.h"
#include "app/shell/sound_setting_dialog.h"
#include "app/shell/support_menu_dialog.h"
#include "drama/help_ids.h"
#include "drama/help_manager.h"
#include "engine/device.h"
#include "engine/input.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/game_model.h"
#include "gamemodels/option_model.h"
#include "masterdata/game_setting.h"
#include "masterdata/option_menu.h"
#include "platform/device_services.h"
#include "storage/musics.h"
#include "texts/term_definition.h"
#include "texts/terms/common.h"
#include "texts/terms/option_menu_dialog.h"
#include "texts/value_texts.h"

namespace pelmora {

using Common = TermDefinition::Common;
using OptionTexts = TermDefinition::OptionMenuDialog;

class OptionMenuDialog final : public OptionMenuDialogBase<OptionMenuDialogModel, OptionMenuDialogResult> {
    OptionModel& Options() const { return *ViewModel()->Game.OptionModel; }

    void Bind(OptionMenuDialogModel& model) override {
        _music = GetCurrentBgm(*this);
        Refresh();
        Put(List(), _rows);
        auto& scope = DataContextDisposables();
        for (const auto* option : {&Options().IsUseGamePad, &Options().IsSignin, &Options().SwapButtons})
            scope += option->Changed().Subscribe([this](bool) { Refresh(); });
        SaveOnLeaving(*this, *model.Game.OptionModel);
        if (auto* help = GetDataBagValue<HelpManager>(*this))
            help->PlayHelpAsync(HelpIdGetter::HomePageOptionMenuDialogOpened, {}).FireAndForget();
    }

    // Changes labels in place, which keeps scroll position and pad cursor. Only the swap row is added or removed.
    void Refresh() {
        const Rows now = CreateRows();
        if (_rows.Count() > now.size()) _rows.RemoveAt(_swapRow);
        for (size_t i = 0; i < now.size(); i++) {
            if (_rows.Count() == i || (i == _swapRow && _rows.Count() < now.size()))
                _rows.Insert(i, now[i]);
            else
                _rows[i]->Title = now[i]->Title.Value();
        }
    }

    Rows CreateRows() {
        Rows rows;
        for (const auto& item : ViewModel()->Game.Masters()->OptionMenuSettingMaster()->Items) {
            if (auto row = CreateRow(*item)) rows.push_back(std::move(row));
            if (!dynamic_cast<const OptionMenuGamepad*>(item.get())) continue;
            _swapRow = rows.size();
            if (!Options().IsUseGamePad) continue;
            const auto &first = Common::Decide(), &second = Common::Back();
            rows.push_back(Row(Options().SwapButtons ? "Ⓐ" + second + "  Ⓑ" + first : "Ⓐ" + first + "  Ⓑ" + second,
                               [this] { Options().SwapButtons = !Options().SwapButtons; }));
        }
        return rows;
    }

    // Null for sign-in without a games service, and for the opening before it has been seen.
    std::shared_ptr<OptionMenuContentModel> CreateRow(const OptionMenu& item) {
        const auto onOff = [&](bool isOn) { return TermExtensions::Format(isOn, item.Title); };
        if (dynamic_cast<const OptionMenuSoundSetting*>(&item))
            return Row(item.Title, [this] {
                pelmora::ShowAsync(GetDialogGroup(), GetDialogModels(*this).CreateSoundSetting()).FireAndForget();
            });
        if (dynamic_cast<const OptionMenuGamepad*>(&item))
            return Row(onOff(Options().IsUseGamePad), [this] { ToggleGamePad(); });
        if (dynamic_cast<const OptionMenuSocialSignin*>(&item)) {
            auto* social = GetDataBagValue<SocialController>(*this);
            if (!social || !social->IsAvailable()) return nullptr;
            return Row(onOff(social->IsSignIn()), [social] {
                social->IsSignIn() ? social->SignOutAsync().FireAndForget() : social->SignIn(true).FireAndForget();
            });
        }
        if (const auto* support = dynamic_cast<const OptionMenuSupport*>(&item))
            return Row(item.Title, [this, support] { GoOn(std::make_shared<SupportMenuDialogModel>(*support)); });
        if (const auto* guide = dynamic_cast<const OptionMenuHowToPlay*>(&item))
            return Row(item.Title, [this, guide] {
                GoOn(std::make_shared<DocumentDialogModel>(OptionTexts::HowToPlay(), guide->Items));
            });
        if (dynamic_cast<const OptionMenuLicense*>(&item))
            return Row(item.Title, [this, &item] { GoOn(CreateLicense(item.Title)); });
        if (const auto* policy = dynamic_cast<const OptionMenuPrivacyPolicy*>(&item))
            return Row(item.Title, [this, policy] { ShowPrivacy(*policy); });
        if (dynamic_cast<const OptionMenuCredit*>(&item))
            return Row(item.Title, [this] { ShowCredits(*this).FireAndForget(); });
        if (const auto* page = dynamic_cast<const OptionMenuOpenUrl*>(&item))
            return Row(item.Title, [this, page] { Engine().Device().OpenUrl(page->Url); });
        if (dynamic_cast<const OptionMenuOpening*>(&item)) {
            if (!ViewModel()->Game.DungeonModel->IsOpeningRead()) return nullptr;
            return Row(item.Title, [this] { Close(OptionMenuDialogResult::Opening); });
        }
        throw std::invalid_argument("想定外のオプションタイプです" + ShortName(typeid(item)));
    }

    void ToggleGamePad() {
        const bool isPadConnected = Engine().Input().PadCount() > 0;
        if (!isPadConnected) pelmora::ShowAsync(GetDialogGroup(), OptionTexts::GamePadNotConnected()).FireAndForget();
        Options().IsUseGamePad = isPadConnected && !Options().IsUseGamePad;
    }

    // In regions that need no consent, only the policy is opened.
    void ShowPrivacy(const OptionMenuPrivacyPolicy& policy) {
        auto& device = Engine().Device();
        if (IsRequestLocationInEeaOrUnknown(device.Region()) || !device.OpenUrl(policy.Url))
            GoOn(std::make_shared<OptOutDialogModel>(&policy));
        else
            Close();
    }

    // The title's music accompanies the credits.
    static Task<> ShowCredits(engine::Handle<OptionMenuDialog> menu) {
        ChangeMusic(*menu, GetPlayList(Musics::BgmTitle), TimeSpan::FromMilliseconds(500));
        co_await pelmora::ShowAsync(GetDialogGroup(), std::make_shared<CreditTitleDialogModel>(false));
        if (menu) ChangeMusic(*menu, menu->_music);
    }

    PlayListRef _music;  // that played when the menu opened
    RangeObservableCollection<std::shared_ptr<OptionMenuContentModel>> _rows;
    size_t _swapRow = 0;  // below the one of the game pad
};
REGISTER_VIEW(OptionMenuDialog, "Dialogs/OptionMenuDialog");

}  // namespace pelmora

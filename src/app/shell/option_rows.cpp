#include "app/shell/option_rows.h"

#include "app/shell/change_music.h"
#include "app/shell/consent_dialogs.h"
#include "app/shell/credit_title_dialog.h"
#include "app/shell/dialog_model_factory.h"
#include "app/shell/document_dialog.h"
#include "app/shell/option_menu_content.h"
#include "app/shell/option_menu_dialog.h"
#include "app/shell/social_controller.h"
#include "app/shell/sound_setting_dialog.h"
#include "app/shell/support_menu_dialog.h"
#include "engine/device.h"
#include "engine/input.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/game_model.h"
#include "masterdata/option_menu.h"
#include "platform/device_services.h"
#include "storage/musics.h"
#include "texts/terms/common.h"
#include "texts/terms/dungeon_setting_dialog.h"
#include "texts/terms/game_pad_guide_dialog.h"
#include "texts/terms/option_menu_dialog.h"
#include "texts/value_texts.h"

namespace pelmora {

namespace {

using OptionTexts = TermDefinition::OptionMenuDialog;
using DungeonSettingTexts = TermDefinition::DungeonSettingDialog;

// Where a row stands.
struct OptionPlace {
    DialogBase& Menu;
    OptionModel& Options;
    const OptionMenu* Entry;  // of the home's option menu; null in a run
    PlayListRef Music;        // that played when the menu opened

    const std::string& Title(const std::string& inRun) const { return Entry ? Entry->Title : inRun; }
    template <class T>
    const T& EntryAs() const {
        return dynamic_cast<const T&>(*Entry);
    }
};

struct OptionRow {
    std::optional<OptionMenuType> Entry;  // of the home's option menu: the row stands for it, or below it
    bool IsInRun = false;
    Property<bool> OptionModel::* Option = nullptr;      // the label follows it, and a press switches it over
    std::string (*Label)(const OptionPlace&) = nullptr;  // null: the entry's title
    void (*Press)(const OptionPlace&) = nullptr;         // what a press does in place of that
    bool (*IsShown)(const OptionPlace&) = nullptr;       // null: always
};

// ── what rows do

// The answer to every touch, key and game pad button.
void Press(const OptionRow& row, const OptionPlace& at) {
    if (row.Press) return row.Press(at);
    auto& option = at.Options.*row.Option;
    option = !option;
}

bool IsPadConnected(const OptionPlace& at) {
    return at.Menu.Engine().Input().PadCount() > 0;
}
// Without a pad the option stays, for one that comes later.
void SwitchGamePad(const OptionPlace& at) {
    if (IsPadConnected(at))
        at.Options.IsUseGamePad = !at.Options.IsUseGamePad;
    else
        ShowAsync(GetDialogGroup(), OptionTexts::GamePadNotConnected()).FireAndForget();
}

void ShowSound(const OptionPlace& at) {
    ShowAsync(GetDialogGroup(), std::make_shared<SoundSettingDialogModel>(at.Options)).FireAndForget();
}

SocialController* FindSocial(const OptionPlace& at) {
    return GetDataBagValue<SocialController>(at.Menu);
}
void SignInOrOut(const OptionPlace& at) {
    auto& social = *FindSocial(at);
    social.IsSignIn() ? social.SignOutAsync().FireAndForget() : social.SignIn(true).FireAndForget();
}

// In regions that need no consent, only the policy is opened.
void ShowPrivacy(const OptionPlace& at) {
    const auto& policy = at.EntryAs<OptionMenuPrivacyPolicy>();
    auto& device = at.Menu.Engine().Device();
    if (IsRequestLocationInEeaOrUnknown(device.Region()) || !device.OpenUrl(policy.Url))
        GoOn(at.Menu, std::make_shared<OptOutDialogModel>(&policy));
    else
        at.Menu.Close();
}

void ShowGuide(const OptionPlace& at) {
    const auto& items = at.EntryAs<OptionMenuHowToPlay>().Items;
    GoOn(at.Menu, std::make_shared<DocumentDialogModel>(OptionTexts::HowToPlay(), items));
}
void ShowSupport(const OptionPlace& at) {
    GoOn(at.Menu, std::make_shared<SupportMenuDialogModel>(at.EntryAs<OptionMenuSupport>()));
}
void ShowLicense(const OptionPlace& at) {
    GoOn(at.Menu, CreateLicense(at.Entry->Title));
}
void OpenPage(const OptionPlace& at) {
    at.Menu.Engine().Device().OpenUrl(at.EntryAs<OptionMenuOpenUrl>().Url);
}
void ReplayOpening(const OptionPlace& at) {
    dynamic_cast<ResultDialogBase<OptionMenuDialogResult>&>(at.Menu).Close(OptionMenuDialogResult::Opening);
}

// The title's music accompanies the credits.
Task<> PlayCredits(engine::Handle<DialogBase> menu, PlayListRef music) {
    ChangeMusic(*menu, GetPlayList(Musics::BgmTitle), TimeSpan::FromMilliseconds(500));
    co_await ShowAsync(GetDialogGroup(), std::make_shared<CreditTitleDialogModel>(false));
    if (menu) ChangeMusic(*menu, music);
}
void ShowCredits(const OptionPlace& at) {
    PlayCredits(at.Menu, at.Music).FireAndForget();
}

// ── what they say

std::string LabelSound(const OptionPlace& at) {
    return at.Title(DungeonSettingTexts::SoundSetting());
}
std::string LabelHand(const OptionPlace& at) {
    using Texts = DungeonSettingTexts;
    return Format(Texts::LeftHandSetting_LabelFormat(),
                  at.Options.IsLeftHanded ? Texts::LeftHandSetting_On() : Texts::LeftHandSetting_Off());
}
std::string LabelDash(const OptionPlace& at) {
    using Texts = DungeonSettingTexts;
    return Format(Texts::DashSetting_LabelFormat(),
                  at.Options.IsDashModeDisabled ? Texts::DashSetting_Off() : Texts::DashSetting_On());
}
bool HasGamePad(const OptionPlace& at) {
    return at.Options.IsUseGamePad && IsPadConnected(at);
}
std::string LabelGamePad(const OptionPlace& at) {
    return TermExtensions::Format(HasGamePad(at), at.Title(DungeonSettingTexts::UseGamePadFormat()));
}
std::string LabelButtons(const OptionPlace& at) {
    using Guide = TermDefinition::GamePadGuideDialog;
    std::string a = at.Entry ? TermDefinition::Common::Decide() : Guide::GuideText10();
    std::string b = at.Entry ? TermDefinition::Common::Back() : Guide::GuideText11();
    if (at.Options.SwapButtons) std::swap(a, b);
    return "Ⓐ" + a + ", Ⓑ" + b;
}
std::string LabelSignIn(const OptionPlace& at) {
    return TermExtensions::Format(FindSocial(at)->IsSignIn(), at.Entry->Title);
}

// ── when they are there

bool HasGamesService(const OptionPlace& at) {
    const auto* social = FindSocial(at);
    return social && social->IsAvailable();
}
bool IsOpeningRead(const OptionPlace& at) {
    return GetDialogModels(at.Menu).Game.DungeonModel->IsOpeningRead();
}

// ── the table

// A run lists its rows in this order, the home's menu in that of its entries (content/tables/game_setting.json).
std::span<const OptionRow> OptionRows() {
    using enum OptionMenuType;
    using O = OptionModel;
    static constexpr OptionRow kRows[] = {
        {.Entry = SoundSetting, .IsInRun = true, .Label = LabelSound, .Press = ShowSound},
        {.IsInRun = true, .Option = &O::IsLeftHanded, .Label = LabelHand},
        {.IsInRun = true, .Option = &O::IsDashModeDisabled, .Label = LabelDash},
        {.Entry = Gamepad, .IsInRun = true, .Option = &O::IsUseGamePad, .Label = LabelGamePad, .Press = SwitchGamePad},
        {.Entry = Gamepad, .IsInRun = true, .Option = &O::SwapButtons, .Label = LabelButtons, .IsShown = HasGamePad},
        {.Entry = SocialSignin,
         .Option = &O::IsSignin,
         .Label = LabelSignIn,
         .Press = SignInOrOut,
         .IsShown = HasGamesService},
        {.Entry = HowToPlay, .Press = ShowGuide},
        {.Entry = Support, .Press = ShowSupport},
        {.Entry = License, .Press = ShowLicense},
        {.Entry = PrivacyPolicy, .Press = ShowPrivacy},
        {.Entry = Credit, .Press = ShowCredits},
        {.Entry = OpenUrl, .Press = OpenPage},
        {.Entry = Opening, .Press = ReplayOpening, .IsShown = IsOpeningRead},
    };
    return kRows;
}

// ── the list of an open menu

struct OptionList {
    struct Line {
        const OptionRow& Row;
        OptionPlace At;
        std::shared_ptr<OptionMenuContentModel> Model;
    };
    std::vector<Line> Lines;
    RangeObservableCollection<std::shared_ptr<OptionMenuContentModel>> Shown;

    void Add(const OptionRow& row, const OptionPlace& at) {
        Lines.push_back({row, at, std::make_shared<OptionMenuContentModel>("", [&row, at] { Press(row, at); })});
    }
    void Refresh() {
        size_t i = 0;
        for (const auto& [row, at, model] : Lines) {
            const bool wasShown = i < Shown.Count() && Shown[i] == model;
            const bool isShown = !row.IsShown || row.IsShown(at);
            if (isShown) model->Title = row.Label ? row.Label(at) : at.Entry->Title;
            if (isShown && !wasShown) Shown.Insert(i, model);
            if (!isShown && wasShown) Shown.RemoveAt(i);
            i += isShown;
        }
    }
};

}  // namespace

void ListOptions(DialogBase& menu, ListView& list, OptionModel& options,
                 const std::vector<std::shared_ptr<OptionMenu>>* entries) {
    const auto lines = std::make_shared<OptionList>();
    const auto add = [&, music = GetCurrentBgm(menu)](const OptionMenu* entry) {
        bool isKnown = false;
        for (const auto& row : OptionRows()) {
            if (entry ? row.Entry != entry->Discriminator() : !row.IsInRun) continue;
            lines->Add(row, {menu, options, entry, music});
            isKnown = true;
        }
        if (isKnown) return;
        const std::string kind = ShortName(typeid(*entry)).substr(std::string_view("OptionMenu").size());
        throw std::invalid_argument("想定外のオプションタイプです" + kind);
    };
    if (entries)
        for (const auto& entry : *entries) add(entry.get());
    else
        add(nullptr);
    lines->Refresh();
    Put(list, lines->Shown);
    for (const auto& line : lines->Lines)
        if (line.Row.Option)
            menu.DataContextDisposables() +=
                (options.*line.Row.Option).Changed().Subscribe([lines](bool) { lines->Refresh(); });
    menu.DataContextDisposables() += menu.Engine().Input().PadsChanged().Subscribe([lines] { lines->Refresh(); });
}

}  // namespace pelmora

#pragma once
#include "base/record.h"

namespace pelmora {

enum class DocumentItemType : int32_t { Text = 1, Header = 2, OpenUrlButton = 3 };

// A line of the guide or of the questions and answers.
struct DocumentItem
    : Family<DocumentItemType, struct DocumentItemText, struct DocumentItemHeader, struct DocumentItemOpenUrlButton> {};

struct DocumentItemText : MemberOf<DocumentItem, DocumentItemType::Text> {
    std::string Text;
    FIELDS(Text)
};

struct DocumentItemHeader : MemberOf<DocumentItem, DocumentItemType::Header> {
    std::string Text;
    FIELDS(Text)
};

struct DocumentItemOpenUrlButton : MemberOf<DocumentItem, DocumentItemType::OpenUrlButton> {
    std::string Url;
    std::string Label;
    FIELDS(Url, Label)
};

enum class OptionMenuType : int32_t {
    SoundSetting = 2,
    SocialSignin = 3,
    Support = 5,
    Credit = 6,
    Opening = 7,
    Ending = 8,
    SelectLanguage = 9,
    OpenUrl = 12,
    HowToPlay = 13,
    License = 14,
    PrivacyPolicy = 15,
    Gamepad = 16
};

// An entry of the option menu; its kind decides what choosing it does.
struct OptionMenu
    : Family<OptionMenuType, struct OptionMenuSoundSetting, struct OptionMenuSocialSignin, struct OptionMenuSupport,
             struct OptionMenuCredit, struct OptionMenuOpening, struct OptionMenuEnding,
             struct OptionMenuSelectLanguage, struct OptionMenuOpenUrl, struct OptionMenuHowToPlay,
             struct OptionMenuLicense, struct OptionMenuPrivacyPolicy, struct OptionMenuGamepad> {
    std::string Title;
    FIELDS(Title)
};

struct OptionMenuSoundSetting : MemberOf<OptionMenu, OptionMenuType::SoundSetting> {};
struct OptionMenuSocialSignin : MemberOf<OptionMenu, OptionMenuType::SocialSignin> {};

struct OptionMenuSupport : MemberOf<OptionMenu, OptionMenuType::Support> {
    std::optional<std::vector<std::shared_ptr<DocumentItem>>> FaqItems;
    FIELDS(FaqItems)
};

struct OptionMenuCredit : MemberOf<OptionMenu, OptionMenuType::Credit> {};
struct OptionMenuOpening : MemberOf<OptionMenu, OptionMenuType::Opening> {};
struct OptionMenuEnding : MemberOf<OptionMenu, OptionMenuType::Ending> {};
struct OptionMenuSelectLanguage : MemberOf<OptionMenu, OptionMenuType::SelectLanguage> {};

struct OptionMenuOpenUrl : MemberOf<OptionMenu, OptionMenuType::OpenUrl> {
    std::string Url;
    FIELDS(Url)
};

struct OptionMenuHowToPlay : MemberOf<OptionMenu, OptionMenuType::HowToPlay> {
    std::vector<std::shared_ptr<DocumentItem>> Items;
    FIELDS(Items)
};

struct OptionMenuLicense : MemberOf<OptionMenu, OptionMenuType::License> {};

struct OptionMenuPrivacyPolicy : MemberOf<OptionMenu, OptionMenuType::PrivacyPolicy> {
    std::string Url;
    FIELDS(Url)
};

struct OptionMenuGamepad : MemberOf<OptionMenu, OptionMenuType::Gamepad> {};

}  // namespace pelmora

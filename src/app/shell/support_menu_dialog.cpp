#include "app/shell/support_menu_dialog.h"

#include "app/shell/document_dialog.h"
#include "app/shell/option_menu_content.h"
#include "base/format.h"
#include "drama/help_ids.h"
#include "drama/help_manager.h"
#include "engine/device.h"
#include "masterdata/option_menu.h"
#include "platform/app_info.h"
#include "platform/device_services.h"
#include "texts/terms/support_menu_dialog.h"

namespace pelmora {

using SupportTexts = TermDefinition::SupportMenuDialog;

class SupportMenuDialog final : public OptionMenuDialogBase<SupportMenuDialogModel> {
    void Bind(SupportMenuDialogModel& model) override {
        Rows rows;
        if (model.Support.FaqItems)
            rows.push_back(Row(SupportTexts::Faq(), [this, &model] {
                GoOn(*this, std::make_shared<DocumentDialogModel>(SupportTexts::Faq(), *model.Support.FaqItems));
            }));
        const std::pair<const std::string&, const std::string&> letters[] = {
            {SupportTexts::OpinionAndRequestButtonLabel(), SupportTexts::MailTemplate1()},
            {SupportTexts::GameRelatedProblemButtonLabel(), SupportTexts::MailTemplate2()},
            {SupportTexts::InGamePurchaseRelatedProblemButtonLabel(), SupportTexts::MailTemplate3()}};
        for (const auto& [subject, head] : letters)
            rows.push_back(Row(subject, [this, subject = subject, head = head] { SendMail(subject, head); }));
        ShowRows(rows);
    }
    // It is filled once the player has read the help.
    Task<> StartAsync(CancellationToken) override {
        auto* help = GetDataBagValue<HelpManager>(*this);
        return help ? help->PlayHelpAsync(HelpIdGetter::HomePageSupportMenuDialogOpened) : CompletedTask();
    }

    // Opens the device's mail program with a draft; the player sends it.
    void SendMail(const std::string& subject, const std::string& head) {
        auto& device = Engine().Device();
        const auto body = head + "\n\n" +
                          Format(SupportTexts::UserInfoFormat(), kProductName, kVersion, kBuildNumber, device.Model(),
                                 device.OperatingSystem());
        device.OpenUrl("mailto:" + std::string(kSupportMail) + "?subject=" + EscapeUriData(subject) +
                       "&body=" + EscapeUriData(body));
    }
};
REGISTER_VIEW(SupportMenuDialog, "Dialogs/SupportMenuDialog");

}  // namespace pelmora

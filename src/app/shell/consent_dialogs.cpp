#include "app/shell/consent_dialogs.h"

#include "engine/device.h"
#include "gamemodels/game_model.h"
#include "gamemodels/option_model.h"
#include "masterdata/game_setting.h"
#include "masterdata/option_menu.h"
#include "platform/device_services.h"
#include "texts/terms/gdpr_controller.h"
#include "texts/terms/opt_out_dialog.h"
#include "texts/value_texts.h"

namespace pelmora {

namespace {

const OptionMenuPrivacyPolicy* FindPrivacyPolicy(const MasterRepository& masters) {
    for (const auto& item : masters.OptionMenuSettingMaster()->Items)
        if (const auto* policy = dynamic_cast<const OptionMenuPrivacyPolicy*>(item.get())) return policy;
    return nullptr;
}

// Has a link to the privacy policy if the policy has an address.
template <class Model, class TResult = void>
class PrivacyDialog : public Dialog<Model, TResult> {
protected:
    void Bind(Model& model) override {
        const auto* policy = model.PrivacyPolicy;
        const bool isPublished = policy && !policy->Url.empty();
        this->ShowIf(_policy, isPublished);
        if (!isPublished) return;
        this->Show(_policy, policy->Title);
        this->OnClick(_policy, [this, policy] { this->Engine().Device().OpenUrl(policy->Url); });
    }

private:
    Part<CommonButton> _policy{this, "policy"};
};

}  // namespace

class GdprConsentRequestDialog final : public PrivacyDialog<GdprConsentRequestDialogModel, bool> {
    Part<CommonButton> _agree{this, "agree"};
    void Bind(GdprConsentRequestDialogModel& model) override {
        PrivacyDialog::Bind(model);
        CloseOn(_agree, true);
    }
};
REGISTER_VIEW(GdprConsentRequestDialog, "Dialogs/GdprConsentRequestDialog");

// Nothing in this game reports what players do. A build that does switches it here.
class OptOutDialog final : public PrivacyDialog<OptOutDialogModel> {
    Part<engine::Text> _description{this, "description"};
    Part<CommonButton> _optOut{this, "opt-out"};
    void Bind(OptOutDialogModel& model) override {
        PrivacyDialog::Bind(model);
        Show(_description, TermExtensions::Format(false, TermDefinition::OptOutDialog::DescriptionFormat()));
        EnableIf(_optOut, false);
    }
};
REGISTER_VIEW(OptOutDialog, "Dialogs/OptOutDialog");

Task<> GdprConsentRequestAsync(DialogGroupRef group, const GameModel& game) {
    const auto& options = *game.OptionModel;
    if (!IsRequestLocationInEeaOrUnknown(engine::Engine::Current().Device().Region()) || options.GetGdprAgreed())
        co_return;
    const auto model = std::make_shared<GdprConsentRequestDialogModel>(FindPrivacyPolicy(*game.Masters()));
    while (!co_await ShowAsync<bool>(group, model)) co_await ShowAsync(group, TermDefinition::GdprController::Retry());
    options.SetGdprAgreed();
}

}  // namespace pelmora

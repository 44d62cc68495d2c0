// What players are told and asked about their personal data.
#pragma once
#include "navigation/dialog_group.h"
#include "tasks/bindable.h"

namespace pelmora {

class GameModel;
struct OptionMenuPrivacyPolicy;

// Answers true when the player agrees. Without a policy there is nothing to read.
struct GdprConsentRequestDialogModel : BindableBase {
    explicit GdprConsentRequestDialogModel(const OptionMenuPrivacyPolicy* policy) : PrivacyPolicy(policy) {}
    const OptionMenuPrivacyPolicy* const PrivacyPolicy;
};

// Tells whether analytics are sent.
struct OptOutDialogModel : BindableBase {
    explicit OptOutDialogModel(const OptionMenuPrivacyPolicy* policy) : PrivacyPolicy(policy) {}
    const OptionMenuPrivacyPolicy* const PrivacyPolicy;
};

// Asks for consent until the player agrees, in regions that require it and unless it was given before. Only a build
// that collects data needs it; this one doesn't.
Task<> GdprConsentRequestAsync(DialogGroupRef group, const GameModel& game);

}  // namespace pelmora

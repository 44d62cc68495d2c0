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

// Whether the makers hear how the game is played.
struct OptOutDialogModel : BindableBase {
    explicit OptOutDialogModel(const OptionMenuPrivacyPolicy* policy) : PrivacyPolicy(policy) {}
    const OptionMenuPrivacyPolicy* const PrivacyPolicy;
};

// Asks until the player agrees, where that has to be asked and was not before. For a build that collects something;
// this one doesn't.
Task<> GdprConsentRequestAsync(DialogGroupRef group, const GameModel& game);

}  // namespace pelmora

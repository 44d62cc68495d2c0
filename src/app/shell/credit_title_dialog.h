#pragma once
#include "tasks/bindable.h"

namespace pelmora {

// The credits; the names stand in the template. In automatic mode the dialog closes after the last line; otherwise the
// player may scroll and closes it.
struct CreditTitleDialogModel : BindableBase {
    explicit CreditTitleDialogModel(bool isAutomaticOnly) : IsAutomaticOnly(isAutomaticOnly) {}
    const bool IsAutomaticOnly;
};

}  // namespace pelmora

#pragma once
#include "tasks/bindable.h"

namespace pelmora {

// Who made the game; the names stand in its template. By itself it closes after the last line, else the player may
// scroll and closes it.
struct CreditTitleDialogModel : BindableBase {
    explicit CreditTitleDialogModel(bool isAutomaticOnly) : IsAutomaticOnly(isAutomaticOnly) {}
    const bool IsAutomaticOnly;
};

}  // namespace pelmora

#pragma once
#include "navigation/dialog_group.h"

namespace pelmora {

DialogGroupRef GetDialogGroup();  // of the page that is shown; null without one

}  // namespace pelmora

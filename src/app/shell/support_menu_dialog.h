#pragma once
#include "tasks/bindable.h"

namespace pelmora {

struct OptionMenuSupport;

// Answers, and three kinds of letters to us.
struct SupportMenuDialogModel : BindableBase {
    explicit SupportMenuDialogModel(const OptionMenuSupport& support) : Support(support) {}
    const OptionMenuSupport& Support;
};

}  // namespace pelmora

#pragma once
#include "tasks/bindable.h"

namespace pelmora {

struct OptionMenuSupport;

// The FAQ, and three kinds of support mail.
struct SupportMenuDialogModel : BindableBase {
    explicit SupportMenuDialogModel(const OptionMenuSupport& support) : Support(support) {}
    const OptionMenuSupport& Support;
};

}  // namespace pelmora

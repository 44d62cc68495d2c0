#pragma once
#include <optional>
#include <string>

#include "tasks/bindable.h"

namespace pelmora {

// Asks for a line of text. It answers with what was typed (an std::optional<std::string>), or with nothing when it was
// only closed.
struct CommonInputDialogModel : BindableBase {
    CommonInputDialogModel(std::string titleText, std::string defaultText)
        : TitleText(std::move(titleText)), DefaultText(std::move(defaultText)) {}
    const std::string TitleText, DefaultText;  // the latter shows while nothing is typed
};

}  // namespace pelmora

// A row of a dialog's list that is only a text. The rows' model derives from it and adds what the row stands for:
//     struct LanguageRowModel : TextRowModel { LanguageCode Code; };
#pragma once
#include <string>

#include "tasks/bindable.h"
#include "tasks/events.h"

namespace pelmora {

struct TextRowModel : BindableBase {
    explicit TextRowModel(std::string title = {}) : Title(std::move(title)) {}
    Property<std::string> Title;
};

}  // namespace pelmora

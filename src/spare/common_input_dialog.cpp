#include "spare/common_input_dialog.h"

#include "navigation/dialog.h"

namespace pelmora {

class CommonInputDialog final : public Dialog<CommonInputDialogModel, std::optional<std::string>> {
    Part<engine::Text> _title{this, "title"}, _hint{this, "hint"};
    Part<engine::InputField> _input{this, "input"};
    Part<CommonButton> _decide{this, "decide"};
    void Bind(CommonInputDialogModel& model) override {
        Show(_title, model.TitleText);
        Show(_hint, model.DefaultText);
        OnClick(_decide, [this] { Close(_input->Text()); });
    }
};
REGISTER_VIEW(CommonInputDialog, "Dialogs/CommonInputDialog");

}  // namespace pelmora

// Menus whose rows each do something of their own:
//     ShowRows(Rows{Row(Texts::Sound(), [this] { ShowSound(); }), ...});
#pragma once
#include "app/shell/current_dialog_group.h"
#include "navigation/dialog_group.h"
#include "navigation/list_dialog.h"
#include "navigation/text_row.h"

namespace pelmora {

struct OptionMenuContentModel : TextRowModel {
    OptionMenuContentModel(std::string label, std::function<void()> selected)
        : TextRowModel(std::move(label)), SelectedAction(std::move(selected)) {}
    const std::function<void()> SelectedAction;
};

// Another dialog in place of the menu.
inline void GoOn(DialogBase& menu, AnyModel next) {
    ShowAsync(GetDialogGroup(), std::move(next)).FireAndForget();
    menu.Close();
}

template <class Model, class TResult = void>
class OptionMenuDialogBase : public ListDialog<Model, OptionMenuContentModel, TResult> {
protected:
    using Rows = std::vector<std::shared_ptr<OptionMenuContentModel>>;
    static std::shared_ptr<OptionMenuContentModel> Row(std::string label, std::function<void()> selected) {
        return std::make_shared<OptionMenuContentModel>(std::move(label), std::move(selected));
    }

private:
    void OnChosen(OptionMenuContentModel& row) override { row.SelectedAction(); }
};

}  // namespace pelmora

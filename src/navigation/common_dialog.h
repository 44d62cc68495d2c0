// The message box: a title, a text and either one button or two. Shown with the text forms of ShowAsync
// (dialog_group.h).
#pragma once
#include "navigation/common_dialog_mode.h"
#include "navigation/dialog.h"

namespace pelmora {

enum class TextAlignment : int32_t { Left = 0, Center = 1, Right = 2 };

struct CommonDialogModel : BindableBase {
    std::string Title, Description;
    CommonDialogMode Mode = CommonDialogMode::Ok;
    std::vector<std::string> ButtonLabels;  // of the close or the negative button, of the positive one; else their own
    TextAlignment Alignment = TextAlignment::Left;
};
struct DangerDialogModel : CommonDialogModel {};  // for the mode DangerCancel, which has its own template

class CommonDialog : public ResultDialogBase<bool> {
protected:
    void OnDataContextChanged() override;

private:
    void Fill(const CommonDialogModel& model);
    Part<engine::Text> _description{this, "description"};
    Part<CommonButton> _close{this, "close"}, _negative{this, "negative"}, _positive{this, "positive"};
};

}  // namespace pelmora

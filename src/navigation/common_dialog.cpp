#include "navigation/common_dialog.h"

namespace pelmora {

REGISTER_VIEW(CommonDialog, "Dialogs/CommonDialog");

class DangerDialog final : public CommonDialog {};
REGISTER_VIEW(DangerDialog, "Dialogs/DangerDialog");

void CommonDialog::OnDataContextChanged() {
    const auto* context = DataContext().get();
    const auto* model = dynamic_cast<const CommonDialogModel*>(context);
    CommonDialogModel unknown;  // stands in for a model without a dialog template
    if (context) unknown.Title = ShortName(typeid(*context));
    Fill(model ? *model : unknown);
    ResultDialogBase::OnDataContextChanged();
}

void CommonDialog::Fill(const CommonDialogModel& model) {
    const bool asks = model.Mode != CommonDialogMode::Ok;
    _close->SetIsVisible(!asks);
    _negative->SetIsVisible(asks);
    _positive->SetIsVisible(asks);
    auto& labels = model.ButtonLabels;
    if (!labels.empty()) _close->SetLabel(labels[0]), _negative->SetLabel(labels[0]);
    if (labels.size() > 1) _positive->SetLabel(labels[1]);
    DataContextDisposables() += _negative->Click().Subscribe([this](CommonView&) { Close(false); });
    DataContextDisposables() += _positive->Click().Subscribe([this](CommonView&) { Close(true); });

    if (const auto* title = Object().FindDeep("title")) Put(*title->GetComponent<engine::Text>(), model.Title);
    Put(*_description, model.Description);
    constexpr engine::TextAnchor anchors[] = {engine::TextAnchor::UpperLeft, engine::TextAnchor::UpperCenter,
                                              engine::TextAnchor::UpperRight};
    _description->Alignment = anchors[int(model.Alignment)];
}

}  // namespace pelmora

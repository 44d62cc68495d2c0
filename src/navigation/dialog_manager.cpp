#include "navigation/dialog_manager.h"

#include <algorithm>

#include "engine/graphic.h"

namespace pelmora {

std::vector<DialogBase*> DialogManager::Dialogs() const {
    std::vector<DialogBase*> all;
    for (const auto& shown : _dialogs) all.insert(all.begin(), shown.dialog);
    return all;
}

void DialogManager::OnDialogShowing(int32_t order, DialogBase& dialog) {
    const auto above =
        std::find_if(_dialogs.begin(), _dialogs.end(), [&](const auto& shown) { return shown.order > order; });
    _dialogs.insert(above, {order, &dialog});
    DimPage();
}

void DialogManager::OnDialogClosing(const DialogBase& dialog) {
    std::erase_if(_dialogs, [&](const auto& shown) { return shown.dialog == &dialog; });
    DimPage();
}

// Shades add up, so only the lowest dialog has all of its own.
void DialogManager::DimPage() const {
    for (const auto& [order, dialog] : _dialogs)
        if (auto* shade = dialog->Object().Find("shade"))
            shade->GetComponent<engine::Image>()->Tint.a =
                dialog == _dialogs.front().dialog ? 1 : dialog->ShadeOverDialogs;
}

// A dialog that may not be closed, or not yet, shields those below it. While one closes, no other does.
void DialogManager::CloseCurrent() {
    auto* dialog = CurrentDialog();
    if (!dialog || !dialog->CanCloseExternally || !dialog->IsLoaded() || dialog->IsSuspended()) return;
    if (_closing && !_closing.IsCompleted()) return;
    _closing = dialog->CloseAsync();
    _closing.FireAndForget();
}

}  // namespace pelmora

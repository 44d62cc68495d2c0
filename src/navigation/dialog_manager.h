#pragma once
#include "navigation/dialog_group.h"

namespace pelmora {

// Knows which of all dialogs is on top, and closes that one when the player wants to go back.
class DialogManager {
public:
    explicit DialogManager(const Subject<>& externallyClosed)
        : _externallyClosed(externallyClosed.Subscribe([this] { CloseCurrent(); })) {}

    // Dialogs of a higher order are above all those of a lower one. They are drawn in the main object or, if they
    // belong to the page alone, in the page object, and end with the page's token.
    DialogGroupRef Create(engine::SceneObject& mainObject, engine::SceneObject& pageObject, CancellationToken pageToken,
                          int32_t order) {
        return std::make_shared<DialogGroup>(*this, mainObject, pageObject, std::move(pageToken), order);
    }
    DialogBase* CurrentDialog() const { return _dialogs.empty() ? nullptr : _dialogs.back().dialog; }
    std::vector<DialogBase*> Dialogs() const;  // from the top

private:
    friend DialogGroup;
    struct OrderedDialog {
        int32_t order;
        DialogBase* dialog;
    };
    void OnDialogShowing(int32_t order, DialogBase& dialog);
    void OnDialogClosing(const DialogBase& dialog);
    void DimPage() const;
    void CloseCurrent();
    std::vector<OrderedDialog> _dialogs;  // from the lowest; one that closes has left
    Task<> _closing;
    Subscription _externallyClosed;
};

}  // namespace pelmora

// Shows view models as dialogs and waits for the player's answer:
//     const auto group = GetDialogGroup();
//     if (!co_await ShowAsync(group, SellDialog::Confirm(), CommonDialogMode::OkCancel)) co_return;
//     const auto price = co_await ShowAsync<int32_t>(group, std::make_shared<SellDialogModel>(item));
// The dialog is found by the model's name: a SellDialogModel is shown by Dialogs/SellDialog.
#pragma once
#include "navigation/common_dialog.h"

namespace pelmora {

struct DialogCreationOptions {
    engine::Handle<engine::SceneObject> Parent;  // what it is drawn in; else the group's own places
    bool IsMainModal = false;                    // above everything, not only above the page
    bool CanCloseExternally = true;
    std::string DialogName;
    int32_t AnimationPatternId = 0;  // the parameter "PatternId" of the dialog's animator
    CancellationToken EasingToken;   // closes the dialog as the back key does: it fades out, and the show succeeds
};

struct DialogEventArgs {
    DialogBase& Dialog;
    AnyModel DataContext;
};

class DialogManager;

// The dialogs of one page, or of one service; they end with it. Made by the dialog manager.
class DialogGroup : public std::enable_shared_from_this<DialogGroup> {
public:
    DialogGroup(DialogManager& manager, engine::SceneObject& mainObject, engine::SceneObject& pageObject,
                CancellationToken pageToken, int32_t order)
        : PageToken(std::move(pageToken)),
          _manager(manager),
          _mainObject(mainObject),
          _pageObject(pageObject),
          _order(order) {}
    const CancellationToken PageToken;

    // Ends when the dialog has closed. Cancelling the token closes it at once, and then this ends cancelled. What it
    // answers is to be asked when it starts closing.
    Task<> ShowAsync(AnyModel dataContext, CancellationToken immediate, DialogCreationOptions options,
                     std::function<void(DialogBase&)> onClosing = {});

    const Subject<const DialogEventArgs&>& DialogShowing() const { return _dialogShowing; }
    const Subject<const DialogEventArgs&>& DialogClosing() const { return _dialogClosing; }

    static std::string FilterName(std::string typeName);  // the dialog's, from its model's

private:
    DialogBase& Create(const BindableBase& dataContext, const DialogCreationOptions& options);
    DialogManager& _manager;
    engine::SceneObject &_mainObject, &_pageObject;
    int32_t _order;
    Subject<const DialogEventArgs&> _dialogShowing, _dialogClosing;
};
using DialogGroupRef = std::shared_ptr<DialogGroup>;  // null where no page is shown; a show then ends cancelled

// ── how the game shows dialogs

// What it was closed with; nothing when its dialogs answer something else.
template <class T>
T GetResult(const DialogBase& dialog) {
    const auto* answer = dynamic_cast<const IDialogResult<T>*>(&dialog);
    return answer ? answer->Result() : T{};
}

template <class T = void>
Task<T> ShowAsync(DialogGroupRef group, AnyModel dataContext, CancellationToken immediate = {},
                  DialogCreationOptions options = {}) {
    if (!group) throw Cancelled{};
    if constexpr (std::is_void_v<T>) {
        co_await group->ShowAsync(std::move(dataContext), std::move(immediate), std::move(options));
    } else {
        T answer{};
        co_await group->ShowAsync(std::move(dataContext), std::move(immediate), std::move(options),
                                  [&answer](DialogBase& dialog) { answer = GetResult<T>(dialog); });
        co_return answer;
    }
}

// Messages and questions: true when the player agreed.
Task<bool> ShowAsync(DialogGroupRef group, std::string description, CommonDialogMode mode = CommonDialogMode::Ok,
                     std::vector<std::string> buttonLabels = {}, TextAlignment alignment = TextAlignment::Left);
Task<bool> ShowAsync(DialogGroupRef group, std::string title, std::string description,
                     CommonDialogMode mode = CommonDialogMode::Ok, std::vector<std::string> buttonLabels = {},
                     TextAlignment alignment = TextAlignment::Left);

}  // namespace pelmora

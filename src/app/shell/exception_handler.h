// Tells the player of failures that nobody else takes care of, one at a time, and leads back to the title.
#pragma once
#include <deque>

#include "navigation/dialog_group.h"
#include "navigation/page_group_navigator.h"
#include "tasks/errors.h"

namespace pelmora {

class ExceptionHandler {
public:
    // The dialogs are shown in the parent, on the group.
    ExceptionHandler(PageGroupNavigator& navigator, DialogGroupRef group, engine::SceneObject& errorDialogParent);

    void Handle(std::exception_ptr error);
    void NavigateToStartup();

    // Of the suspended run and the pending result. After an unexpected error the player may delete them, since they
    // could cause it again at every start.
    std::function<bool()> HasStoredRun = [] { return false; };
    std::function<void()> DeleteStoredRun = [] {};

    // With the message for the player; nothing for cancellations, time-outs and missing resources.
    static std::optional<ApplicationException> ToApplicationException(const std::exception_ptr& error);

private:
    Task<> ShowAsync();
    PageGroupNavigator& _navigator;
    DialogGroupRef _group;
    engine::SceneObject& _parent;
    std::deque<ApplicationException> _queue;
    Subscription _unhandled;
};

struct ErrorDialogModel : BindableBase {
    std::string Description, CloseBtnLabel;
};

}  // namespace pelmora

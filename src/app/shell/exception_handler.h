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

    // A run that can still be continued, or a result that was not yet told; whoever keeps them sets these two. The
    // player is asked whether they may be the reason, and then they are deleted.
    std::function<bool()> HasStoredRun = [] { return false; };
    std::function<void()> DeleteStoredRun = [] {};

    // As the player is told of it; nothing for what is no news to him.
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

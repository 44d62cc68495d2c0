#include "app/shell/startup_navigator.h"

#include "ui/view.h"

namespace pelmora {

namespace {
class StartupTitlePage final : public PageViewBase, public INonrecyclablePage {};
}  // namespace
REGISTER_VIEW(StartupTitlePage, "Pages/StartupTitlePage");

void StartupNavigator::Initialize() {
    AddState(1, [this](CancellationToken token) {
        return RunAsync<StartupTitlePage>(
            GroupModel,
            [](StartupTitlePage& page) {
                Transition transition;
                transition.Item([&page](CancellationToken left) { return page.AwaitNavigatedTo(left); },
                                [](TransitionKey key) { return key; });
                return transition;
            },
            std::move(token));
    });
}

}  // namespace pelmora

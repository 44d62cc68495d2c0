#include "app/shell/startup_navigator.h"

#include "app/shell/main_scene.h"
#include "app/shell/startup_title_page.h"

namespace pelmora {

// The dungeon's page takes up whatever run is stored. For as long as there is no home to come from, everybody else goes
// there, too, and begins a new one.
void StartupNavigator::Initialize() {
    AddState(1, [this](CancellationToken token) {
        return RunAsync<StartupTitlePage>(
            GroupModel,
            [](StartupTitlePage& page) {
                Transition transition;
                transition.Item([&page](CancellationToken) { return page.AwaitGameStart(); },
                                [](NavigationType type) {
                                    return TransitionKey(type == NavigationType::Refresh ? "StartupTitle" : "Dungeon");
                                });
                return transition;
            },
            std::move(token));
    });
}

}  // namespace pelmora

#include "app/shell/startup_navigator.h"

#include "app/dungeonpage/dungeon_group_model.h"
#include "app/shell/startup_title_page.h"

namespace pelmora {

namespace {

TransitionKey KeyOf(NavigationType type, GameModel& game) {
    switch (type) {
        case NavigationType::Refresh:
            return TransitionKey("StartupTitle");
        case NavigationType::Dungeon:  // the default model takes up the pending result or the suspended run
            return TransitionKey("Dungeon");
        case NavigationType::Tutorial:
            return TransitionKey("Dungeon", DungeonGroupModel::CreateModelForTutorial(game));
        case NavigationType::Opening:
            return TransitionKey("Dungeon", DungeonGroupModel::CreateModelForOpening(game));
        default:
            return TransitionKey("Home");
    }
}

}  // namespace

void StartupNavigator::Initialize() {
    AddState(1, [this](CancellationToken token) {
        return RunAsync<StartupTitlePage>(
            GroupModel,
            [this](StartupTitlePage& page) {
                Transition transition;
                transition.Item([&page](CancellationToken) { return page.AwaitGameStart(); },
                                [this](NavigationType type) { return KeyOf(type, GroupModel->GameModel); });
                return transition;
            },
            std::move(token));
    });
}

}  // namespace pelmora

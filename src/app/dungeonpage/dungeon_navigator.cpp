#include "app/dungeonpage/dungeon_navigator.h"

#include "app/dungeonpage/dungeon_page.h"
#include "app/home/home_navigator.h"

namespace pelmora {

void DungeonNavigator::Initialize() {
    AddState(1, [this](CancellationToken token) {
        return RunAsync<DungeonPage>(
            GroupModel,
            [this](DungeonPage& page) {
                Transition transition;
                transition.Item([&page](CancellationToken left) { return page.AwaitReturn(left); },
                                [this](const HomeGroupModelParameter& result) { return KeyOf(result); });
                return transition;
            },
            std::move(token));
    });
}

TransitionKey DungeonNavigator::KeyOf(const HomeGroupModelParameter& result) const {
    switch (result.NavigationType) {
        case HomeGroupModelParameter::Navigation::Tutorial:
            return TransitionKey("Dungeon", DungeonGroupModel::CreateModelForTutorial(GroupModel->Game));
        case HomeGroupModelParameter::Navigation::Title:
            return TransitionKey("StartupTitle");
        default:
            return TransitionKey("Home", std::make_shared<HomeGroupModel>(GroupModel->Game, result.AdventureResult));
    }
}

}  // namespace pelmora

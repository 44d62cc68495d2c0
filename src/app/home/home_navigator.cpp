#include "app/home/home_navigator.h"

#include "app/home/home_page.h"

namespace pelmora {

namespace {

Transition HomeTransition(HomePage& page) {
    const auto& view = page.HubView();
    const auto toDungeon = [&game = page.ViewModel()->Game](const auto& request) {
        return TransitionKey("Dungeon", std::make_shared<DungeonGroupModel>(game, request));
    };
    Transition transition;
    transition.Item([&view](CancellationToken token) { return view.AwaitClickDungeonButton(token); }, toDungeon);
    transition.Item([&view](CancellationToken token) { return view.AwaitExpeditionFinished(token); }, toDungeon);
    transition.Item([&view](CancellationToken) { return view.AwaitStartUp(); },
                    [] { return TransitionKey("StartupTitle"); });
    transition.Item([&view](CancellationToken) { return view.AwaitClickRanch(); },
                    [] { return TransitionKey("Ranch"); });
    return transition;
}

}  // namespace

void HomeNavigator::Initialize() {
    AddState(1, [this](CancellationToken token) {
        return RunAsync<HomePage>(std::make_shared<HomePageModel>(*GroupModel), HomeTransition, std::move(token));
    });
}

}  // namespace pelmora

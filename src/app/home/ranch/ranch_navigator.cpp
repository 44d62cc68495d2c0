#include "app/home/ranch/ranch_navigator.h"

#include "app/home/ranch/ranch_page.h"
#include "gamemodels/gallery_model.h"

namespace pelmora {

namespace {

namespace RanchVisualState {
constexpr int Close = 0, Ranch = 1;
}

Transition RanchTransition(RanchPage& page) {
    Transition transition;
    transition.Item([&page](CancellationToken) { return page.AwaitReturn(); },
                    [] { return TransitionKey(RanchVisualState::Close); });
    transition.Item([&page](CancellationToken) { return page.AwaitPageChange(); },
                    [&game = page.ViewModel()->Game](RanchEnemyType tab) {
                        return TransitionKey("Ranch", std::make_shared<RanchGroupModel>(game, tab));
                    });
    return transition;
}

}  // namespace

RanchGroupModel::RanchGroupModel(GameModel& game) : Game(game) {
    if (game.GalleryModel->GetTamedCount() > 0 && game.GalleryModel->FavoriteMonsters().empty())
        RanchEnemyType = pelmora::RanchEnemyType::Beast;
}

void RanchNavigator::Initialize() {
    AddState(RanchVisualState::Ranch, [this](CancellationToken token) {
        return RunAsync<RanchPage>(std::make_shared<RanchPageModel>(GroupModel->Game, GroupModel->RanchEnemyType),
                                   RanchTransition, std::move(token));
    });
}

}  // namespace pelmora

#include "app/shell/startup_navigator.h"

#include "app/dungeonpage/dungeon_navigator.h"
#include "app/shell/main_scene.h"
#include "app/shell/startup_title_page.h"
#include "gamemodels/dungeon_model.h"
#include "masterdata/game_setting.h"

namespace pelmora {

namespace {

// Without a model the dungeon's page takes up whatever run is stored, else it begins one in the first dungeon. For as
// long as there is no home to come to, everybody goes there.
TransitionKey KeyOf(NavigationType type, const GameModel& game) {
    const bool hasHome = MainScene::Current()->GroupNavigator.FindItem("Home");
    switch (type) {
        case NavigationType::Refresh:
            return TransitionKey("StartupTitle");
        case NavigationType::Dungeon:
            return TransitionKey("Dungeon");
        case NavigationType::Tutorial:
        case NavigationType::Opening:  // which the dungeon's page can't show yet
            return hasHome ? TransitionKey("Dungeon", CreateTutorialDungeonGroupModel(game)) : TransitionKey("Dungeon");
        default:
            return TransitionKey(hasHome ? "Home" : "Dungeon");
    }
}

}  // namespace

std::shared_ptr<DungeonGroupModel> CreateTutorialDungeonGroupModel(const GameModel& game) {
    auto model = std::make_shared<DungeonGroupModel>();
    model->SelectedDungeonMasterId = game.DungeonModel->FindTutorialDungeonMasterId().value();
    model->SelectedCharacterMasterId = game.Masters()->DungeonSettingMaster()->TutorialCharacterMasterId;
    return model;
}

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

#include "app/dungeonpage/dungeon_navigator.h"

#include <algorithm>

#include "app/dungeonpage/dungeon_page.h"
#include "app/shell/main_scene.h"
#include "masterdata/character.h"
#include "masterdata/dungeon.h"
#include "masterdata/master_repository.h"

namespace pelmora {

std::shared_ptr<DungeonGroupModel> DungeonGroupModel::CreateModelForFirstDungeon(const MasterRepository& masters) {
    auto model = std::make_shared<DungeonGroupModel>();
    const auto& dungeons = masters.Dungeons();
    const auto first = std::ranges::find(dungeons, DungeonType::Normal, &DungeonMaster::DungeonType);
    model->SelectedDungeonMasterId = first->Id;
    model->SelectedCharacterMasterId = masters.Characters().at(0).Id;
    return model;
}

void DungeonNavigator::Initialize() {
    AddState(1, [this](CancellationToken token) {
        auto& scene = *MainScene::Current();
        auto model = std::make_shared<DungeonPageModel>();
        model->SelectedDungeonMasterId = GroupModel->SelectedDungeonMasterId;
        model->SelectedCharacterMasterId = GroupModel->SelectedCharacterMasterId;
        model->SelectedFloorNumber = GroupModel->SelectedFloorNumber;
        model->PlayerLevel = GroupModel->PlayerLevel;
        model->OptionModel = &scene.GameModel.OptionModel;
        model->HelpManager = &scene.HelpManager();
        model->DramaManager = &scene.DramaManager();
        model->DungeonModel = scene.GameModel.DungeonModel;
        model->Seed = scene.Seed;
        return RunAsync<DungeonPage>(
            model,
            [](DungeonPage& page) {
                Transition transition;
                transition.Item([&page](CancellationToken left) { return page.AwaitReturn(left); },
                                [] { return TransitionKey("StartupTitle"); });
                return transition;
            },
            std::move(token));
    });
}

}  // namespace pelmora

#include "app/dungeonpage/dungeon_navigator.h"

#include <algorithm>

#include "app/dungeonpage/dungeon_page.h"
#include "app/shell/main_scene.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/item_model.h"
#include "masterdata/character.h"
#include "masterdata/dungeon.h"
#include "masterdata/item.h"
#include "masterdata/master_repository.h"

namespace pelmora {

namespace {
void StoreBaggage(ItemModel& items) {
    auto all = items.StorehouseItems().Items();
    const auto baggage = items.BaggageItems().Items();
    if (baggage.empty()) return;
    all.insert(all.end(), baggage.begin(), baggage.end());
    items.ResetItems(all, {}, {});
    items.Sort(ItemStorageType::Storehouse);

    all = items.StorehouseItems().Items();
    std::ranges::stable_sort(all, std::greater(),
                             [](const Item& item) { return item.ItemMaster()->GetSellingPrice(item.Value); });
    std::vector<int32_t> sold;
    for (size_t i = size_t(items.StorehouseCapacity()); i < all.size(); i++) sold.push_back(all[i].Id);
    if (!sold.empty()) items.SellItem(sold);
}
}  // namespace

std::shared_ptr<DungeonGroupModel> DungeonGroupModel::CreateModelForFirstDungeon(GameModel& game) {
    if (!game.DungeonModel->HasStoredRun()) game.ChangeTogether([&] { StoreBaggage(*game.ItemModel); });
    const auto& masters = *game.Masters();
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
        model->DungeonModel = scene.GameModel.DungeonModel;
        const auto& items = *scene.GameModel.ItemModel;
        model->BaggageItems = items.BaggageItems().Items();
        for (const auto& item : items.EquippedItems()) model->EquippedItemIds.push_back(item.Id);
        model->EquippedHeadgear = items.GetEquippedHeadgear(model->SelectedCharacterMasterId);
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

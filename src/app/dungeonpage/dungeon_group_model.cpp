#include "app/dungeonpage/dungeon_group_model.h"

#include "base/format_exception.h"
#include "base/serializer.h"
#include "dungeon/core/run/dungeon_page_model.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/game_model.h"
#include "gamemodels/item_model.h"
#include "masterdata/game_setting.h"

namespace pelmora {

DungeonGroupModel::DungeonGroupModel(GameModel& game, const DungeonGroupModelParameter& parameter)
    : Game(game),
      Mode(parameter.ExecMode),
      SelectedDungeonMasterId(parameter.DungeonMasterId),
      SelectedCharacterMasterId(parameter.CharacterMasterId),
      SelectedFloorNumber(parameter.SelectedFloorNumber),
      PlayerLevel(parameter.PlayerLevel),
      AdventureResult(parameter.AdventureResult) {
    if (Mode != ExecMode::DungeonReplayFromJson) return;
    DungeonReplayData =
        DeserializeFromBytes<pelmora::DungeonReplayData>(JsonSerializerFactory(), parameter.DungeonReplayDataJson);
    if (!DungeonReplayData) throw FormatException("the text holds no replay");
}
DungeonGroupModel::DungeonGroupModel(GameModel& game, pelmora::ExpeditionResult result)
    : Game(game), Mode(ExecMode::Expedition), ExpeditionResult(std::move(result)) {}

std::shared_ptr<DungeonGroupModel> DungeonGroupModel::CreateModelForOpening(GameModel& game) {
    return std::make_shared<DungeonGroupModel>(game, DungeonGroupModelParameter(ExecMode::Opening));
}
std::shared_ptr<DungeonGroupModel> DungeonGroupModel::CreateModelForTutorial(GameModel& game) {
    const int32_t dungeon = game.DungeonModel->FindTutorialDungeonMasterId().value();
    const int32_t character = game.Masters()->DungeonSettingMaster()->TutorialCharacterMasterId;
    return std::make_shared<DungeonGroupModel>(game, DungeonGroupModelParameter(dungeon, character, 1, 1));
}

std::shared_ptr<DungeonPageModel> DungeonGroupModel::GetDungeon() const {
    auto model = std::make_shared<DungeonPageModel>();
    model->SelectedDungeonMasterId = SelectedDungeonMasterId;
    model->SelectedCharacterMasterId = SelectedCharacterMasterId;
    model->SelectedFloorNumber = SelectedFloorNumber;
    model->PlayerLevel = PlayerLevel;
    model->OptionModel = Game.OptionModel.get();
    model->DungeonModel = Game.DungeonModel;
    const auto& items = *Game.ItemModel;
    if (!Game.DungeonModel->IsBaggageLeftAtHome(SelectedDungeonMasterId)) {
        model->BaggageItems = items.BaggageItems().Items();
        for (const auto& item : items.EquippedItems()) model->EquippedItemIds.push_back(item.Id);
    }
    model->EquippedHeadgear = items.GetEquippedHeadgear(SelectedCharacterMasterId);
    return model;
}

}  // namespace pelmora

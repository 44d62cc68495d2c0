#include "gamemodels/item_model.h"

namespace pelmora {

ItemModel::ItemModel(GameModel& parent) : ChildModelBase(parent) {}

void ItemModel::AddMedal(int32_t) {}
int32_t ItemModel::GetMaxItemId() const {
    return 0;
}
void ItemModel::AddStorehouseItems(const std::vector<RewardItem>&) {}
void ItemModel::ResetItems(std::vector<Item>, std::vector<Item>, const std::vector<int32_t>&) {}
void ItemModel::MovePlayerBaggageFromDungeonToHome(const std::vector<int32_t>&, const std::vector<Item>&) {}

}  // namespace pelmora

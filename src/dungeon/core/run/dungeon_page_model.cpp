#include "dungeon/core/run/dungeon_page_model.h"

#include "gamemodels/dungeon_model.h"
#include "gamemodels/gallery_model.h"
#include "gamemodels/game_model.h"
#include "gamemodels/item_model.h"

namespace pelmora {

void DungeonPageModel::OnBaggageTakenIn() const {
    if (!DungeonModel) return;
    auto& items = *DungeonModel->Parent.ItemModel;
    if (items.BaggageItems().Count() > 0) items.ResetItems(items.StorehouseItems().Items(), {}, {});
}
bool DungeonPageModel::IsOpeningRead() const {
    return DungeonModel && DungeonModel->IsOpeningRead();
}
void DungeonPageModel::SetOpeningRead() const {
    if (DungeonModel) DungeonModel->SetOpeningRead();
}
bool DungeonPageModel::IsTamedEnemy(int32_t enemyId) const {
    return DungeonModel && DungeonModel->Parent.GalleryModel->IsTamedEnemy(enemyId);
}

bool DungeonPageModel::SaveAdventureResult(const DungeonResult& result, const DungeonResultData& data) const {
    auto& home = DungeonModel->Parent;
    bool isRanked = false;
    home.ChangeTogether([&] {
        home.ItemModel->MovePlayerBaggageFromDungeonToHome(result.EquippedItemIds, result.BaggageItems);
        home.GalleryModel->AddGalleryAchievements(data.GalleryAchievements);
        home.GalleryModel->AddTotalDungeonPlayTimeSeconds(data.ElapsedTime);
        isRanked = DungeonModel->AddAdventureResult(result.AdventureResult);
    });
    return isRanked;
}

}  // namespace pelmora

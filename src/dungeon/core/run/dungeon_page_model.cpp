#include "dungeon/core/run/dungeon_page_model.h"

#include "gamemodels/dungeon_model.h"
#include "gamemodels/gallery_model.h"
#include "gamemodels/game_model.h"
#include "gamemodels/item_model.h"
#include "masterdata/gift.h"

namespace pelmora {

void DungeonPageModel::OnBaggageTakenIn() const {
    if (!DungeonModel || DungeonModel->IsBaggageLeftAtHome(SelectedDungeonMasterId)) return;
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

SavedAdventureResult DungeonPageModel::SaveAdventureResult(const DungeonResult& result,
                                                           const DungeonResultData& data) const {
    auto& runs = *DungeonModel;
    auto& home = runs.Parent;
    const auto& dungeon = *home.Masters()->GetDungeon(data.DungeonId);
    SavedAdventureResult saved;
    home.ChangeTogether([&] {
        if (runs.IsBaggageLeftAtHome(dungeon.Id))
            home.ItemModel->MovePlayerBaggageFromDungeonToStorehouse(result.BaggageItems);
        else
            home.ItemModel->MovePlayerBaggageFromDungeonToHome(result.EquippedItemIds, result.BaggageItems);
        home.GalleryModel->AddGalleryAchievements(data.GalleryAchievements);
        home.GalleryModel->AddTotalDungeonPlayTimeSeconds(data.ElapsedTime);
        saved.IsRanked = runs.AddAdventureResult(result.AdventureResult);
        if (data.ResultType != DungeonResultType::GameClear) return;

        // The last floor's reward is still unopened when the game was killed during the clear sequence.
        if (const auto* gift = runs.GetDungeonReward(data.PlayerCharacterMasterId, dungeon.Id, data.FloorNumber)) {
            runs.OpenDungeonReward(gift->Id);
            saved.Gifts.push_back(gift);
        }
        const auto& target = dungeon.TimeAttackInfo;
        if (saved.IsRanked && dungeon.IsTimeAttack() && target && data.ElapsedTime <= target->TargetSeconds &&
            !runs.IsAchievedTimeAttack()) {
            runs.OpenTimeAttackReward(target->GiftMaster()->Id);
            saved.Gifts.push_back(target->GiftMaster());
        }
    });
    return saved;
}

}  // namespace pelmora

#include "app/home/home_page_model.h"

#include <algorithm>

#include "app/home/home_navigator.h"
#include "gamemodels/character_model.h"
#include "gamemodels/dungeon_model.h"
#include "gamemodels/gallery_model.h"
#include "gamemodels/home_model.h"
#include "gamemodels/item_model.h"
#include "gamemodels/shop_model.h"
#include "masterdata/character.h"
#include "masterdata/game_setting.h"
#include "masterdata/item.h"

namespace pelmora {

HomePageModel::HomePageModel(const HomeGroupModel& group)
    : Game(group.Game), LatestAdventureResult(group.LatestAdventureResult) {}

void HomePageModel::OnFirstAttaching() {
    DisposeOnDetachingBindableBase::OnFirstAttaching();
    const auto follow = [this](auto& property, const auto& changed, auto read) {
        property = read();
        Disposables() += changed.Subscribe([&property, read](const auto&...) { property = read(); });
    };
    const auto& items = *Game.ItemModel;
    const auto& shop = *Game.ShopModel;
    const auto& dungeons = *Game.DungeonModel;
    const auto& trophy = Game.HomeModel->IsAcquiredTrophy();
    follow(Gold, items.Gold().Changed(), [&items] { return items.Gold().Item(); });
    follow(IsNewSellingItem, shop.SellingItemChanged(), [&shop] {
        return std::ranges::any_of(shop.SellingItems(), [&](const auto* row) { return shop.IsNew(*row); });
    });
    follow(IsNewDungeonItem, dungeons.UnlockedChanged(), [&dungeons] {
        return std::ranges::any_of(dungeons.GetDungeonItems(),
                                   [&](const auto* row) { return dungeons.IsNew(row->Id); });
    });
    follow(CanAcquisitionBread, items.CanAcquisitionBreadChanged(), [&items] { return items.CanAcquisitionBread(); });
    follow(IsAcquiredTrophy, trophy.Changed(), [&trophy] { return trophy.Item(); });
}

const CharacterMaster& HomePageModel::LatestSelectedCharacterMaster() const {
    return *Game.Masters()->GetCharacter(Game.CharacterModel->LatestSelectedCharacterId());
}

int32_t HomePageModel::LatestEquippedHeadgearId() const {
    const auto* headgear = Game.ItemModel->GetEquippedHeadgear(LatestSelectedCharacterMaster().Id);
    return headgear ? headgear->Id : 0;
}

bool HomePageModel::StorehouseIsFull() const {
    return int32_t(Game.ItemModel->StorehouseItems().Count()) >= Game.ItemModel->StorehouseCapacity();
}

std::optional<int32_t> HomePageModel::TakeNewCharacterId() const {
    auto& characters = *Game.CharacterModel;
    const auto id = characters.GetNewCharacterId();
    if (id) characters.SetDisplayedNewCharacter(*id);
    return id;
}

std::vector<const HomeAchievement*> HomePageModel::GetAchievableEnemyCollectionBookAchievements() const {
    const int32_t defeated = Game.GalleryModel->GetDefeatedEnemyTotalCount();
    std::vector<const HomeAchievement*> earned;
    for (const auto& achievement : Game.Masters()->GallerySettingMaster()->Achievements)
        if (achievement.Count <= defeated) earned.push_back(&achievement);
    return earned;
}

}  // namespace pelmora

#include "gamemodels/shop_model.h"

#include <algorithm>

#include "gamemodels/character_model.h"
#include "gamemodels/game_model.h"
#include "gamemodels/item_model.h"
#include "gamemodels/product_model.h"
#include "masterdata/character.h"
#include "masterdata/item.h"
#include "masterdata/shop.h"

namespace pelmora {

// Follows the progress, because a purchase that could not be saved is taken back there.
ShopModel::ShopModel(GameModel& parent) : ChildModelBase(parent) {
    const auto notify = [this](const auto&) { _sellingItemChanged.OnNext(); };
    _scope += Repository().PurchasedShopMasterIds.Changed().Subscribe(notify);
    _scope += Repository().ShopLineupIds.Changed().Subscribe(notify);
}

std::vector<const ShopMaster*> ShopModel::SellingItems() const {
    std::vector<const ShopMaster*> rows;
    const auto isUnlocked = [&](const ShopMaster& row) {
        if (!row.UnlockCondition || !dynamic_cast<const ShopMasterGold*>(&row)) return true;
        const auto* record = Repository().DungeonRecords.TryGetItem(row.UnlockCondition->DungeonMasterId);
        return record && record->AchievedCount >= row.UnlockCondition->Count;
    };
    for (const auto& row : Masters().Shops())
        if (isUnlocked(*row) && IsAvailablePurchase(*row)) rows.push_back(row.get());
    return rows;
}
bool ShopModel::IsAvailablePurchase(const ShopMaster& master) const {
    if (master.SellingType == SellingType::Anytime) return true;
    if (Repository().PurchasedShopMasterIds.TryGetItem(master.Id)) return false;
    // Headgear may have been won.
    return !std::ranges::count(Parent.ItemModel->GetHeadgearItemsForAllCharacters(), master.Item.ItemMaster());
}
bool ShopModel::IsNew(const ShopMaster& master) const {
    const auto& seen = Repository().ShopLineupIds;
    return seen.Count() > 0 && !seen.TryGetItem(master.Id);
}
void ShopModel::UpdateLineup() {
    std::vector<Id> ids;
    for (const auto* row : SellingItems()) ids.push_back({row->Id});
    Change({SyncDifferenceItem::Reset(&SyncRepository::ShopLineupIds, std::move(ids))});
}

bool ShopModel::CanEquipShopItem(const ShopMaster& master) const {
    const auto* character = Parent.ItemModel->TryGetCharacterMaster(master.Item.ItemMasterId);
    return character && Parent.CharacterModel->IsUnlocked(character->Id);
}
bool ShopModel::CanBuyItem(int32_t characterMasterId, const ItemMaster& itemMaster) const {
    return !ItemModel::TakesPlace(itemMaster.Type) || !Parent.ItemModel->IsBaggageFull(characterMasterId);
}
bool ShopModel::BuyItem(const ShopMaster& master) {
    if (const auto* product = master.GetProductMaster()) return Parent.ProductModel->BuyItem(*product);
    return Parent.ProductModel->Payment(master.GetPrice().get(), [&] { Purchase(master); });
}
void ShopModel::Purchase(const ShopMaster& master) {
    Parent.ItemModel->AddBaggageItems({master.Item},
                                      {SyncDifferenceItem::Add(&SyncRepository::PurchasedShopMasterIds, {master.Id})});
}

}  // namespace pelmora

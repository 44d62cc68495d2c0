// Resolves the ids in records to their rows.
#include "masterdata/ability_type.h"
#include "masterdata/master_repository.h"
#include "masterdata/master_tables.h"
#include "masterdata/status_type.h"

namespace pelmora {

namespace {

template <class Row>
std::vector<const Row*> Rows(const MasterRepository* masters, const std::vector<int32_t>& ids,
                             const Row* (MasterRepository::*get)(std::optional<int32_t>) const) {
    std::vector<const Row*> rows;
    for (const int32_t id : ids) rows.push_back((masters->*get)(id));
    return rows;
}

}  // namespace

const DungeonMaster* UnlockConditionDungeon::DungeonMaster() const {
    return _masters->GetDungeon(DungeonMasterId);
}
const ExpeditionMaster* UnlockConditionExpedition::ExpeditionMaster() const {
    return _masters->GetExpedition(ExpeditionMasterId);
}
const ProductMaster* UnlockConditionPaid::ProductMaster() const {
    return _masters->GetProduct(ProductMasterId);
}
const ProductMaster* GetUnlockingForProductMaster(const UnlockCondition* condition) {
    const auto* paid = dynamic_cast<const UnlockConditionPaid*>(condition);
    return paid ? paid->ProductMaster() : nullptr;
}

const ItemMaster* RewardItem::ItemMaster() const {
    return _masters->GetItem(ItemMasterId);
}
const ItemMaster* ItemLotteryItem::ItemMaster() const {
    return _masters->GetItem(ItemMasterId);
}
const ItemMaster* ItemLottery::GetItemMaster() const {
    if (const auto* reward = dynamic_cast<const ItemLotteryReward*>(this)) return reward->RewardItem.ItemMaster();
    return static_cast<const ItemLotteryItem&>(*this).ItemMaster();
}

const GiftMaster* GiftForEachCharacter::GiftMaster() const {
    return _masters->GetGift(GiftMasterId);
}
const GiftMaster* GalleryReward::GiftMaster() const {
    return _masters->GetGift(GiftMasterId);
}
const GiftMaster* TimeAttackInfo::GiftMaster() const {
    return _masters->GetGift(GiftMasterId);
}
const GiftMaster* DungeonReward::GiftMaster() const {
    return _masters->GetGift(GiftMasterId);
}
const ItemMaster* DropCrystal::ItemMaster() const {
    return _masters->GetItem(ItemMasterId);
}
const FloorMaster* DungeonMaster::FloorMaster() const {
    return _masters->GetFloor(FloorId);
}
const HelpMaster* DungeonMaster::NewAdditionHelpMaster() const {
    return _masters->GetHelp(NewAdditionHelpId);
}
const DungeonMaster* EnemyMaster::DropItemTableDungeonMaster() const {
    return _masters->GetDungeon(DropItemTableDungeonMasterId);
}

const FixedFloorMaster* FloorSettingMaster::FixedFloorMaster() const {
    return FixedFloorId ? _masters->GetFixedFloor(FixedFloorId) : nullptr;  // the default setting has no _masters
}
std::vector<const ItemMaster*> FloorSettingMaster::ItemMasters() const {
    return Rows(_masters, ItemMasterIds, &MasterRepository::GetItem);
}
const EnemyMaster* FloorEnemyMaster::EnemyMaster() const {
    return _masters->GetEnemy(EnemyId);
}
const ItemMaster* FloorItemMaster::ItemMaster() const {
    return _masters->GetItem(ItemId);
}

std::vector<const ItemMaster*> CharacterMaster::HeadgearItemMasters() const {
    return Rows(_masters, HeadgearItemIds, &MasterRepository::GetItem);
}
std::vector<const EnemyMaster*> GalleryMasterEnemy::EnemyMasters() const {
    return Rows(_masters, EnemyMasterIds, &MasterRepository::GetEnemy);
}
const TipsMaster* HelpMaster::TipsMaster() const {
    return _masters->GetTips(TipsMasterId);
}

const ItemMaster* GameSettingMasterDungeon::BreadItemMaster() const {
    return _masters->GetItem(BreadMasterId);
}
const ItemMaster* GameSettingMasterDungeon::RottenFoodItemMaster() const {
    return _masters->GetItem(RottenFoodItemMasterId);
}
std::vector<const EnemyMaster*> GameSettingMasterDungeon::ExtraEnemyMaster() const {
    return Rows(_masters, ExtraEnemyMasterIdsForDevilWand, &MasterRepository::GetEnemy);
}
const DungeonMaster* GameSettingMasterDungeon::EnemyDropItemDungeonMaster() const {
    return _masters->GetDungeon(EnemyDropItemDungeonMasterId);
}
std::vector<const GiftMaster*> GameSettingMasterGifts::StartingGiftMaster() const {
    return Rows(_masters, OneTimeGiftMasterIds, &MasterRepository::GetGift);
}
const GiftMaster* GameSettingMasterGifts::DailyGiftMaster() const {
    return _masters->GetGift(DailyGiftMasterId);
}

// A medal row costs what its product costs; a gold row has a product or a price of its own.
const ProductMaster* ShopMasterMedal::ProductMaster() const {
    return _masters->GetProduct(ProductMasterId);
}
const ProductMaster* ShopMasterGoldItemProduct::ProductMaster() const {
    return _masters->GetProduct(ProductMasterId);
}
const ProductMaster* ShopMaster::GetProductMaster() const {
    if (const auto* medal = dynamic_cast<const ShopMasterMedal*>(this)) return medal->ProductMaster();
    const auto* product =
        dynamic_cast<const ShopMasterGoldItemProduct*>(static_cast<const ShopMasterGold&>(*this).GoldItem.get());
    return product ? product->ProductMaster() : nullptr;
}
std::shared_ptr<const Price> ShopMaster::GetPrice() const {
    if (const auto* product = GetProductMaster()) return product->Price;
    const auto price = std::make_shared<PriceGold>();
    price->Value = dynamic_cast<const ShopMasterGoldItemNormal&>(*dynamic_cast<const ShopMasterGold&>(*this).GoldItem)
                       .SellingPrice;
    return price;
}
int32_t Price::Value() const {
    if (const auto* medal = dynamic_cast<const PriceMedal*>(this)) return medal->Value;
    return static_cast<const PriceGold&>(*this).Value;
}
int32_t ExpeditionMaster::RequiredTicketCount() const {
    const auto* ticket = dynamic_cast<const RequiredItemTicket*>(RequiredItem.get());
    return ticket ? ticket->TicketCount : 0;
}

namespace {

// Both lists of abilities stand in the order of the races.
std::optional<AbilityType> OfRace(AbilityType first, EnemyType race) {
    if (race < EnemyType::Beast || race > EnemyType::Devil) return {};
    return AbilityType(int32_t(first) + int32_t(race) - int32_t(EnemyType::Beast));
}

}  // namespace

std::optional<AbilityType> GetEnemyKillerAbilityType(EnemyType race) {
    return OfRace(AbilityType::BeastKiller, race);
}
std::optional<AbilityType> GetEnemyProtectorAbilityType(EnemyType race) {
    return OfRace(AbilityType::BeastProtector, race);
}

std::optional<AbilityType> ToGuardAbilityType(StatusType status) {
    switch (status) {
        case StatusType::DeepSleep:
            return AbilityType::NoEffectStatusDeepSleep;
        case StatusType::Blindness:
            return AbilityType::NoEffectStatusBlindness;
        case StatusType::Confusion:
            return AbilityType::NoEffectStatusConfusion;
        case StatusType::DoubleSpeed:
            return AbilityType::NoEffectStatusDoubleSpeed;
        case StatusType::HalfSpeed:
            return AbilityType::NoEffectStatusHalfSpeed;
        case StatusType::Seal:
            return AbilityType::NoEffectStatusSeal;
        case StatusType::PersistentPoison:
            return AbilityType::NoEffectPoison;
        case StatusType::Shadowbind:
            return AbilityType::NoEffectStatusShadowbind;
        case StatusType::TimeBomb:
            return AbilityType::NoEffectStatusTimeBomb;
        case StatusType::EnemyCaptureSuccessRateUp:
            return AbilityType::NoEffectEnemyCaptureSuccessRateUp;
        default:
            return {};
    }
}

}  // namespace pelmora

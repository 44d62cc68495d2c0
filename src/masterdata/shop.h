#pragma once
#include "base/record.h"
#include "masterdata/condition.h"

namespace pelmora {

struct CharacterMaster;
struct ShopMaster;

enum class SellingType : int32_t { Anytime = 0, JustOnce = 1 };

enum class PriceType : int32_t { Gold = 1, Medal = 2 };

struct Price : Family<PriceType, struct PriceGold, struct PriceMedal> {
    int32_t Value() const;
};

struct PriceGold : MemberOf<Price, PriceType::Gold> {
    int32_t Value = 0;
    FIELDS(Value)
};

struct PriceMedal : MemberOf<Price, PriceType::Medal> {
    int32_t Value = 0;
    FIELDS(Value)
};

// Something with a price: what unlocks a character, a dungeon or an expedition, or a shop's goods.
struct ProductMaster {
    int32_t Id = 0;
    std::string Name;
    std::shared_ptr<pelmora::Price> Price;
    std::string Description;
    std::string Memo;
    FIELDS(Id, Name, Price, Description, Memo)

    // What it unlocks or whose goods it is: one of them, set by the repository.
    const pelmora::CharacterMaster* CharacterMaster = nullptr;
    const pelmora::DungeonMaster* DungeonMaster = nullptr;
    const pelmora::ExpeditionMaster* ExpeditionMaster = nullptr;
    const pelmora::ShopMaster* ShopMaster = nullptr;
};

enum class ShopMasterGoldItemType : int32_t { Normal = 0, Product = 1 };

// What a row of the gold shop costs: gold, or a product with its own price.
struct ShopMasterGoldItem
    : Family<ShopMasterGoldItemType, struct ShopMasterGoldItemNormal, struct ShopMasterGoldItemProduct> {};

struct ShopMasterGoldItemNormal : MemberOf<ShopMasterGoldItem, ShopMasterGoldItemType::Normal> {
    int32_t SellingPrice = 0;
    FIELDS(SellingPrice)
};

struct ShopMasterGoldItemProduct : MemberOf<ShopMasterGoldItem, ShopMasterGoldItemType::Product> {
    int32_t ProductMasterId = 0;
    FIELDS(ProductMasterId)
    MASTERS
    const pelmora::ProductMaster* ProductMaster() const;
};

enum class ShopMasterType : int32_t { Gold = 0, Medal = 1 };

// A row of one of the two shops.
struct ShopMaster : Family<ShopMasterType, struct ShopMasterGold, struct ShopMasterMedal> {
    int32_t Id = 0;
    int32_t Order = 0;
    RewardItem Item;
    pelmora::SellingType SellingType{};
    std::optional<UnlockConditionDungeon> UnlockCondition;
    std::string Memo;
    FIELDS(Id, Order, Item, SellingType, UnlockCondition, Memo)
    REQUIRED(Item)
    std::shared_ptr<const Price> GetPrice() const;
    const ProductMaster* GetProductMaster() const;  // null: the row has a price of its own
};

struct ShopMasterGold : MemberOf<ShopMaster, ShopMasterType::Gold> {
    std::shared_ptr<ShopMasterGoldItem> GoldItem;
    FIELDS(GoldItem)
    REQUIRED(Item, GoldItem)
};

struct ShopMasterMedal : MemberOf<ShopMaster, ShopMasterType::Medal> {
    int32_t ProductMasterId = 0;
    FIELDS(ProductMasterId)
    MASTERS
    const pelmora::ProductMaster* ProductMaster() const;
};

}  // namespace pelmora

#pragma once
#include "base/record.h"
#include "masterdata/item_category.h"

namespace pelmora {

enum class AbilityType : int32_t;  // ability_type.h

struct Ability {
    AbilityType Id{};
    int32_t Value = 0;
    FIELDS(Id, Value)
};

struct BonusAbilityLotteryItem {
    pelmora::Ability Ability;
    int32_t Probability = 0;  // per ten thousand; what is missing is the chance of none
    FIELDS(Ability, Probability)
    REQUIRED(Ability)
};

struct BonusAbilityLotteryTable {
    int32_t Rank = 0;
    std::vector<BonusAbilityLotteryItem> Items;
    FIELDS(Rank, Items)
    REQUIRED(Items)
};

// The bonus abilities that items of a category can carry, by rank.
struct BonusAbilityLotteryMaster {
    ItemCategoryType Type{};
    std::vector<BonusAbilityLotteryTable> LotteryTables;
    FIELDS(Type, LotteryTables)
    REQUIRED(LotteryTables)
};
inline ItemCategoryType IdentityOf(const BonusAbilityLotteryMaster& lottery) {
    return lottery.Type;
}

struct BonusAbilityRankLotteryItem {
    int32_t Value = 0;        // added to the item's rank
    int32_t Probability = 0;  // percent; what is missing is the chance of 0
    FIELDS(Value, Probability)
};

// How far above its rank an item's bonus ability may lie on a band of floors.
struct BonusAbilityRankLotteryTable {
    int32_t MaxFloor = 0;  // how many floors the band covers
    std::vector<BonusAbilityRankLotteryItem> Items;
    FIELDS(MaxFloor, Items)
    REQUIRED(Items)
};

}  // namespace pelmora

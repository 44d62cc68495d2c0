#pragma once
#include "base/record.h"
#include "masterdata/ability.h"
#include "masterdata/condition.h"
#include "masterdata/item_category.h"
#include "masterdata/skill.h"

namespace pelmora {

struct ItemMaster {
    int32_t Id = 0;
    int32_t Rank = 0;
    std::string Name;
    std::string Description;
    std::optional<int32_t> OrderInternal;
    ItemCategoryType Type{};
    std::optional<pelmora::Skill> Skill;
    std::vector<Ability> Abilities;
    int32_t Strength = 0;
    int32_t StrengthUpgradeUpperLimit = 0;
    int32_t MinUsageCount = 0;
    int32_t MaxUsageCount = 0;
    int32_t BaseSellingPrice = 0;
    int32_t CorrectionSellingPrice = 0;
    std::optional<bool> IsDisableSaleInternal;
    std::optional<bool> CannotLoseInternal;
    int32_t ImageId = 0;
    std::string Memo;
    FIELDS(Id, Rank, Name, Description, OrderInternal, Type, Skill, Abilities, Strength, StrengthUpgradeUpperLimit,
           MinUsageCount, MaxUsageCount, BaseSellingPrice, CorrectionSellingPrice, IsDisableSaleInternal,
           CannotLoseInternal, ImageId, Memo)
};

enum class ItemLotteryType : int32_t { Item = 0, Reward = 1 };

// A weighted reward of an errand.
struct ItemLottery : Family<ItemLotteryType, struct ItemLotteryItem, struct ItemLotteryReward> {
    int32_t Probability = 0;  // weight
    FIELDS(Probability)
};

struct ItemLotteryItem : MemberOf<ItemLottery, ItemLotteryType::Item> {
    int32_t ItemMasterId = 0;
    FIELDS(ItemMasterId)
};

struct ItemLotteryReward : MemberOf<ItemLottery, ItemLotteryType::Reward> {
    pelmora::RewardItem RewardItem;
    FIELDS(RewardItem)
    REQUIRED(RewardItem)
};

// What an errand may yield once and never again.
struct JustOnceItemLotteryTable {
    int32_t Probability = 0;
    std::vector<ItemLotteryItem> Rewards;
    std::optional<int32_t> DramaMasterId;
    FIELDS(Probability, Rewards, DramaMasterId)
};

}  // namespace pelmora

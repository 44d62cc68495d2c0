#pragma once
#include "base/record.h"
#include "masterdata/ability.h"
#include "masterdata/condition.h"
#include "masterdata/item_category.h"
#include "masterdata/skill.h"

namespace pelmora {

enum class LanguageCode : int32_t;
class RandomBase;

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

    SkillType SkillId() const { return Skill ? Skill->Id : SkillType{}; }
    int32_t Order() const { return OrderInternal.value_or(INT32_MAX); }
    bool HasDungeonEscapeSkill() const;
    bool IsDisableSale() const { return IsDisableSaleInternal.value_or(false); }
    bool CannotLose() const { return CannotLoseInternal.value_or(false); }

    int32_t GetSellingPrice(int32_t value) const;
    std::string GetDisplayName(int32_t value) const;
    std::string GetDisplayNameWithColor(int32_t value, std::string_view color) const;

    // Draws a new item's value: its upgrade, number, charges or gold, on top of what is given for sure.
    int32_t CalcItemValue(int32_t additionalValue, RandomBase& random) const;
};

// How many arrows of a later stack fit into an earlier one of their kind.
constexpr int32_t CountArrowsToMove(int32_t stack, int32_t later) {
    constexpr int32_t kMaxInStack = 99;
    return std::max(0, std::min(kMaxInStack - stack, later));
}

// A weapon's " +3", an arrow's "(12)", a wand's "[5]", gold's "1,234".
std::string FormatItemValue(ItemCategoryType category, int32_t value);
std::string FormatDisplayName(ItemCategoryType category, std::string_view name, int32_t value);

// Of its drawing, "sword_03". Food, potions, scrolls, wands, accessories and crystals share one each.
std::string GetPictureName(ItemCategoryType category, int32_t imageId);

// The order in which lists show items: negative when a comes first.
int CompareItemMaster(const ItemMaster& a, const ItemMaster& b, LanguageCode language);
int CompareTexts(std::string_view a, std::string_view b, LanguageCode language);  // as its dictionaries have them

enum class ItemLotteryType : int32_t { Item = 0, Reward = 1 };

// A weighted reward of an expedition.
struct ItemLottery : Family<ItemLotteryType, struct ItemLotteryItem, struct ItemLotteryReward> {
    int32_t Probability = 0;  // weight
    FIELDS(Probability)
    const ItemMaster* GetItemMaster() const;
};

struct ItemLotteryItem : MemberOf<ItemLottery, ItemLotteryType::Item> {
    int32_t ItemMasterId = 0;
    FIELDS(ItemMasterId)
    MASTERS
    const pelmora::ItemMaster* ItemMaster() const;
};

struct ItemLotteryReward : MemberOf<ItemLottery, ItemLotteryType::Reward> {
    pelmora::RewardItem RewardItem;
    FIELDS(RewardItem)
    REQUIRED(RewardItem)
};

// What the details of an expedition list first. Its outcome draws nothing from it.
struct JustOnceItemLotteryTable {
    int32_t Probability = 0;
    std::vector<ItemLotteryItem> Rewards;
    std::optional<int32_t> DramaMasterId;
    FIELDS(Probability, Rewards, DramaMasterId)
};

}  // namespace pelmora

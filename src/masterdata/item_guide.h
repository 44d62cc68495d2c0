#pragma once
#include "base/record.h"
#include "masterdata/item_category.h"

namespace pelmora {

enum class ItemGuideConditionType : int32_t { Category = 1, MasterId = 2 };

struct ItemGuideCondition
    : Family<ItemGuideConditionType, struct ItemGuideConditionCategory, struct ItemGuideConditionMasterId> {};

struct ItemGuideConditionCategory : MemberOf<ItemGuideCondition, ItemGuideConditionType::Category> {
    ItemCategoryType ItemCategory{};
    FIELDS(ItemCategory)
};

struct ItemGuideConditionMasterId : MemberOf<ItemGuideCondition, ItemGuideConditionType::MasterId> {
    std::vector<int32_t> ItemMasterIds;
    FIELDS(ItemMasterIds)
};

// Help that is shown when an item is held for the first time.
struct ItemGuideMaster {
    int32_t Id = 0;
    bool IsValid = false;
    std::shared_ptr<ItemGuideCondition> Condition;
    std::optional<int32_t> HelpId;
    std::string Memo;
    FIELDS(Id, IsValid, Condition, HelpId, Memo)
};

}  // namespace pelmora

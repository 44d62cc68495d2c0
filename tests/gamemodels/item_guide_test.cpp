#include <gtest/gtest.h>

#include "gamemodels/item_guide_model.h"
#include "masterdata/master_repository.h"
#include "masterdata/master_tables.h"

namespace pelmora {
namespace {

TEST(ItemGuide, AdviceOnTheKindComesBeforeAdviceOnTheThing) {
    const auto wands = std::make_shared<ItemGuideConditionCategory>();
    wands->ItemCategory = ItemCategoryType::Wand;
    const auto own = std::make_shared<ItemGuideConditionMasterId>();
    own->ItemMasterIds = {7, 8};
    MasterTables tables;
    tables.ItemGuide = {{.Id = 1, .IsValid = true, .Condition = wands},
                        {.Id = 2, .IsValid = true, .Condition = own},
                        {.Id = 3, .IsValid = true, .Condition = wands},
                        {.Id = 4, .Condition = wands},
                        {.Id = 5, .IsValid = true}};
    const MasterRepository masters(std::move(tables));
    const auto found = [&](int32_t id, ItemCategoryType type) {
        std::vector<int32_t> ids;
        for (const auto* guide : ItemGuideModel(masters).MatchAll({.Id = id, .Type = type})) ids.push_back(guide->Id);
        return ids;
    };
    EXPECT_EQ(found(8, ItemCategoryType::Wand), (std::vector{3, 1, 2}));
    EXPECT_EQ(found(7, ItemCategoryType::Food), std::vector{2});
    EXPECT_EQ(found(9, ItemCategoryType::Food), std::vector<int32_t>());
}

}  // namespace
}  // namespace pelmora

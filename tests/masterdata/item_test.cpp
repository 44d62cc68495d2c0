#include "masterdata/item.h"

#include <gtest/gtest.h>

#include "masterdata/ability_type.h"
#include "masterdata/expedition.h"
#include "masterdata/language.h"
#include "masterdata/lottery.h"
#include "masterdata/tables.h"

namespace pelmora {
namespace {

// Gives the draws that a test wants, and knows whether all were taken.
struct Draws final : RandomBase {
    std::vector<uint32_t> left;
    explicit Draws(std::vector<uint32_t> draws) : left(std::move(draws)) {}
    using RandomBase::NextUInt;
    uint32_t NextUInt() override {
        if (left.empty()) throw std::logic_error("a draw too many");
        const auto draw = left.front();
        left.erase(left.begin());
        return draw;
    }
};

ItemMaster Of(ItemCategoryType type) {
    ItemMaster item;
    item.Name = "Thing";
    item.Type = type;
    item.MinUsageCount = 3;
    item.MaxUsageCount = 5;
    item.BaseSellingPrice = 100;
    item.CorrectionSellingPrice = 20;
    return item;
}

TEST(Item, IsNamedAndPricedByItsCategory) {
    using enum ItemCategoryType;
    const std::tuple<ItemCategoryType, int32_t, const char*, int32_t> cases[] = {
        {Weapon, 3, "Thing +3", 160}, {Weapon, 0, "Thing", 100},
        {Shield, -6, "Thing -6", 0},  {Arrow, 12, "Thing(12)", 340},
        {Wand, 5, "Thing[5]", 200},   {Gold, 1234, "1,234G", 1234},
        {Medal, 2, "Thing(x2)", 100}, {ExpeditionTicket, 1, "Thing(x1)", 100},
        {Potion, 7, "Thing", 100}};
    for (const auto& [type, value, name, price] : cases) {
        EXPECT_EQ(Of(type).GetDisplayName(value), name);
        EXPECT_EQ(Of(type).GetSellingPrice(value), price) << name;
    }
    EXPECT_EQ(Of(Potion).GetDisplayNameWithColor(0, "#FF0000"), "<color=#FF0000>Thing</color>");
}

TEST(Item, OnlySomeCategoriesDrawTheirValue) {
    using enum ItemCategoryType;
    const std::tuple<ItemCategoryType, std::vector<uint32_t>, int32_t> cases[] = {
        {Weapon, {0}, -2}, {Weapon, {2}, -2}, {Weapon, {3}, -1}, {Shield, {84}, 0}, {Shield, {99}, 2},
        {Wand, {0}, 3},    {Arrow, {2}, 5},   {Potion, {}, 0},   {Food, {}, 0}};
    for (const auto& [type, draws, value] : cases) {
        Draws random(draws);
        EXPECT_EQ(Of(type).CalcItemValue(10, random), 10 + value);
        EXPECT_TRUE(random.left.empty());
    }
}

TEST(Item, ListsPutGroupsFirstThenOrderThenName) {
    using enum ItemCategoryType;
    constexpr auto en = LanguageCode::En;
    auto a = Of(Potion), b = Of(Wand), c = Of(Potion);
    c.Name = "élan";
    EXPECT_LT(CompareItemMaster(a, b, en), 0);
    EXPECT_GT(CompareItemMaster(a, c, en), 0);  // as people sort, not by bytes
    a.OrderInternal = 5;
    EXPECT_LT(CompareItemMaster(a, c, en), 0);
    EXPECT_LT(CompareItemMaster(Of(Medal), Of(Crystal), en), 0);
}

TEST(Item, NamesAreSortedAsTheirLanguageHasThem) {
    EXPECT_LT(CompareTexts("鉄のいぶくろの指輪", "落ちつきの指輪", LanguageCode::Ja), 0);  // by sound
    EXPECT_LT(CompareTexts("過期牛奶", "薑湯", LanguageCode::Zht), 0);                     // by strokes
    EXPECT_GT(CompareTexts("過期牛奶", "薑湯", LanguageCode::En), 0);
}

TEST(Lottery, WeightsAreDrawnFromOne) {
    const std::vector<int32_t> gap{0, 5, 0}, pair{1, 1}, none{0, 0};
    for (const uint32_t draw : {0, 4}) {
        Draws random({draw});
        EXPECT_EQ(ChooseWithProbability(gap, random), 1);
    }
    Draws both({0, 1});
    EXPECT_EQ(ChooseWithProbability(pair, both), 0);
    EXPECT_EQ(ChooseWithProbability(pair, both), 1);
    EXPECT_EQ(ChooseWithProbability(none, both), 0);  // draws nothing
}

TEST(Lottery, RankOffsetsAreDrawnFromZero) {
    const std::vector<BonusAbilityRankLotteryItem> items{{1, 50}, {2, 30}};
    for (const auto& [draw, value] : {std::pair(0u, 1), {49u, 1}, {50u, 2}, {79u, 2}, {80u, 0}, {99u, 0}}) {
        Draws random({draw});
        EXPECT_EQ(GetRandomValue(items, random), value) << draw;
    }
}

TEST(Lottery, AbilitiesComeFromTheHighestRankAtMost) {
    BonusAbilityLotteryMaster lottery;
    lottery.LotteryTables = {{2, {{{AbilityType::ExpUp, 110}, 2500}}}, {4, {{{AbilityType::ExpUp, 150}, 2500}}}};
    Draws random({0, 2499, 2500});
    EXPECT_EQ(GetRandomAbility(lottery, 9, random)->CorrectedRank, 4);
    EXPECT_EQ(GetRandomAbility(lottery, 2, random)->Ability->Value, 110);
    EXPECT_FALSE(GetRandomAbility(lottery, 2, random));
    EXPECT_FALSE(GetRandomAbility(lottery, 3, random));  // no such rank, no draw
    EXPECT_FALSE(GetRandomAbility(lottery, 1, random));
}

TEST(Lottery, RedrawingGivesSomethingBetterOrStops) {
    const auto repository = [](std::vector<BonusAbilityLotteryItem> items) {
        MasterTables tables;
        tables.BonusAbilityLottery.push_back({ItemCategoryType::Weapon, {{1, std::move(items)}}});
        return std::make_unique<MasterRepository>(std::move(tables));
    };
    const Ability old{AbilityType::ExpUp, 120};
    const auto sword = Of(ItemCategoryType::Weapon);
    Draws random({0, 9999, 5000});
    const auto some = repository({{{AbilityType::ExpUp, 110}, 5000}, {{AbilityType::ExpUp, 130}, 1000}});
    EXPECT_EQ(RedrawAbility(*some, 1, old, sword, random)->Ability->Value, 130);
    EXPECT_TRUE(random.left.empty());
    const auto none = repository({{{AbilityType::ExpUp, 120}, 5000}, {{AbilityType::MaxHpUp, 5}, 0}});
    EXPECT_FALSE(RedrawAbility(*none, 1, old, sword, random));
    EXPECT_FALSE(RedrawAbility(*some, 1, old, Of(ItemCategoryType::Food), random));
}

TEST(Lottery, ADungeonsBandsCountOnFromEachOther) {
    const auto& dungeon = *Masters().GetDungeon(2);  // one band of ten floors
    ASSERT_EQ(dungeon.BonusAbilityRankLotteryTables.front().MaxFloor, 10);
    const auto& sword = *Masters().GetItem(100);
    for (const int floor : {0, 1, 10}) {
        Draws random({99, 0});
        EXPECT_TRUE(dungeon.LotteryAbility(sword, floor, random)) << floor;
    }
    Draws none({});
    EXPECT_FALSE(dungeon.LotteryAbility(sword, 11, none));
    EXPECT_FALSE(dungeon.LotteryAbility(*Masters().GetItem(400), 1, none));  // food has no such abilities
}

TEST(Lottery, AnExpeditionWithAnEmptyListOfRanksBringsAbilitiesAndOneWithoutAListNone) {
    ExpeditionMaster expedition;
    expedition.SetRepository(Masters());
    const auto& sword = *Masters().GetItem(100);
    Draws none({}), random({99, 0});
    EXPECT_FALSE(expedition.LotteryAbility(sword, none));
    expedition.BonusAbilityRankLotteryItems.emplace();
    EXPECT_TRUE(expedition.LotteryAbility(sword, random));
}

}  // namespace
}  // namespace pelmora

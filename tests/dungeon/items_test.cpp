#include <gtest/gtest.h>

#include "app/dungeonpage/item_operation_dialog.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/run/drops.h"
#include "dungeon/core/run/enemy_changes.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/core/run/unattended_dialogs.h"
#include "dungeon/fixture.h"
#include "dungeon/view/key_pad.h"
#include "masterdata/ability_type.h"
#include "masterdata/skill_type.h"
#include "masterdata/tables.h"
#include "savedata/player_act_type.h"

namespace pelmora {
namespace {

using Lines = std::vector<std::string>;
using enum PlayerActType;

// Small kinds for tests of the rules; their ids begin with their category.
TestMasters WithItems() {
    TestMasters masters;
    using enum ItemCategoryType;
    masters.AddItem(10, "Pin", Weapon).Strength = 3;
    masters.AddItem(11, "Knife", Weapon).Strength = 5;
    masters.AddItem(20, "Lid", Shield).Strength = 2;
    masters.AddItem(30, "Toothpick", Arrow).Strength = 5;
    masters.AddItem(40, "Bun", Food, Skill{SkillType::Bread, {50}});
    masters.AddItem(50, "Tea", Potion, Skill{SkillType::CureHp, {10}});
    masters.AddItem(51, "Milk", Potion, Skill{SkillType::CureHp, {10}});
    masters.AddItem(60, "Insight", Magic, Skill{SkillType::IdentifyItem});
    masters.AddItem(70, "Rod", Wand, Skill{SkillType::Warp});
    masters.AddItem(80, "Gold", Gold);
    masters.AddItem(90, "Ring", Accessory);
    masters.Dungeon.UnidentifiableItemType = DungeonUnidentifiableItemType::Wand_Potion_Weapon_Shield_Accessory_Magic;
    return masters;
}
Lines Names(const std::vector<ItemRef>& items) {
    Lines names;
    for (const auto& item : items) names.push_back(engine::WithoutTags(item->DisplayNameWithColor()).first);
    return names;
}
void Know(TestRun& run) {  // as if nothing were unidentified here
    run.Sys.ItemFactory.IdentificationFlags = ItemIdentificationType::All;
}

// ── every item of the game

struct FirstOfAll : UnattendedDialogs {  // agrees, and takes what is offered first
    Task<ItemActionType> DungeonItemOperation(DungeonItemOperationMode, Player&, ItemRef) override {
        return FromResult(ItemActionType::Use);
    }
    Task<ItemRef> DungeonTargetItemSelection(DungeonItemOperationMode, std::vector<ItemRef> items,
                                             std::function<bool(const DungeonItem&)>) override {
        return FromResult(items.at(0));
    }
};

// The player, well dressed, beside somebody sturdy, with something in the bag for whatever works on other items.
struct ItemRun : TestRun {
    ItemRun()
        : TestRun({"#########", "#.......#", "#..@....#", "#.......#", "#########"},
                  {std::shared_ptr<void>(), &pelmora::Masters()}) {
        UseRealTexts();
        Sys.Dialogs = std::make_shared<FirstOfAll>();
        PlaceEnemy(1, {2, 4}, Dir::W, false, Sys);
        First().IncreaseMaxHp(500);
        auto& player = Sys.Player();
        player.IncreaseMaxHp(500);
        player.Dir = Dir::E;
        player.Equip(Give(100));
        player.Equip(Give(200));
        const auto spoiled = Sys.ItemFactory.CreateWithValue(*Masters->GetItem(101), -1,
                                                             BonusAbility{1, Ability{AbilityType::OffenseUp, 1}});
        spoiled->IsCursed = true;
        AddPlayerItem(spoiled, Sys);
        Give(701)->SetUnidentified(ItemIdentificationState::Unidentified, Sys.ItemFactory.Aliases);
    }
    FieldItemRef Underfoot() { return FindFieldItem(Sys.Player().Loc(), Sys); }
    bool Has(const ItemRef& item) const { return Sys.Player().GetItem(item->Id) != nullptr; }
};

std::vector<const ItemMaster*> RunItems() {  // without what only exists at home
    std::vector<const ItemMaster*> items;
    for (const auto& item : Masters().Items())
        if (item.Type <= ItemCategoryType::Crystal || item.Type == ItemCategoryType::Feed) items.push_back(&item);
    return items;
}

TEST(EveryItem, CanBeUsed) {
    for (const auto* master : RunItems())
        for (const bool isUnderfoot : {false, true}) {
            SCOPED_TRACE(master->Name + (isUnderfoot ? ", underfoot" : ""));
            ItemRun run;
            const Loc loc = run.Sys.Player().Loc();
            const auto item = isUnderfoot ? run.Lay(master->Id, loc, 5)->Item : run.Give(master->Id, 5);
            if (master->Type == ItemCategoryType::Gold) continue;
            const auto records = run.Acts().size(), lines = run.Log().size();
            run.Do({isUnderfoot ? UseFootItem : UseOwnItem, Dir::E, item->Id});
            EXPECT_TRUE(run.Sys.State() == GameState::WaitInput || run.Sys.RunTask().IsCompleted());
            const bool isLying = FindFieldItemById(item->Id, run.Sys) != nullptr;
            if (isUnderfoot && (item->CanEquip() || item->IsType(ItemCategoryType::Feed))) {
                EXPECT_TRUE(isLying);  // not without picking it up
                continue;
            }
            if (item->CanEquip()) {
                EXPECT_TRUE(run.Sys.Player().IsEquipItem(*item));
                continue;
            }
            EXPECT_GT(run.Log().size(), lines);
            EXPECT_GT(run.Acts().size(), records);
            EXPECT_EQ(isUnderfoot ? isLying : run.Has(item), item->IsWand());
            if (item->IsWand()) EXPECT_EQ(item->Value(), 4);
        }
}

TEST(EveryItem, CanBeThrownAtSomebody) {
    for (const auto* master : RunItems())
        for (const bool isUnderfoot : {false, true}) {
            SCOPED_TRACE(master->Name + (isUnderfoot ? ", underfoot" : ""));
            if (master->Type == ItemCategoryType::Gold) continue;
            ItemRun run;
            const auto item = isUnderfoot ? run.Lay(master->Id, run.Sys.Player().Loc())->Item : run.Give(master->Id);
            const auto lines = run.Log().size();
            run.Do({isUnderfoot ? ThrowFootItem2 : ThrowOwnItem2, Dir::E, isUnderfoot ? 0 : item->Id});
            EXPECT_EQ(run.Sys.State(), GameState::WaitInput);
            if (!item->IsArrow()) EXPECT_GT(run.Log().size(), lines);  // those miss without a word
            EXPECT_FALSE(run.Has(item));
            EXPECT_FALSE(run.Underfoot());
        }
}

TEST(EveryItem, CanBePutDownPickedUpAndSwapped) {
    for (const auto* master : RunItems()) {
        SCOPED_TRACE(master->Name);
        ItemRun run;
        auto& player = run.Sys.Player();
        const int32_t gold = player.Gold;
        const auto item = run.Give(master->Id, 5);
        if (item->IsGold()) {
            EXPECT_EQ(player.Gold, gold + 5);
            continue;
        }
        run.Do({PutOwnItem, Dir::E, item->Id});
        EXPECT_FALSE(run.Has(item));
        ASSERT_TRUE(run.Underfoot());
        const auto other = run.Give(item->IsCrystal() ? 1100 : 400);
        run.Do({SwapFootItem, Dir::E, other->Id});
        EXPECT_TRUE(run.Has(item));
        EXPECT_EQ(run.Underfoot()->Item, other);
        run.Do({TakeFootItem, Dir::E});
        EXPECT_TRUE(run.Has(other));
    }
}

// ── the bag

TEST(Bag, ArrowsShareStacksAndSortingTidiesUp) {
    TestRun run({"####", "#@.#", "####"}, WithItems());
    Know(run);
    auto& player = run.Sys.Player();
    run.Give(50);
    run.Give(30, 60);
    const auto worn = run.Give(30, 50);
    run.Give(30, 30);  // onto the first stack
    run.Give(11);
    player.Equip(worn);
    EXPECT_EQ(Names(player.Items()), (Lines{"Tea", "Toothpick(90)", "Toothpick(50)", "Knife +1"}));
    player.SortItems();
    EXPECT_EQ(Names(player.Items()), (Lines{"Toothpick(99)", "Knife +1", "Toothpick(41)", "Tea"}));
    EXPECT_TRUE(player.IsEquipItem(*player.Items()[0]));
    EXPECT_TRUE(run.Sys.ReplayManager.ItemSorted);
}

TEST(Bag, AStackHoldsNinetyNineArrows) {
    TestRun run({"####", "#@.#", "####"}, WithItems());
    run.Give(30, 60);
    run.Give(30, 39);
    EXPECT_EQ(run.Sys.Player().Items().size(), 1u);
    run.Give(30, 1);
    EXPECT_EQ(run.Sys.Player().Items().size(), 2u);
}

TEST(Bag, CurseHoldsWhatIsWorn) {
    TestRun run({"####", "#@.#", "####"}, WithItems());
    Know(run);
    auto& player = run.Sys.Player();
    const auto pin = run.Give(10), knife = run.Give(11);
    pin->IsCursed = true;
    run.Do({UseOwnItem, Dir::S, pin->Id});
    run.Do({UseOwnItem, Dir::S, knife->Id});
    run.Do({PutOwnItem, Dir::S, pin->Id});
    run.Do({ThrowOwnItem2, Dir::S, pin->Id});
    EXPECT_EQ(player.EquippedWeapon, pin);
    EXPECT_EQ(player.Items().size(), 2u);
    EXPECT_EQ(run.Log(), (Lines{"EquipCursedFormat Pin +1", "CanNotRemoveEquipmentBecauseCursed",
                                "CanNotRemoveEquipmentBecauseCursed", "CanNotRemoveEquipmentBecauseCursed"}));
    pin->IsCursed = false;
    run.Do({UseOwnItem, Dir::S, pin->Id});
    EXPECT_FALSE(player.EquippedWeapon);
    EXPECT_EQ(player.Offense(), 0);
}

TEST(Bag, ThievesAndFallsLeaveWhatIsWorn) {
    TestRun run({"####", "#@.#", "####"}, WithItems());
    auto& player = run.Sys.Player();
    const auto worn = run.Give(10);
    player.Equip(worn);
    run.Give(40);
    run.Give(50);
    EXPECT_TRUE(player.TakeAwayRandomStealableItem(run.Sys.Random()));
    EXPECT_EQ(player.Trip(3, run.Sys.Random()).size(), 1u);
    EXPECT_EQ(player.Items(), std::vector{worn});
    EXPECT_FALSE(player.TakeAwayRandomStealableItem(run.Sys.Random()));
}

TEST(Bag, AnEnemyCanBeRobbedOnce) {
    auto masters = WithItems();
    masters.Enemies['s'].DropItemTableType = EnemyDropItemTableType::EnemyDropItemMaster;
    masters.Others.EnemyDropItem = {{.EnemyId = 's', .ItemId = 50, .Probability = 1}};
    TestRun run({"#####", "#@s.#", "#####"}, masters);
    EXPECT_TRUE(run.First().TakeAwayStealableItem());
    EXPECT_FALSE(run.First().TakeAwayStealableItem());
}

TEST(Bag, ADrinkEndsARunWithoutPotions) {
    TestRun run({"####", "#@.#", "####"}, WithItems());
    const auto isWithoutPotions = [&] { return (int(run.Sys.Player().Sealing) & int(SealType::Potion)) != 0; };
    EXPECT_TRUE(isWithoutPotions());
    run.Do({UseOwnItem, Dir::S, run.Give(50)->Id});
    EXPECT_FALSE(isWithoutPotions());
}

// ── what is unknown

TEST(Identification, DrinkingTellsAboutAllOfTheKind) {
    TestRun run({"####", "#@.#", "####"}, WithItems());
    const auto tea = run.Give(50), other = run.Give(50), milk = run.Give(51);
    EXPECT_TRUE(tea->IsUnidentified());
    run.Do({UseOwnItem, Dir::S, tea->Id});
    EXPECT_FALSE(other->IsUnidentified());
    EXPECT_TRUE(milk->IsUnidentified());
    EXPECT_EQ(run.Sys.Player().CountItem(SkillType::CureHp), 2);  // the tea that is left, and the milk
    const auto rod = run.Give(70, 4), otherRod = run.Give(70, 6), scroll = run.Give(60);
    run.Do({IdentifyOwnItemByOwnItem, Dir::S, scroll->Id, rod->Id});
    EXPECT_EQ(Names({rod, otherRod}), (Lines{"Rod[4]", "Rod"}));  // its charges are its own
    EXPECT_TRUE(otherRod->IsUnidentified());
    EXPECT_FALSE(run.Sys.Player().GetItem(scroll->Id));
}

TEST(Identification, AnUnknownScrollIsOfferedAndCanIdentifyItself) {
    TestRun run({"####", "#@.#", "####"}, WithItems());
    run.Sys.Dialogs = std::make_shared<FirstOfAll>();
    const auto scroll = run.Give(60), other = run.Give(60);
    EXPECT_EQ(DungeonItemOperationDialogModel(run.Sys.Player(), other, false, nullptr).IdentifyingItemCount(), 2);
    run.Do({UseOwnItem, Dir::S, scroll->Id});
    EXPECT_FALSE(other->IsUnidentified() || run.Sys.Player().GetItem(scroll->Id));
}

TEST(Identification, TellsHowStrongAWeaponIs) {
    TestRun run({"####", "#@.#", "####"}, WithItems());
    const auto pin = run.Give(10, 2), scroll = run.Give(60);
    run.Do({IdentifyOwnItemByOwnItem, Dir::S, scroll->Id, pin->Id});
    EXPECT_EQ(run.Log().back(), "IdentifyMessageFormat Pin Pin +2");
}

// ── throwing

TEST(Throw, LandsBeforeTheWallOrBesideWhatLiesThere) {
    TestRun run({"######", "#@...#", "#....#", "######"}, WithItems());
    Know(run);
    for (int i = 0; i < 3; i++) run.Do({ThrowOwnItem2, Dir::E, run.Give(40)->Id});
    std::vector<Loc> cells;
    for (const auto& item : run.Sys.FieldItems) cells.push_back(item->Loc);
    EXPECT_EQ(cells, (std::vector<Loc>{{1, 4}, {1, 3}, {2, 4}}));
    EXPECT_EQ(run.Log().front(), "PlayerThrowItemFormat Bun");
}

TEST(Throw, WhatFliesIsSeenUntilItLies) {
    TestRun run({"#####", "#@..#", "#####"}, WithItems());
    run.Sys.Execute({ThrowOwnItem2, Dir::E, run.Give(40)->Id});
    while (run.Sys.FieldItems.empty()) run.Tick();
    const auto bun = run.Sys.FieldItems.front();
    while (bun->IsInFront) run.Tick();
    EXPECT_EQ(bun->Loc, (Loc{1, 3}));
}

TEST(Throw, ArrowsFlyOneByOne) {
    TestRun run({"#######", "#@..s.#", "#######"}, WithItems());
    Know(run);
    const auto arrows = run.Give(30, 2);
    run.Play("turn E");
    run.Do({UseOwnItem, Dir::E, arrows->Id});
    run.Do({ShootArrow, Dir::E, arrows->Id, 3});  // there is no such cause
    EXPECT_EQ(arrows->Value(), 2);
    run.Do({ShootArrow, Dir::E, arrows->Id, int32_t(ShootArrowCauseType::Equipped)});
    EXPECT_LT(run.First().Hp(), 8);
    EXPECT_EQ(arrows->Value(), 1);
    run.Do({ThrowOwnItem2, Dir::W, arrows->Id});
    EXPECT_TRUE(run.Sys.Player().Items().empty());
    EXPECT_FALSE(run.Sys.Player().EquippedArrow);
    const int32_t turn = run.Sys.Dungeon().FloorTurnCount;
    run.Sys.KeyPad().Shoot.OnNext();
    EXPECT_EQ(run.Log().back(), "YouAreNotEquippedWithArrows");
    EXPECT_EQ(run.Sys.Dungeon().FloorTurnCount, turn);
}

TEST(Bag, WhatWasDoneWithItemsPlaysBackToTheSameEnd) {
    const auto fill = [](TestRun& run) {
        for (const int32_t id : {40, 50, 70, 30, 10}) run.Give(id, 3);
    };
    const Lines floor = {"########", "#@.s..g#", "#......#", "########"};
    TestRun first(floor, WithItems(), 3), second(floor, WithItems(), 3);
    fill(first);
    fill(second);
    const auto items = first.Sys.Player().Items();
    first.Do({UseOwnItem, Dir::E, items[2]->Id});
    first.Do({ThrowOwnItem2, Dir::E, items[1]->Id});
    first.Sys.Player().SortItems();
    first.Do({ThrowOwnItem2, Dir::S, items[3]->Id});
    first.Do({PutOwnItem, Dir::S, items[0]->Id});
    first.Do({SwapFootItem, Dir::S, items[4]->Id});
    first.Do({UseFootItem, Dir::S});
    second.PlayBack(first);
    EXPECT_EQ(second.Log(), first.Log());
    EXPECT_EQ(second.Sys.Dungeon().Random.SaveState(), first.Sys.Dungeon().Random.SaveState());
    EXPECT_EQ(Names(second.Sys.Player().Items()), Names(first.Sys.Player().Items()));
}

}  // namespace
}  // namespace pelmora

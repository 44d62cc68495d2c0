#include <gtest/gtest.h>

#include "dungeon/core/dungeon.h"
#include "dungeon/core/run/drops.h"
#include "dungeon/core/run/enemy_changes.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/core/run/room_changes.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/fixture.h"
#include "dungeon/skills/damage_steps.h"
#include "dungeon/whole_run.h"
#include "masterdata/ability_type.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"
#include "masterdata/tables.h"
#include "savedata/player_act_type.h"

namespace pelmora {
namespace {

using Lines = std::vector<std::string>;

// A floor on which somebody is given effects.
struct Lab : TestRun {
    using TestRun::TestRun;
    pelmora::Player& Player = Sys.Player();

    void Throw(CharacterBase& at, SkillType id, std::vector<int32_t> values = {}, SkillOwner owner = {}) {
        const SkillBase skill(id, std::move(values), owner);
        Finish(*this, skill.Hit(Player, at, Sys));
    }
    void Apply(Enemy& by, SkillType id, std::vector<int32_t> values = {}) {
        const SkillBase skill(id, std::move(values), {});
        Finish(*this, skill.Apply(by, Player, Sys));
    }
    int32_t Turns(const CharacterBase& who, StatusType type) {
        const auto* one = who.Statuses().TryGetStatusOne(type);
        return one ? one->RemainingTurns() : 0;
    }
    Lines NewLines() {
        auto all = Log();
        all.erase(all.begin(), all.begin() + std::ptrdiff_t(_read));
        _read += all.size();
        return all;
    }

private:
    std::size_t _read = 0;
};

const Lines kRoom = {"#######", "#@.s..#", "#.....#", "#######"};

TEST(StatusSkill, ReachesWhomItCanAndSaysWhereItCannot) {
    Lab lab(kRoom);
    auto& slime = lab.First();
    lab.Use(lab.Player, SkillType::Blind, {5, 12});
    lab.Throw(slime, SkillType::Blind, {5, 12});
    EXPECT_EQ(lab.Turns(lab.Player, StatusType::Blindness), 5);
    EXPECT_EQ(lab.Turns(slime, StatusType::Blindness), 12);
    lab.Throw(slime, SkillType::Blind, {0, 12});  // no turns for the player: nothing at all
    EXPECT_EQ(lab.NewLines(), (Lines{"ApplyStatusFormat Rusk Blindness", "ApplyStatusFormat Slime Blindness"}));

    lab.Throw(slime, SkillType::Invincible, {5});
    lab.Use(lab.Player, SkillType::PromiseCrystalDrop, {5});
    EXPECT_EQ(lab.NewLines(), (Lines{"Skill.NotWorking", "Skill.NotWorking"}));
    lab.Throw(slime, SkillType::PromiseCrystalDrop, {5});  // the log does not name this status
    EXPECT_TRUE(slime.IsStatus(StatusType::PromiseCrystalDrop));
    EXPECT_EQ(lab.NewLines(), Lines());
    lab.Throw(slime, SkillType::PromiseCrystalDrop, {5});
    EXPECT_EQ(lab.NewLines(), Lines{"Skill.NotWorking"});
}

TEST(StatusSkill, IsRenewedOnlyByMoreTurns) {
    Lab lab(kRoom);
    lab.Use(lab.Player, SkillType::OffenseUp, {5});
    lab.Use(lab.Player, SkillType::OffenseUp, {3});
    EXPECT_EQ(lab.Turns(lab.Player, StatusType::OffenseUp), 5);
    lab.Use(lab.Player, SkillType::OffenseUp, {10});
    EXPECT_EQ(lab.Turns(lab.Player, StatusType::OffenseUp), 10);
    lab.Use(lab.Player, SkillType::Seal, {3});
    lab.Use(lab.Player, SkillType::Seal, {9});  // this one never
    EXPECT_EQ(lab.Turns(lab.Player, StatusType::Seal), 3);
    EXPECT_EQ(lab.NewLines(),
              (Lines{"ApplyStatusFormat Rusk OffenseUp", "Skill.AlreadyInStatus OffenseUp",
                     "ApplyStatusFormat Rusk OffenseUp", "ApplyStatusFormat Rusk Seal", "Skill.AlreadyInStatus Seal"}));
}

TEST(StatusSkill, AGuardRefusesItWithoutADraw) {
    TestMasters masters;
    masters.Enemies['s'].Abilities = {{AbilityType::NoEffectStatusHalfSpeed, 60},
                                      {AbilityType::NoEffectStatusHalfSpeed, 40}};
    Lab lab(kRoom, masters);
    const auto state = lab.Sys.Dungeon().Random.SaveState();
    lab.Throw(lab.First(), SkillType::HalfSpeed, {5});
    EXPECT_FALSE(lab.First().IsStatus(StatusType::HalfSpeed));
    EXPECT_EQ(lab.NewLines(), Lines{"Skill.Resist Slime"});
    EXPECT_EQ(lab.Sys.Dungeon().Random.SaveState(), state);
}

TEST(StatusSkill, FillsARoomWithItsDoorsOrTheCellsAroundInAPassage) {
    TestMasters masters;
    masters.AddEnemy('t', "Toad", 10, 1, 0);
    const Lines floor = {"##########", "#@..s+t..#", "#....#####", "##########"};
    Lab lab(floor, masters);
    auto& slime = lab.First();
    auto& toad = *FindEnemy({1, 6}, lab.Sys);
    lab.Use(lab.Player, SkillType::DeepSleepInRoom, {5});
    EXPECT_TRUE(slime.IsStatus(StatusType::DeepSleep));
    EXPECT_FALSE(toad.IsStatus(StatusType::DeepSleep));
    lab.Player.UpdateLoc({1, 5});
    lab.Use(lab.Player, SkillType::CrystalHalfSpeedInRoom, {5});
    EXPECT_TRUE(toad.IsStatus(StatusType::HalfSpeed));
    toad.UpdateLoc({1, 8});
    lab.Use(lab.Player, SkillType::CrystalShadowbindInRoom, {5});
    EXPECT_FALSE(toad.IsStatus(StatusType::Shadowbind));
    EXPECT_TRUE(slime.IsStatus(StatusType::Shadowbind));
}

TEST(Cure, HealsUpToTheMaximum) {
    Lab lab(kRoom);
    lab.Player.UpdateHp(3);
    lab.Use(lab.Player, SkillType::SimpleCureHp, {10});
    EXPECT_EQ(lab.Player.Hp(), 13);
    lab.Use(lab.Player, SkillType::CrystalHeal, {10});
    EXPECT_EQ(lab.Player.Hp(), 20);
    EXPECT_EQ(lab.Log(), (Lines{"SkillHpUpFormat Rusk 10", "SkillHpFullFormat Rusk"}));
}

TEST(Cure, ADrinkInFullHealthGivesMoreOfIt) {
    TestMasters masters;
    const auto& tea = masters.AddItem(1, "Tea", ItemCategoryType::Potion);
    Lab lab(kRoom, masters);
    const SkillOwner potion{.Type = SkillOwnerType::Item, .Item = &tea};
    lab.Throw(lab.Player, SkillType::CureHp, {10});  // no drink
    EXPECT_EQ(lab.Player.MaxHp(), 20);
    lab.Throw(lab.Player, SkillType::CureHp, {10}, potion);
    EXPECT_GT(lab.Player.MaxHp(), 20);
    EXPECT_EQ(lab.Player.Hp(), lab.Player.MaxHp());
    lab.Player.UpdateHp(3);
    lab.Player.DecreaseSatiety(95);
    lab.Throw(lab.Player, SkillType::CureHpAndHunger, {10, 10}, potion);
    EXPECT_EQ(lab.Player.Hp(), 13);
    EXPECT_EQ(lab.Player.Satiety(), 0);
    const auto gain = std::to_string(lab.Player.MaxHp() - 20);
    EXPECT_EQ(lab.NewLines(), (Lines{"SkillHpFullFormat Rusk", "SkillMaxHpUpFormat Rusk " + gain,
                                     "SkillHpUpFormat Rusk 10", "WarningHungry", "SkillDecreaseSatiety"}));
}

TEST(Cure, AnElixirHelpsOnlyTheNeedy) {
    Lab lab(kRoom);
    lab.Use(lab.Player, SkillType::Elixir, {});
    lab.Player.DamagePower(3);
    lab.Player.ApplyStatus(StatusType::Confusion, {9});
    lab.Player.ApplyStatus(StatusType::OffenseUp, {9});
    lab.Use(lab.Player, SkillType::Elixir, {});
    EXPECT_EQ(lab.Player.Power, lab.Player.MaxPower);
    EXPECT_TRUE(lab.Player.IsStatus(StatusType::OffenseUp));
    EXPECT_EQ(lab.NewLines(), (Lines{"Skill.NotWorking", "SkillElixir", "RecoverStatusMessageFormat Confusion"}));
}

TEST(Cure, AnElixirRemovesWhateverHarms) {
    for (const auto type : Status::GetNegativeStatusTypes()) {
        Lab lab(kRoom);
        lab.Player.ApplyStatus(type, {9});
        lab.Use(lab.Player, SkillType::Elixir, {});
        EXPECT_FALSE(lab.Player.IsStatus(type)) << int(type);
    }
}

// Somebody who lacks nothing, alone in a room, and a boss whom no wand changes.
TEST(Skill, TellsNoMoreThanItShould) {
    TestMasters masters;
    const auto& bun = masters.AddItem(1, "Bun", ItemCategoryType::Food);
    masters.Enemies['s'].IsBoss = true;
    const struct {
        SkillType Id;
        std::vector<int32_t> Values;
        Lines Told;
        SkillOwner Owner = {};
    } kUsed[] = {
        {SkillType::DamageInRoom, {9, 9}, {}},
        {SkillType::DamageInRoom,
         {9, 9},
         {"Skill_EmptyUse", "Skill.NotWorking"},
         {.Type = SkillOwnerType::Item, .Item = &bun}},
        {SkillType::DeepSleepInRoom, {9}, {}},
        {SkillType::DowngradeEquippedWeapon, {1}, {}},
        {SkillType::RecoverPersistentPoison, {}, {}},
        {SkillType::RecoverPower, {}, {"SkillRecoverPower"}},
        {SkillType::CrystalSatisfiedAndElixir, {}, {"SatietyFilled"}},
        {SkillType::Trip, {2}, {}},
        {SkillType::Warp, {}, {}},
    };
    Lab lab({"####", "#@.#", "####"}, masters);
    lab.Player.Dir = Dir::E;
    lab.Give(1);
    for (const auto& c : kUsed) {
        const SkillBase skill(c.Id, c.Values, c.Owner);
        Finish(lab, skill.Use(lab.Player, lab.Sys));
        EXPECT_EQ(lab.NewLines(), c.Told) << int(c.Id);
    }
    EXPECT_TRUE(lab.Player.Items().empty()) << "the fall has spilt it";

    Lab hall(kRoom, masters);
    hall.Throw(hall.First(), SkillType::EnemyTransformation);
    hall.Throw(hall.First(), SkillType::EnemyDivision);
    EXPECT_EQ(hall.NewLines(), Lines());
}

TEST(Food, FillsTheStomach) {
    Lab lab(kRoom);
    lab.Player.DecreaseSatiety(80);
    lab.NewLines();
    lab.Use(lab.Player, SkillType::Bread, {50});
    EXPECT_EQ(lab.Player.Satiety(), 70);
    lab.Use(lab.Player, SkillType::MoldyBread, {50});
    EXPECT_EQ(lab.Player.Power, 7);
    lab.Player.DamagePower(99);
    lab.Use(lab.Player, SkillType::MoldyBread, {50});  // there is nothing left to lose
    EXPECT_EQ(lab.NewLines(), (Lines{"SatietyUp", "SkillMoldyBread", "SatietyFilled", "SatietyFilled"}));
    lab.Player.IncreaseMaxSatiety(50);
    lab.Player.DecreaseSatiety(20);
    for (int i = 0; i < 3; i++) lab.Use(lab.Player, SkillType::Bread, {20 + 5 * i});  // up to 100, 125 and 150
    EXPECT_EQ(lab.NewLines(), (Lines{"SatietyUp", "SatietyUp", "SatietyFilled"}));
}

TEST(DamageSkill, MeetsItsElementsAndMetal) {
    TestMasters masters;
    masters.AddEnemy('m', "Metal", 20, 1, 0).ImageId = 11;
    masters.AddEnemy('i', "Ice", 60, 1, 0).Abilities = {{AbilityType::FireReduction, 50},
                                                        {AbilityType::FireReduction, 80}};
    Lab lab({"#######", "#@.m.i#", "#######"}, masters);
    auto& metal = *FindEnemy({1, 3}, lab.Sys);
    auto& ice = *FindEnemy({1, 5}, lab.Sys);
    lab.Throw(ice, SkillType::FrontLineDamage, {30, 30});
    EXPECT_EQ(ice.Hp(), 48);
    lab.Throw(ice, SkillType::IceRod, {30, 10});  // the greatest is never below the least
    EXPECT_EQ(ice.Hp(), 18);
    lab.Player.Dir = Dir::E;
    lab.Use(lab.Player, SkillType::FrontLineDamage, {30, 30});  // flies to the first in its way
    EXPECT_EQ(metal.Hp(), 19);
    lab.Use(lab.Player, SkillType::DamageInRoom, {5, 5});
    EXPECT_EQ(metal.Hp(), 14);
    EXPECT_EQ(ice.Hp(), 13);
    lab.Use(lab.Player, SkillType::CrystalPercentageDamageInFloor, {50});
    EXPECT_EQ(metal.Hp(), 7);
    EXPECT_EQ(ice.Hp(), 6);
}

TEST(Wand, SwapsThePlacesAlsoOfALargeBody) {
    TestMasters masters;
    masters.AddEnemy('Q', "Queen", 50, 5, 5).IsQuad = true;
    const Lines floor = {"############", "#..........#", "#....@..Q..#",
                         "#..........#", "#..........#", "############"};
    Lab lab(floor, masters);
    lab.Throw(lab.First(), SkillType::SwapLoc);
    EXPECT_EQ(lab.Player.Loc(), (Loc{2, 8}));
    EXPECT_EQ(lab.First().Loc(), (Loc{2, 4}));

    Lab small(kRoom);
    small.Throw(small.First(), SkillType::SwapLoc);
    EXPECT_EQ(small.Draw(), (Lines{"#######", "#s.@..#", "#.....#", "#######"}));
    small.Player.UpdateHp(2);
    small.Throw(small.First(), SkillType::SwapHp);
    EXPECT_EQ(small.Player.Hp(), 8);
    EXPECT_EQ(small.First().Hp(), 2);
}

TEST(Transformation, WhoCannotHoverComesAshore) {
    TestMasters masters;
    for (const char ghost : {'h', 'i', 'j'}) masters.AddEnemy(ghost, "Ghost", 10, 1, 0).CanMoveWater = true;
    Lab lab({"########", "#@.~~~.#", "#s.~~~.#", "########", "#hij...#", "########"}, masters);
    const auto become = [&](char ghost, Loc water, char other) {
        auto* enemy = *std::ranges::find(lab.Sys.GetEnemies(), ghost, &Enemy::Id);
        enemy->UpdateLoc(water);
        Finish(lab, Proc::TryTransformEnemy(*enemy, other, false, lab.Sys));
    };
    auto expected = lab.Sys.Dungeon().Random;
    become('h', {1, 4}, 'g');
    become('i', {1, 3}, 'g');
    become('j', {2, 4}, 'h');
    EXPECT_EQ(lab.Draw(), (Lines{"########", "#@g~~~.#", "#sg~h~.#", "########", "#......#", "########"}));
    EXPECT_EQ(lab.Sys.Random().NextUInt(), expected.NextUInt());  // it costs no draw
}

TEST(Trap, AnArrowComesFromTheRightAndStrikesTheFirst) {
    TestMasters masters;
    masters.AddItem(7, "Toothpick", ItemCategoryType::Arrow);
    masters.Setting.TrapArrowHitProbability = 0;
    Lab lab({"#######", "#.....#", "#.@.s.#", "#######"}, masters);
    lab.Player.Dir = Dir::N;
    lab.Use(lab.Player, SkillType::TrapArrow, {3, 1, 7, 1});
    EXPECT_EQ(lab.First().Hp(), 5);
    lab.Player.Dir = Dir::S;
    lab.Use(lab.Player, SkillType::TrapArrow, {3, 1, 7, 0});
    EXPECT_EQ(lab.Player.Hp(), 20);
}

TEST(Trap, AFallSpillsWhatIsNotWorn) {
    TestMasters masters;
    masters.AddItem(1, "Pin", ItemCategoryType::Weapon);
    masters.AddItem(2, "Tea", ItemCategoryType::Potion);
    Lab lab({"#######", "#.....#", "#.....#", "#..@..#", "#######"}, masters);
    lab.Player.Dir = Dir::N;
    lab.Player.Equip(lab.Give(1));
    for (int i = 0; i < 5; i++) lab.Give(2);
    lab.Use(lab.Player, SkillType::Trip, {2});
    std::vector<Loc> cells;
    for (const auto& item : lab.Sys.FieldItems) cells.push_back(item->Loc);
    EXPECT_EQ(cells, (std::vector<Loc>{{2, 3}, {1, 3}, {1, 2}, {1, 4}}));
    EXPECT_EQ(lab.Player.Items().size(), 2u);
    EXPECT_TRUE(lab.Player.EquippedWeapon);
}

TEST(Trap, ABlastKillsAllAroundAndBurnsWhatLiesThere) {
    TestMasters masters;
    masters.AddEnemy('b', "Bomber", 30, 1, 0).StrategyId = StrategyType::Blast;
    masters.AddItem(2, "Tea", ItemCategoryType::Potion);
    Lab lab({"#######", "#.sb..#", "#..@.g#", "#.....#", "#######"}, masters);
    DropItemToFloor(2, 1, {3, 3}, lab.Sys);
    lab.Use(lab.Player, SkillType::Blast, {1});
    EXPECT_EQ(lab.NewLines(), Lines());  // an explosion speaks for itself
    EXPECT_EQ(lab.Draw(), (Lines{"#######", "#..b..#", "#..@.g#", "#.....#", "#######"}));
    EXPECT_EQ(lab.First().Hp(), 1);  // it goes off in its turn
    EXPECT_EQ(lab.Player.Hp(), 10);
    EXPECT_EQ(lab.Player.Exp(), 0);
    EXPECT_TRUE(lab.Sys.FieldItems.empty());
}

// Where it comes down, and what the one in its way loses.
TEST(Thrust, SendsAnEnemyAsFarAsTheWayIsFree) {
    TestMasters masters;
    masters.AddEnemy('e', "Egg", 50, 5, 0);
    masters.AddEnemy('m', "Metal", 50, 5, 0).ImageId = 11;
    masters.AddEnemy('Q', "Queen", 50, 5, 0).IsQuad = true;
    const Lines queens = {"########", "#@Q..e.#", "#......#", "########"};
    const struct {
        Lines Floor;
        Loc Landing;
        int32_t InvolvedDamage;
    } kCases[] = {
        {{"########", "#@e....#", "########"}, {1, 5}, 0},
        {{"########", "#@e.####", "########"}, {1, 3}, 0},
        {{"########", "#@e..g.#", "########"}, {1, 4}, 7},
        {{"########", "#@eg...#", "########"}, {1, 2}, 7},
        {{"########", "#@e..m.#", "########"}, {1, 4}, 1},
        {queens, {1, 3}, 7},
        {{"########", "#@Q.e###", "#......#", "########"}, {1, 2}, 7},  // the wall behind it is not reached
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.Floor[1]);
        Lab lab(c.Floor, masters);
        lab.Player.Dir = Dir::E;
        auto& target = *FindEnemy({1, 2}, lab.Sys);
        lab.Use(lab.Player, SkillType::CrystalThrust, {3, 7, 100});
        EXPECT_EQ(target.Loc(), c.Landing);
        EXPECT_LT(target.Hp(), 50);
        int32_t involved = 0;
        for (const auto* enemy : lab.Sys.GetEnemies())
            if (enemy != &target) involved += enemy->MaxHp() - enemy->Hp();
        EXPECT_EQ(involved, c.InvolvedDamage);
    }
}

TEST(Thrust, OutOfTheRoomIsOutOfSight) {
    Lab lab({"###########", "#.@g++++++#", "#..########", "###########"});
    lab.Player.Dir = Dir::E;
    UpdateEnemyVisible(lab.Sys);
    EXPECT_TRUE(lab.First().Visible());
    lab.Use(lab.Player, SkillType::CrystalThrust, {5, 7, 100});
    EXPECT_EQ(lab.First().Loc(), (Loc{1, 8}));
    EXPECT_FALSE(lab.First().Visible());
}

TEST(Thrust, ShovesThePlayerOntoATrap) {
    TestMasters masters;
    auto& ram = masters.AddEnemy('r', "Ram", 50, 9, 0);
    ram.Skill = Skill{SkillType::Thrust, {3, 7, 1, 2}};
    ram.SkillConditionType = SkillConditionType::CanDirectAttack;
    ram.SkillInvokeProbability = 100;
    masters.AddItem(2, "Tea", ItemCategoryType::Potion);
    masters.Others.Trap = {{.Id = 1, .Name = "Hunger", .Skill = Skill{SkillType::DecreaseSatiety, {30}}}};
    Lab lab({"########", "#r@...g#", "########"}, masters);
    lab.Sys.FieldTraps.push_back(std::make_shared<FieldTrap>(lab.Masters->Traps()[0], Loc{1, 5}, lab.Sys));
    auto& giant = *FindEnemy({1, 6}, lab.Sys);
    giant.ApplyStatus(StatusType::DeepSleep);
    lab.Give(2);
    lab.Play("step");
    EXPECT_EQ(lab.Draw()[1], "#r...@g#");
    EXPECT_LT(lab.Player.Hp(), 20);
    EXPECT_EQ(lab.Player.Satiety(), 70);
    ASSERT_EQ(lab.Sys.FieldItems.size(), 1u);  // it fell and spilt the tea ahead
    EXPECT_EQ(lab.Sys.FieldItems[0]->Loc, (Loc{1, 6}));

    lab.Player.Revive();
    lab.Player.UpdateLoc({1, 2});
    lab.Sys.FieldTraps.clear();
    giant.UpdateLoc({1, 5});
    lab.Play("step");
    EXPECT_EQ(lab.Draw()[1], "#r..@g.#");
    EXPECT_EQ(giant.Hp(), 53);
}

// The warp out of the water belongs to the act of somebody who is gone by then.
TEST(Thrust, IntoWaterEndsOnDryGroundAlsoWhenItKillsTheAttacker) {
    TestMasters masters;
    auto& ram = masters.AddEnemy('r', "Ram", 1, 9, 0);
    ram.Skill = Skill{SkillType::Thrust, {3, 7}};
    ram.SkillConditionType = SkillConditionType::CanDirectAttack;
    ram.SkillInvokeProbability = 100;
    Lab lab({"############", "#r@..~##...#", "########...#", "############"}, masters);
    lab.Player.ApplyStatus(StatusType::DirectAttackReflection, {9, 100});
    lab.Play("step");
    EXPECT_TRUE(lab.Sys.GetEnemies().empty());
    EXPECT_FALSE(IsPlayerStandingOnWater(lab.Sys));
    EXPECT_EQ(lab.Player.Position(), lab.Player.Loc().ToPosition());
}

TEST(EnemySkill, FireBreathBurnsTheFirstInItsWay) {
    TestMasters masters;
    masters.AddEnemy('d', "Dragon", 50, 5, 0);
    Lab lab({"##########", "#d...s..@#", "#........#", "##########"}, masters);
    auto& dragon = *FindEnemy({1, 1}, lab.Sys);
    auto& slime = *FindEnemy({1, 5}, lab.Sys);
    dragon.Dir = Dir::E;
    lab.Apply(dragon, SkillType::FireBreath, {3, 3});
    EXPECT_EQ(slime.Hp(), 5);
    EXPECT_EQ(lab.Player.Hp(), 20);
    for (const auto& [loc, dir] : {std::pair(Loc{2, 5}, Dir::E), std::pair(Loc{2, 2}, Dir::SE)}) {
        slime.UpdateLoc({2, 8});
        lab.Player.UpdateLoc(loc);
        dragon.UpdateLoc(loc.Backward(dir));
        dragon.Dir = dir;
        const int32_t hp = lab.Player.Hp();
        lab.Apply(dragon, SkillType::FireBreath, {3, 3});
        EXPECT_EQ(lab.Player.Hp(), hp - 3);
    }
    dragon.Dir = Dir::N;  // at the wall
    lab.Apply(dragon, SkillType::FireBreath, {3, 3});
}

TEST(Crystal, StrikesEverybodyItShould) {
    TestMasters masters;
    masters.AddEnemy('Q', "Queen", 50, 5, 0).IsQuad = true;
    masters.AddEnemy('e', "Egg", 50, 5, 0);
    const Lines floor = {"#########", "#...Q..e#", "#.......#", "#..@e#.e#", "#...e...#", "#########"};
    const auto hurt = [&](SkillType id, std::vector<int32_t> values) {
        Lab lab(floor, masters);
        lab.Player.Dir = Dir::E;
        lab.Use(lab.Player, id, std::move(values));
        std::string who;
        for (const auto* enemy : lab.Sys.GetEnemies()) who += enemy->IsFullHp() ? '.' : char(enemy->Id());
        return who;
    };
    // In the order of the floor: the queen, the far egg above, the one in front, the one behind the wall, the one
    // below.
    EXPECT_EQ(hurt(SkillType::CrystalAttackFront, {100}), "..e..");
    EXPECT_EQ(hurt(SkillType::CrystalAttackFront1, {4, 100, 1}), "..ee.");
    EXPECT_EQ(hurt(SkillType::CrystalAttackFront3, {100, 1}), "Q.e.e");
    EXPECT_EQ(hurt(SkillType::CrystalShoot3, {10}), "Q.e.e");
    EXPECT_EQ(hurt(SkillType::CrystalThroughShoot3, {10}), "Q.eee");
    EXPECT_EQ(hurt(SkillType::CrystalFireballFront3, {9, 9}), "Q.e.e");
    EXPECT_EQ(hurt(SkillType::CrystalAroundDamage, {9, 9}), "Q.e.e");
    EXPECT_EQ(hurt(SkillType::CrystalLightningRange, {9, 9}), "Q.e.e");
    EXPECT_EQ(hurt(SkillType::CrystalSpark, {9, 9}), "Qeeee");
}

TEST(Crystal, ABlastSlowsThoseWhoSurviveIt) {
    TestMasters masters;
    masters.Enemies['s'].IsBoss = true;  // stays where it fell until its death event
    Lab lab({"#####", "#s@g#", "#####"}, masters);
    lab.Use(lab.Player, SkillType::CrystalDestructAndHalfSpeed, {20, 20, 5});
    auto lines = lab.NewLines();
    std::erase_if(lines, [](const auto& line) { return !line.starts_with("ApplyStatus"); });
    EXPECT_EQ(lines, Lines{"ApplyStatusFormat Giant HalfSpeed"});
}

TEST(EnemySkill, FireballsBurnTheFirstAndStatuesReachOnlySoFar) {
    TestMasters masters;
    masters.AddEnemy('k', "Kettle", 50, 5, 0).SkillConditionValue = 2;
    Lab lab({"##########", "#k...s..@#", "##########"}, masters);
    auto& kettle = *FindEnemy({1, 1}, lab.Sys);
    auto& slime = *FindEnemy({1, 5}, lab.Sys);
    kettle.Dir = Dir::E;
    lab.Apply(kettle, SkillType::BabyDragonFireBreath, {3, 3});
    EXPECT_EQ(slime.Hp(), 5);
    lab.Player.UpdateLoc({1, 4});
    lab.Apply(kettle, SkillType::BlockerAttack, {3, 3});
    EXPECT_EQ(lab.Player.Hp(), 20);
    lab.Player.UpdateLoc({1, 3});
    lab.Apply(kettle, SkillType::BlockerAttack, {3, 3});
    EXPECT_EQ(lab.Player.Hp(), 17);
}

TEST(BossSkill, ABeamAsWideAsItsDragonBurnsEverybodyUpToTheWall) {
    TestMasters masters;
    masters.AddEnemy('Q', "Dragon", 50, 5, 0).IsQuad = true;
    masters.AddEnemy('L', "Large", 50, 5, 0).IsQuad = true;
    const Lines floor = {"############", "#Q.@..s...g#", "#....s..L..#", "#...s......#", "############"};
    Lab lab(floor, masters);
    lab.First().Dir = Dir::E;
    lab.Apply(lab.First(), SkillType::BossDragonBeam, {3, 3});
    EXPECT_EQ(lab.Player.Hp(), 17);
    std::string hurt;  // each once
    for (const auto* enemy : lab.Sys.GetEnemies()) hurt += std::to_string(enemy->MaxHp() - enemy->Hp());
    EXPECT_EQ(hurt, "033330");
}

TEST(BossSkill, ProtectionFromDevilsCountsAndNeverHeals) {
    TestMasters masters;
    for (const auto& [letter, second] : {std::pair('a', 100), std::pair('b', 120), std::pair('c', 150)})
        masters.AddEnemy(letter, "Priest", 200, 1, 0).Abilities = {{AbilityType::DevilProtector, 150},
                                                                   {AbilityType::DevilProtector, second}};
    Lab lab({"#######", "#@.sabc#", "#######"}, masters);
    const SkillBase crush(SkillType::BossSkillAttack, {99, 99}, {});
    Lines hps;
    for (auto* priest : lab.Sys.GetEnemies()) {
        if (priest == &lab.First()) continue;
        Finish(lab, crush.Apply(lab.First(), *priest, lab.Sys));
        hps.push_back(std::to_string(priest->Hp()));
    }
    EXPECT_EQ(hps, (Lines{"151", "181", "200"}));
}

TEST(EnemySkill, ThievesAreOffWithItAndLeaveItWhereTheyFall) {
    TestMasters masters;
    masters.AddItem(8, "Gold", ItemCategoryType::Gold);
    masters.AddItem(2, "Tea", ItemCategoryType::Potion);
    Lab lab(kRoom, masters);
    auto& thief = lab.First();
    lab.Player.Gold = 1000;
    lab.Apply(thief, SkillType::StealGold);
    EXPECT_EQ(lab.Player.Gold, 700);
    EXPECT_EQ(thief.StolenItem->Value(), 300);
    EXPECT_EQ(thief.StrategyType, StrategyType::NaiveRunaway);
    lab.Give(2);
    lab.Apply(thief, SkillType::StealItem);
    EXPECT_TRUE(lab.Player.Items().empty());
    EXPECT_EQ(lab.NewLines(), (Lines{"SkillStealGold", "SkillStealItemFormat Rusk Tea"}));
    thief.OnDied(DeathCauseType::Player, false);
    ASSERT_EQ(lab.Sys.FieldItems.size(), 1u);
    EXPECT_EQ(lab.Sys.FieldItems[0]->Item->MasterId(), 2);
}

TEST(EnemySkill, WhatAThiefHasTakenStaysHoweverItGoes) {
    for (const bool isTransformed : {true, false}) {
        TestMasters masters;
        masters.AddItem(2, "Tea", ItemCategoryType::Potion);
        masters.AddEnemy('B', "Boss", 1, 1, 0).IsBoss = true;
        Lab lab({"#######", "#@B.s.#", "#.....#", "#######"}, masters);
        auto& thief = *FindEnemy({1, 4}, lab.Sys);
        thief.StolenItem = lab.Sys.ItemFactory.CreateWithValue(*lab.Masters->GetItem(2), 1);
        if (isTransformed)
            Finish(lab, Proc::TryTransformEnemy(thief, 'g', false, lab.Sys));
        else
            lab.Play("attack E");  // its boss falls, and it with him
        EXPECT_FALSE(thief.IsOnFloor());
        const auto& left = lab.Sys.FieldItems;
        EXPECT_TRUE(left.size() == 1 && left[0]->Item->MasterId() == 2) << isTransformed;
    }
}

TEST(Equipment, GetsWorseAndBetter) {
    TestMasters masters;
    masters.AddItem(1, "Lid", ItemCategoryType::Shield);
    Lab lab(kRoom, masters);
    lab.Use(lab.Player, SkillType::UpgradeEquippedSheild, {1, 100, 3});
    const auto lid = lab.Give(1, 9);
    lab.Player.Equip(lid);
    lid->IsCursed = true;
    lab.Apply(lab.First(), SkillType::DowngradeShieldAttack, {1});
    EXPECT_EQ(lid->Value(), 8);
    lab.Use(lab.Player, SkillType::UpgradeEquippedSheild, {1, 100, 3});
    EXPECT_EQ(lid->Value(), 10);
    EXPECT_FALSE(lid->IsCursed);
    lab.Use(lab.Player, SkillType::CrystalNoEffectDowngradeEquippedShield, {});
    lab.Apply(lab.First(), SkillType::DowngradeShieldAttack, {1});
    EXPECT_EQ(lid->Value(), 10);
}

// On real floors, in every way and by whoever carries it.
TEST(Skill, EachComesToAnEndAndTheTurnsGoOn) {
    const auto& masters = pelmora::Masters();
    std::vector<std::pair<Skill, SkillOwner>> all;
    for (const auto& item : masters.Items())
        if (item.Skill) all.push_back({*item.Skill, {.Type = SkillOwnerType::Item, .Item = &item}});
    for (const auto& trap : masters.Traps())
        if (trap.Skill) all.push_back({*trap.Skill, {.Type = SkillOwnerType::Trap, .Trap = &trap}});
    for (const auto& enemy : masters.Enemies())
        if (enemy.Skill) all.push_back({*enemy.Skill, {.Type = SkillOwnerType::Enemy, .Enemy = &enemy}});

    for (std::size_t i = 0; i < all.size(); i++) {
        const SkillBase skill(all[i].first, all[i].second);
        SCOPED_TRACE("skill " + std::to_string(int(all[i].first.Id)));
        WholeRun run(masters, 2 + int32_t(i % 6), uint32_t(i), 1 + int32_t(i % 9));
        auto& player = run.Sys.Player();
        for (int way = 0; way < 4 && run.IsAsked(); way++) {
            player.Revive();
            player.RemoveStatusAll();
            for (const Loc loc : player.Loc().Neighbors())
                if (CanPlaceCharacter(loc, true, run.Sys)) PlaceEnemy(1 + way, loc, Dir::S, false, run.Sys);
            auto& enemy = *run.Sys.GetEnemies().back();
            player.Dir = player.Toward(enemy);
            if (way == 0) Finish(run, skill.Use(player, run.Sys));
            if (way == 1) Finish(run, skill.Hit(player, enemy, run.Sys));
            if (way == 2) Finish(run, skill.Apply(enemy, player, run.Sys));
            const bool isCrystal = skill.SkillId() >= SkillType::CrystalHeal;  // nobody else has them
            if (way == 3 && !isCrystal) Finish(run, skill.Use(enemy, run.Sys));
            run.Do({PlayerActType::Attack, player.Dir});
        }
    }
}

}  // namespace
}  // namespace pelmora

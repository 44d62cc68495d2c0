// How long the player waits: ticks from a command to the next one that counts, with the drawings that ship.
#include <gtest/gtest.h>

#include "dungeon/fixture.h"
#include "dungeon/whole_run.h"
#include "masterdata/skill_type.h"
#include "masterdata/strategy_type.h"
#include "masterdata/tables.h"
#include "savedata/player_act_type.h"

namespace pelmora {
namespace {

template <class Run>
int TicksUntilAsked(Run& run) {
    int ticks = 0;
    for (; run.Sys.State() != GameState::WaitInput && ticks < 1000; ticks++) run.Tick();
    return ticks;
}

TEST(Waiting, TheNextKeyCountsSoon) {
    TestMasters masters;
    constexpr int kTea = 1, kBun = 2, kSlime = 1, kMouse = 7;
    masters.AddItem(kTea, "Tea", ItemCategoryType::Potion, Skill{SkillType::CureHp, {30}});
    masters.AddItem(kBun, "Bun", ItemCategoryType::Food, Skill{SkillType::Bread, {30}});
    masters.Hero.InitialHp = 500;
    masters.Hero.ImageId = 1;
    masters.Enemies['g'].ImageId = kSlime;
    masters.Enemies['s'].ImageId = kSlime;
    masters.Enemies['s'].Hp = 1;
    masters.AddEnemy('m', "Mouse", 60, 4, 1).ImageId = kMouse;
    auto& teacher = masters.AddEnemy('t', "Teacher", 1, 4, 1);
    teacher.Exp = 25;
    teacher.ImageId = kSlime;
    auto& tailor = masters.AddEnemy('b', "Tailor", 60, 4, 1);
    tailor.ImageId = kMouse;
    tailor.Skill = Skill{SkillType::Shadowbind, {4}};
    tailor.SkillMotionId = SkillMotionType::Attack;
    tailor.SkillConditionType = SkillConditionType::CanDirectAttack;
    tailor.SkillInvokeProbability = 100;
    const auto tables = masters.Build();

    const auto blow = [](TestRun&) { return PlayerActRecord{PlayerActType::Attack, Dir::E}; };
    const auto drink = [](TestRun& run) {
        run.Sys.Player().DamageHp(100, {}, {}, run.Sys.Random());
        return PlayerActRecord{PlayerActType::UseOwnItem, Dir::E, run.Give(kTea)->Id};
    };
    const auto drinkAtFullHp = [](TestRun& run) {
        return PlayerActRecord{PlayerActType::UseOwnItem, Dir::E, run.Give(kTea)->Id};
    };
    const auto eat = [](TestRun& run) {
        return PlayerActRecord{PlayerActType::UseOwnItem, Dir::E, run.Give(kBun)->Id};
    };
    const std::vector<std::string> hall = {"######", "#@...#", "#....#", "#...g#", "######"};  // the giant comes nearer
    const struct {
        const char* What;
        std::vector<std::string> Floor;
        PlayerActRecord (*Command)(TestRun&);
        int Most;
    } cases[] = {
        {"a blow and one answer", {"#####", "#@g.#", "#####"}, blow, 55},
        {"a blow and one answer", {"#####", "#@m.#", "#####"}, blow, 45},
        {"a kill", {"#####", "#@s.#", "#####"}, blow, 60},
        {"a new level", {"#####", "#@t.#", "#####"}, blow, 145},
        {"a blow at nobody", hall, blow, 30},
        {"drinking", hall, drink, 120},
        {"drinking at full HP", hall, drinkAtFullHp, 100},
        {"eating", hall, eat, 90},
        {"a blow among four", {"#####", "#.m.#", "#g@g#", "#.m.#", "#####"}, blow, 130},
        {"a blow among seven", {"#####", "#gmg#", "#m@g#", "#gm.#", "#####"}, blow, 210},
        {"a blow among ten, one of whom binds the player",
         {"#######", "#..g..#", "#.gmg.#", "#.m@g.#", "#.gmb.#", "#..m..#", "#######"},
         blow,
         300},
        {"tea among seven", {"#####", "#gmg#", "#m@g#", "#gm.#", "#####"}, drink, 300},
    };
    for (const auto& c : cases) {
        TestRun run(c.Floor, tables, 1, 0, {.assetFolder = BINARY_DIR "/assets"});
        run.Idle();
        run.Sys.Execute(c.Command(run));
        EXPECT_LE(TicksUntilAsked(run), c.Most) << c.What;
    }

    const auto cellar = SmallCellar().Build();
    WholeRun run(*cellar, 1, 5);
    run.Sys.MoveNextFloor(2, {.IsPlaySe = true});
    EXPECT_LE(TicksUntilAsked(run), 165) << "stairs, behind the question";
}

}  // namespace
}  // namespace pelmora

// What the game's own enemies do, each at home.
#include <gtest/gtest.h>

#include "dungeon/fixture.h"
#include "dungeon/whole_run.h"
#include "masterdata/tables.h"

namespace pelmora {
namespace {

struct Home {
    int32_t Dungeon, Floor;
};
// Most are drawn for some floor; bosses wait on a last one. A few come only out of others.
std::map<int32_t, Home> FindHomes(const MasterRepository& masters) {
    std::map<int32_t, Home> homes;
    for (const auto& dungeon : masters.Dungeons()) {
        for (int32_t floor = 1; floor <= dungeon.FloorCount; floor++)
            if (const auto* row = masters.GetFloor(dungeon.FloorId + floor - 1))
                for (const auto& enemy : masters.FloorEnemies())
                    if (enemy.SettingId == row->FloorEnemySettingId.value_or(row->SettingId))
                        homes.insert({enemy.EnemyId, {dungeon.Id, floor}});
        const WholeRun run(masters, dungeon.Id, 1, dungeon.FloorCount);
        for (const auto* enemy : run.Sys.GetEnemies()) homes.insert({enemy->Id(), {dungeon.Id, dungeon.FloorCount}});
    }
    return homes;
}

// Alone with the player in a room of its floor, with what its skill needs: prey, bread, somebody to heal or to join.
class Fight : public WholeRun {
public:
    Fight(const MasterRepository& masters, const EnemyMaster& master, Home home)
        : WholeRun(masters, home.Dungeon, uint32_t(master.Id), home.Floor) {
        for (auto* other : EnemyList(Sys.GetEnemies())) Sys.RemoveEnemy(*other, DeathCauseType::System);
        Sys.FieldItems.clear();
        Sys.FieldTraps.clear();
        Player.IncreaseMaxHp(3000);
        Player.UpdateHp(Player.MaxHp());
        _watch += Player.HpData.Subscribe([this](HpData now) { IsHurt |= now.Hp < now.MaxHp; });
        Player.Gold = 9999;
        for (const int32_t id : {100, 200, 400, 400, 400}) {
            const auto item = Sys.ItemFactory.CreateWithValue(*masters.GetItem(id), 3);
            Sys.AddPlayerItem(item);
            if (!item->IsType(ItemCategoryType::Food)) Player.Equip(item);
        }
        Opponent = Sys.PlaceEnemy(master.Id, FindPlace(master.IsQuad), Dir::S, false);
        if (master.SkillId() == SkillType::HealEnemy) PlaceFriend(1).SwapHp(1);
        if (master.SkillId() == SkillType::SwordSlimeFusion) {
            PlaceFriend(master.StrategyRestValues[0]);
            Opponent->ApplyStatus(StatusType::Shadowbind);  // or it would leave for the player
        }
        if (master.StrategyId == StrategyType::BreadPursuer)
            Sys.DropItemToFloor(*Sys.DungeonSettingMaster().BreadMasterId, 1, Opponent->Loc());
    }
    // The player looks on, and strikes now and then; nobody dies of it.
    void PlayTurn(int turn) {
        Sys.Dungeon().FloorTurnCount = 1;  // nobody else ever comes
        Player.RemoveStatusAll();
        Player.UpdateHp(Player.MaxHp());
        Player.IncreaseSatiety(100);
        if (Opponent->Hp() > 0) Opponent->HealHp(9999);
        const Dir dir = Player.Toward(*Opponent);
        Do({turn % 5 == 4 ? PlayerActType::Attack : PlayerActType::Stepping, dir});
    }

    pelmora::Player& Player = Sys.Player();
    Enemy* Opponent;
    bool IsHurt = false;

private:
    Scope _watch;
    Loc FindPlace(bool isQuad) {  // the nearest, but a cell away
        const Loc player = Player.Loc();
        auto cells = Sys.Floor().CollectRoomCellLocs();
        std::ranges::stable_sort(cells, {}, [&](Loc loc) { return loc.SquareDistance(player); });
        const auto isFree = [&](Loc loc) { return Sys.CanPlaceCharacter(loc, true) && !loc.IsNeighbor(player); };
        for (const Loc loc : cells)
            if (isQuad ? std::ranges::all_of(loc.Quad(), isFree) : isFree(loc)) return loc;
        throw std::runtime_error("no place");
    }
    Enemy& PlaceFriend(int32_t id) {
        for (const Loc loc : Opponent->Neighbors())
            if (Sys.CanPlaceCharacter(loc, true)) {
                auto& one = *Sys.PlaceEnemy(id, loc, Dir::S, false);
                one.ApplyStatus(StatusType::Sleep);
                return one;
            }
        throw std::runtime_error("no place");
    }
};

// What a skill that rides on blows can leave on the player.
std::string Marks(const Player& player) {
    std::string marks = player.IsStatus(StatusType::PersistentPoison) ? "poisoned " : "";
    for (const auto& item : player.Items()) marks += std::to_string(item->Value()) + (item->IsCursed ? "!" : " ");
    return marks;
}

TEST(Enemy, EachOfTheGameDoesWhatItsStrategyAndItsSkillSay) {
    using enum StrategyType;
    const auto& masters = pelmora::Masters();
    auto homes = FindHomes(masters);
    for (const auto& master : masters.Enemies()) {
        SCOPED_TRACE(master.Name);
        const Home home = homes.insert({master.Id, master.IsQuad ? homes.at(21) : Home{9, 30}}).first->second;
        Fight fight(masters, master, home);
        const SkillBase skill = fight.Opponent->Skill;
        const bool isBuilt = skill.SkillId() == master.SkillId();
        const bool isRiding = isBuilt && (skill.IsSideEffect() || skill.Kind().IsAdditional);
        const bool isSpeaking = fight.Opponent->CanInvokeSkill() && !fight.Opponent->IsDevil();
        const auto words = Format(master.SkillInvokeMessage, master.Name);

        bool isMarked = !isRiding, hasSpoken = false;
        for (int turn = 0; turn < 200 && fight.IsAsked() && !(fight.IsHurt && isMarked && hasSpoken); turn++) {
            const auto before = Marks(fight.Player);
            fight.PlayTurn(turn);
            isMarked |= Marks(fight.Player) != before;
            hasSpoken |= std::ranges::count(fight.Sys.Msg().Messages(), words) > 0;
        }
        const auto strategy = master.StrategyId;
        const bool isFleeing = strategy == Runaway || strategy == RunawayDoubleSpeed || strategy == NaiveRunaway;
        EXPECT_TRUE(isFleeing ? !fight.IsHurt : fight.IsHurt || !isBuilt);
        EXPECT_TRUE(hasSpoken == isSpeaking || !isBuilt);
        EXPECT_TRUE(isMarked);
    }
}

// ── choices, on small floors

EnemyMaster& AddCaster(TestMasters& masters, char letter, SkillType skill, std::vector<int32_t> values) {
    auto& row = masters.AddEnemy(letter, std::string(1, letter), 50, 3, 0);
    row.Skill = Skill{skill, std::move(values)};
    row.SkillConditionType = SkillConditionType::Any;
    row.SkillInvokeProbability = 100;
    row.SkillInvokeMessage = "{0} casts";
    return row;
}
EnemyMaster& AddBoss(TestMasters& masters, char letter, StrategyType strategy) {
    auto& row = masters.AddEnemy(letter, std::string(1, letter), 50, 3, 0);
    row.StrategyId = strategy;
    row.AttackMotionId = EnemyAttackMotionType::Boss;
    row.IsBoss = row.IsQuad = true;
    return row;
}

TEST(EnemyChoice, AHealerTendsTheWeakestNearItAndPassesASealOn) {
    TestMasters masters;
    AddCaster(masters, 'h', SkillType::HealEnemy, {3, 5, 5});
    TestRun run({"#########", "#@..h.s.#", "#....g..#", "#########"}, masters);
    auto& slime = *run.Sys.FindEnemy({1, 6});
    auto& giant = *run.Sys.FindEnemy({2, 5});
    run.Play("step");
    EXPECT_TRUE(run.Log().empty());  // everybody is well
    slime.SwapHp(2);
    giant.SwapHp(30);
    run.Play("step");
    EXPECT_EQ(slime.Hp(), 7);
    EXPECT_EQ(giant.Hp(), 30);
    run.Sys.Player().UpdateHp(3);
    run.Sys.Player().ApplyStatus(StatusType::Seal, {9});
    run.Play("step");
    EXPECT_GT(run.Sys.Player().Hp(), 3);
}

TEST(EnemyChoice, AConfusedBlockerTakesAnybodyForThePlayer) {
    TestMasters masters;
    AddCaster(masters, 'b', SkillType::Shadowbind, {2}).StrategyId = StrategyType::Blocker;
    TestRun run({"#########", "#@..b..s#", "#########"}, masters);
    auto& blocker = *run.Sys.FindEnemy({1, 4});
    auto& slime = *run.Sys.FindEnemy({1, 7});
    slime.ApplyStatus(StatusType::Sleep);
    run.Play("step, step, step");
    EXPECT_FALSE(slime.IsStatus(StatusType::Shadowbind));
    blocker.ApplyStatus(StatusType::Confusion, {99});
    bool isSlime = false, isPlayer = false;
    for (int turn = 0; turn < 12; turn++) {
        run.Sys.Player().RemoveStatusAll();
        run.Play("step");
        isSlime |= slime.IsStatus(StatusType::Shadowbind);
        isPlayer |= run.Sys.Player().IsStatus(StatusType::Shadowbind);
    }
    EXPECT_TRUE(isSlime && isPlayer);
    EXPECT_EQ(blocker.Loc(), (Loc{1, 4}));
}

TEST(EnemyChoice, AHoundDispelsWhatMakesThePlayerTooQuick) {
    TestMasters masters;
    auto& hound = AddCaster(masters, 'h', SkillType::Confusion, {4});
    hound.StrategyId = StrategyType::BreadPursuer;
    hound.SkillConditionType = SkillConditionType::BreadPursuerAndTargetStatusIsDoubleSpeed;
    TestRun run({"#####", "#@h.#", "#####"}, masters);
    run.Play("step");
    EXPECT_EQ(run.Log(), std::vector<std::string>{"TakeDamageFromMessageFormat h 3"});
    run.Sys.Player().ApplyStatus(StatusType::DoubleSpeed, {9});
    run.Play("step, step");
    EXPECT_EQ(run.Log()[1], "h casts");
    EXPECT_FALSE(run.Sys.Player().IsStatus(StatusType::Confusion));
}

TEST(EnemyChoice, TheDevilTakesBlessingsThatHaveLasted) {
    TestMasters masters;
    auto& devil = AddBoss(masters, 'D', StrategyType::DevilOrDevilDragon);
    devil.ImageId = 18;
    devil.StrategyValue1 = 4;
    devil.StrategyRestValues = {0, 100};
    devil.Skill = Skill{SkillType::Confusion, {4}};
    TestRun run({"#########", "#@..D...#", "#.......#", "#########"}, masters);
    auto& player = run.Sys.Player();
    run.First().ApplyStatus(StatusType::Shadowbind);
    player.ApplyStatus(StatusType::OffenseUp, {99});
    player.ApplyStatus(StatusType::Adversity, {99, 100, 100});
    run.Play("step, step");
    EXPECT_TRUE(player.IsStatus(StatusType::OffenseUp));
    run.Play("step");
    EXPECT_FALSE(player.IsStatus(StatusType::OffenseUp));
    EXPECT_TRUE(player.IsStatus(StatusType::Adversity));
    EXPECT_EQ(run.Log(), std::vector<std::string>{"BuffDeactivation Rusk"});
}

// The way around leads away from the player at first.
TEST(EnemyChoice, OnlyCrownedSlimesLookForAWayAround) {
    for (const auto strategy : {StrategyType::DivisionByPhysicalDamage, StrategyType::DivisionByPhysicalDamageCrown}) {
        TestMasters masters;
        AddBoss(masters, 'K', strategy);
        TestRun run({"##########", "#........#", "#........#", "#..s.....#", "#..s.....#", "#@.sK....#", "#..s.....#",
                     "##########"},
                    masters);
        for (auto* enemy : run.Sys.GetEnemies())
            if (!enemy->IsBoss()) enemy->ApplyStatus(StatusType::Sleep);
        for (int turn = 0; turn < 12; turn++) run.Play("step");
        EXPECT_EQ(run.Sys.Player().Hp() < 20, strategy == StrategyType::DivisionByPhysicalDamageCrown);
    }
}

TEST(EnemyChoice, AFickleBossChangesWhenItsTimeIsUpAlsoAQuickOneOnlyOnce) {
    TestMasters masters;
    for (const auto& [letter, other] : {std::pair('F', 'I'), std::pair('I', 'F')}) {
        auto& flask = AddBoss(masters, letter, StrategyType::AttributeChanger);
        flask.StrategyValue1 = other;
        flask.StrategyValue2 = 3;
    }
    TestRun run({"######", "#@F..#", "#....#", "######"}, masters);
    run.First().ApplyStatus(StatusType::DoubleSpeed, {99});
    run.Play("step, step");
    EXPECT_EQ(run.First().Name(), "F");
    run.Play("step");
    ASSERT_EQ(run.Sys.GetEnemies().size(), 1u);
    EXPECT_EQ(run.First().Name(), "I");
}

TEST(Blow, TwoInOneMotionEachCount) {
    TestMasters masters;
    masters.Enemies['s'].AttackMotionId = EnemyAttackMotionType::Samurai;
    TestRun run({"#####", "#@s.#", "#####"}, masters);
    run.Play("step");
    const std::string one = "TakeDamageFromMessageFormat Slime 4";
    EXPECT_EQ(run.Log(), (std::vector<std::string>{one, one}));
    EXPECT_EQ(run.Sys.Player().Hp(), 12);
    run.First().ApplyStatus(StatusType::Seal, {1});
    run.Play("step");
    EXPECT_EQ(run.Sys.Player().Hp(), 8);
    run.Sys.Player().ApplyStatus(StatusType::DirectAttackReflection, {9, 50});
    run.Play("step");
    EXPECT_EQ(run.Sys.Player().Hp(), 0);  // the second blow is struck all the same
}

}  // namespace
}  // namespace pelmora

// What the game's own enemies do, each at home.
#include <gtest/gtest.h>

#include "dungeon/core/dungeon.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/drops.h"
#include "dungeon/core/run/enemy_changes.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/fixture.h"
#include "dungeon/whole_run.h"
#include "masterdata/game_setting.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"
#include "masterdata/tables.h"
#include "savedata/player_act_type.h"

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
            AddPlayerItem(item, Sys);
            if (!item->IsType(ItemCategoryType::Food)) Player.Equip(item);
        }
        Opponent = PlaceEnemy(master.Id, FindPlace(master.IsQuad), Dir::S, false, Sys);
        if (master.SkillId() == SkillType::HealEnemy) PlaceFriend(1).SwapHp(1);
        if (master.SkillId() == SkillType::SwordSlimeFusion) {
            PlaceFriend(master.StrategyRestValues[0]);
            Opponent->ApplyStatus(StatusType::Shadowbind);  // or it would leave for the player
        }
        if (master.StrategyId == StrategyType::BreadPursuer)
            DropItemToFloor(*Sys.DungeonSettingMaster().BreadMasterId, 1, Opponent->Loc(), Sys);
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
        const auto isFree = [&](Loc loc) { return CanPlaceCharacter(loc, true, Sys) && !loc.IsNeighbor(player); };
        for (const Loc loc : cells)
            if (isQuad ? std::ranges::all_of(loc.Quad(), isFree) : isFree(loc)) return loc;
        throw std::runtime_error("no place");
    }
    Enemy& PlaceFriend(int32_t id) {
        for (const Loc loc : Opponent->Neighbors())
            if (CanPlaceCharacter(loc, true, Sys)) {
                auto& one = *PlaceEnemy(id, loc, Dir::S, false, Sys);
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
        auto words = Format(master.SkillInvokeMessage, master.Name);
        if (const auto at = words.find("$hero"); at != words.npos) words.replace(at, 5, fight.Player.Name());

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

TEST(Enemy, NoTrickEndsTheFightWithABoss) {
    const auto& masters = pelmora::Masters();
    for (const auto& master : masters.Enemies()) {
        if (!master.IsBoss) continue;
        SCOPED_TRACE(master.Name);
        Fight fight(masters, master, {3, 15});
        auto& boss = *fight.Opponent;
        const auto hit = [&](SkillType id, std::vector<int32_t> values) {
            const SkillBase skill(id, std::move(values), {});
            Finish(fight, skill.Hit(fight.Player, boss, fight.Sys));
        };
        fight.Player.UpdateHp(5);
        for (const auto id : {SkillType::SwapHp, SkillType::HalveHp, SkillType::TimeBomb}) hit(id, {3, 1, 1});
        EXPECT_TRUE(boss.IsFullHp() && !boss.IsStatus(StatusType::TimeBomb));

        int asleep = 0;
        for (int tries = 0; tries < 40; tries++) {
            hit(SkillType::DeepSleep, {6});
            asleep += boss.RemoveStatus(StatusType::DeepSleep);
        }
        EXPECT_TRUE(asleep > 5 && asleep < 35) << asleep;

        fight.Player.UpdateLoc(boss.Neighbors().front());
        const SkillBase mine(SkillType::Blast, {1}, {});
        Finish(fight, mine.Use(fight.Player, fight.Sys));
        EXPECT_EQ(boss.Hp(), master.Hp - master.Hp / 10);
    }
}

}  // namespace
}  // namespace pelmora

// Plays every puzzle of the game: its solution, a likely mistake, and the ways of those who use nothing.
#include <gtest/gtest.h>

#include "dungeon/core/dungeon.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/whole_run.h"
#include "masterdata/status_type.h"
#include "masterdata/tables.h"
#include "savedata/player_act_type.h"

namespace pelmora {
namespace {

constexpr int32_t kPuzzleDungeon = 11;
constexpr uint32_t kPuzzleSeeds = 30;

// One try at a floor. Commands do nothing once it is solved or the player has fallen.
class PuzzleTry {
public:
    PuzzleTry(int32_t floor, uint32_t seed) : _run(Masters(), kPuzzleDungeon, seed, floor), _floor(floor) {}

    bool IsSolved() const { return !_run.IsAsked() || _run.Sys.Dungeon().FloorNumber > _floor; }

    PuzzleTry& Walk(std::initializer_list<Dir> dirs) {
        for (const Dir dir : dirs) Do({PlayerActType::Move, dir});
        return *this;
    }
    PuzzleTry& Wait(int turns) {
        while (turns-- > 0) Do({PlayerActType::Stepping, Dir::S});
        return *this;
    }
    PuzzleTry& Use(int32_t item, Dir dir = Dir::S) { return Do({PlayerActType::UseOwnItem, dir, FindOwn(item)}); }
    PuzzleTry& Throw(int32_t item, Dir dir) { return Do({PlayerActType::ThrowOwnItem2, dir, FindOwn(item)}); }
    PuzzleTry& UseUp(int32_t wand, Dir dir) {
        while (IsOpen() && FindOwn(wand)) Use(wand, dir);
        return *this;
    }
    PuzzleTry& ShootUp(int32_t arrows, Dir dir) {
        while (IsOpen() && FindOwn(arrows)) Throw(arrows, dir);
        return *this;
    }
    PuzzleTry& WaitForEnemy(Dir dir) {
        for (int i = 0; i < 20 && !FindFrontEnemy(Here(), dir, 10, _run.Sys).Target; i++) Wait(1);
        return *this;
    }
    // Again and again, until a trap has lit the player's fuse.
    PuzzleTry& WalkUntilLit(std::initializer_list<Dir> dirs) {
        while (IsOpen() && !_run.Sys.Player().IsStatus(StatusType::TimeBomb)) Walk(dirs);
        return *this;
    }
    // Straight on, until a trap takes the player elsewhere.
    PuzzleTry& WalkOn(Dir dir, int steps) {
        while (steps-- > 0) {
            const Loc next = Here().Forward(dir);
            Walk({dir});
            if (Here() != next) break;
        }
        return *this;
    }

    // The shortest way to the stairs, striking whoever stands in it.
    void Leave() {
        if (IsOpen() && Here() == Stairs()) Walk({Dir::W});  // they ask only whoever steps onto them
        for (int i = 0; i < 60 && IsOpen(); i++)
            if (const auto way = _run.WayTo(Stairs())) Advance(*way);
    }
    // Runs for the stairs whenever no enemy is in the way, and otherwise about, to draw the enemies off.
    void RunRound(uint32_t seed) {
        VisualRandom random(seed);
        for (int i = 0; i < 100 && IsOpen() && _run.WayTo(Stairs()); i++) {
            std::vector<Loc> enemies;
            for (const auto* enemy : _run.Sys.GetEnemies()) enemies.push_back(enemy->Loc());
            PathFinderMap map(_run.Sys.Floor(), enemies);
            const auto path =
                AStarPathFinder(10000, true).GetReversalPath(Here().ToGraphPosition(), Stairs().ToGraphPosition(), map);
            Advance(path.size() < 2 ? Dir(random.Range(0, 8))
                                    : Here().Toward(Loc::FromGraphPosition(path[path.size() - 2])));
        }
    }

private:
    bool IsOpen() const { return !_hasFallen && !IsSolved(); }
    Loc Here() const { return _run.Sys.Player().Loc(); }
    Loc Stairs() const { return _run.Sys.Floor().StairsLoc(); }
    int32_t FindOwn(int32_t masterId) const {  // 0 when there is none, or only an empty wand
        for (const auto& item : _run.Sys.Player().Items())
            if (item->MasterId() == masterId && (!item->IsWand() || item->Value() > 0)) return item->Id;
        return 0;
    }
    void Advance(Dir dir) {
        Do({FindEnemy(Here().Forward(dir), _run.Sys) ? PlayerActType::Attack : PlayerActType::Move, dir});
    }
    PuzzleTry& Do(const PlayerActRecord& command) {
        if (!IsOpen()) return *this;
        const int32_t turn = _run.Sys.Dungeon().FloorTurnCount;
        _run.Do(command);
        _hasFallen = _run.Sys.Dungeon().FloorTurnCount < turn;  // a fall begins the floor again
        return *this;
    }

    WholeRun _run;
    int32_t _floor;
    bool _hasFallen = false;
};

struct Puzzle {
    using Play = void (*)(PuzzleTry&);
    int32_t Floor;
    Play Solution, Mistake;  // the walk to the stairs follows both
};

std::vector<Puzzle> AllPuzzles() {
    using enum Dir;
    enum : int32_t {
        RollingPin = 100,
        Toothpicks = 300,
        Bun = 400,
        Chamomile = 502,
        CarrotJuice = 508,
        SwapWand = 700,
        ElsewhereWand = 701,
        HalfPriceWand = 706,
        CountdownWand = 708
    };
    using T = PuzzleTry&;
    // clang-format off
    return {
        {1, [](T t) { t.Walk({S}).Throw(Chamomile, N).Walk({N, NW, N, NE}); },
            [](T t) { t.Walk({S}).Wait(1).Throw(Chamomile, N); }},
        {2, [](T t) { t.Walk({W, W, E}).WaitForEnemy(S).Use(SwapWand, S); },
            [](T t) { t.Walk({W, W}).UseUp(SwapWand, E); }},
        {3, [](T t) { t.Walk({N, NW, NE, E, E, SE, S, S, SW, SW}); },
            [](T t) { t.Walk({N, NW, W, SW, S, SE, SE, SE, NE}); }},
        {4, [](T t) { t.Walk({W, NW, N, S, S, S, S, N}).ShootUp(Toothpicks, E); },
            [](T t) { t.Walk({W, NW, N, S, S}).ShootUp(Toothpicks, E); }},
        {5, [](T t) { t.Walk({E}).Throw(Bun, SW); },
            [](T t) { t.Walk({E}).Throw(Bun, W); }},
        {6, [](T t) { t.Walk({SE, E}).Use(ElsewhereWand, N).Walk({N, N, N}).Use(ElsewhereWand, N); },
            [](T t) { t.Walk({SE, E}).Use(ElsewhereWand, N); }},
        {7, [](T t) { t.Walk({N}).Use(SwapWand, NW).Use(SwapWand, E).Use(SwapWand, SW).Use(SwapWand, SE); },
            [](T t) { t.Walk({N, S}).Use(SwapWand, E).UseUp(SwapWand, SW); }},
        {8, [](T t) { t.Walk({S}).Use(CarrotJuice).Walk({W, W, W}).WalkUntilLit({S, N}).Walk({S}).WalkOn(E, 6).Wait(5); },
            [](T t) { t.Walk({S}).Use(CarrotJuice).Walk({S}).WalkOn(W, 3); }},
        {9, [](T t) { t.Walk({SW, SW, S}).UseUp(HalfPriceWand, N).Throw(RollingPin, N); },
            [](T t) { t.Walk({SW, SW, S}).Use(RollingPin); }},
        {10, [](T t) { t.Walk({W}).Throw(Chamomile, E).Walk({E, E}).Use(CountdownWand, E).Walk({W, W}).Wait(2); },
             [](T t) { t.Walk({W}).Wait(1).Throw(Chamomile, E); }},
    };
    // clang-format on
}

// How many of the seeds' tries reach the stairs.
uint32_t CountSolved(int32_t floor, const std::function<void(PuzzleTry&, uint32_t seed)>& play) {
    uint32_t solved = 0;
    for (uint32_t seed = 1; seed <= kPuzzleSeeds; seed++) {
        PuzzleTry attempt(floor, seed);
        play(attempt, seed);
        attempt.Leave();
        solved += attempt.IsSolved();
    }
    return solved;
}

TEST(Puzzles, OnlyTheirTricksSolveThem) {
    const auto puzzles = AllPuzzles();
    ASSERT_EQ(std::ssize(puzzles), Masters().GetDungeon(kPuzzleDungeon)->FloorCount);
    for (const auto& p : puzzles) {
        SCOPED_TRACE("floor " + std::to_string(p.Floor));
        EXPECT_EQ(CountSolved(p.Floor, [&](PuzzleTry& t, uint32_t) { p.Solution(t); }), kPuzzleSeeds) << "solution";
        EXPECT_EQ(CountSolved(p.Floor, [&](PuzzleTry& t, uint32_t) { p.Mistake(t); }), 0u) << "mistake";
        EXPECT_EQ(CountSolved(p.Floor, [](PuzzleTry&, uint32_t) {}), 0u) << "plain walk";
        EXPECT_EQ(CountSolved(p.Floor, [](PuzzleTry& t, uint32_t seed) { t.RunRound(seed); }), 0u) << "running round";
    }
}

}  // namespace
}  // namespace pelmora

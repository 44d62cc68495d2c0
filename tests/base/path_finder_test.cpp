#include "base/path_finder.h"

#include <gtest/gtest.h>

#include <string>

namespace pelmora {
namespace {

// '#' can't be entered by anybody, '|' only from above or below.
struct Drawn : AStarPathFinder::IMap {
    explicit Drawn(std::vector<std::string> r) : rows(std::move(r)) {}
    int32_t Width() const override { return int32_t(rows[0].size()); }
    int32_t Height() const override { return int32_t(rows.size()); }
    AStarPathFinder::MoveTargetType CanMove(Position from, Position to) override {
        using enum AStarPathFinder::MoveTargetType;
        ++asked;
        if (to.X < 0 || to.Y < 0 || to.X >= Width() || to.Y >= Height()) return CanNotMove;
        const char cell = rows[size_t(to.Y)][size_t(to.X)];
        if (cell == '|' && from.X != to.X) return CanNotMoveFromThisPosition;
        return cell == '#' ? CanNotMove : CanMove;
    }
    std::vector<std::string> rows;
    int asked = 0;
};

std::string Way(const std::vector<Position>& path) {
    std::string way;
    for (const Position p : path) way += p.ToString();
    return way;
}

TEST(PathFinder, GoesAroundAndBreaksTiesAlwaysAlike) {
    Drawn map({"....", ".##.", "...."});
    const AStarPathFinder diagonal(100, true), straight(100, false);
    EXPECT_EQ(Way(diagonal.GetReversalPath({0, 1}, {3, 1}, map)), "(3, 1)(2, 2)(1, 2)(0, 1)");
    EXPECT_EQ(Way(straight.GetReversalPath({0, 0}, {1, 0}, map)), "(1, 0)(0, 0)");
    EXPECT_EQ(Way(diagonal.GetReversalPath({0, 0}, {0, 0}, map)), "");
    Drawn door({"...", "#|#", "..."});
    EXPECT_EQ(Way(diagonal.GetReversalPath({0, 0}, {0, 2}, door)), "(0, 2)(1, 1)(1, 0)(0, 0)");
    door.asked = 0;
    EXPECT_EQ(Way(AStarPathFinder(0, true).GetReversalPath({0, 0}, {0, 2}, door)), "");
    EXPECT_EQ(door.asked, 0);
    EXPECT_EQ(Way(AStarPathFinder(2, true).GetReversalPath({0, 0}, {0, 2}, door)), "");
}

TEST(PathFinder, ReportsEachCellThatItExpands) {
    Drawn map({"....."});
    std::string log;
    AStarPathFinder(100, false).GetReversalPath({0, 0}, {3, 0}, map, [&](const AStarPathFinder::Progress& progress) {
        for (int x = -1; x < 5; x++) log += progress.OpenedNodePositions({x, 0}) ? 'o' : '.';
        log += std::to_string(progress.NumTrial) + std::to_string(progress.ClosedNodeCount) + "@" +
               Way({progress.PrimaryPosition});
    });
    EXPECT_EQ(log, ".oo...01@(0, 0).ooo..12@(1, 0).oooo.23@(3, 0)");
}

}  // namespace
}  // namespace pelmora

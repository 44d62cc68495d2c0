// Finds a way between two cells of a grid by A*.
#pragma once
#include <cstdint>
#include <functional>
#include <vector>

#include "base/format.h"

namespace pelmora {

struct Position {
    int32_t X = 0, Y = 0;
    bool operator==(const Position&) const = default;
    static int32_t LengthSquared(Position p, Position q) {
        return (p.X - q.X) * (p.X - q.X) + (p.Y - q.Y) * (p.Y - q.Y);
    }
    std::string ToString() const { return Format("({0}, {1})", X, Y); }
};

class AStarPathFinder {
public:
    enum class MoveTargetType {
        CanMove,
        CanNotMoveFromThisPosition,  // another neighbour may still lead there
        CanNotMove                   // nobody gets there in this search
    };
    struct IMap {
        virtual ~IMap() = default;
        virtual int32_t Width() const = 0;
        virtual int32_t Height() const = 0;
        // Whether one step to a neighbouring cell is allowed. Cells outside the grid are asked for, too.
        virtual MoveTargetType CanMove(Position from, Position to) = 0;
    };

    // Reported after each cell that was expanded; valid during the call only.
    struct Progress {
        Position PrimaryPosition;  // that cell, or the goal when it was reached
        std::function<bool(Position)> OpenedNodePositions;
        int ClosedNodeCount, NumTrial;
    };

    AStarPathFinder(int maxTrials, bool isDiagonalMoveAllowed)
        : _maxTrials(maxTrials), _isDiagonalMoveAllowed(isDiagonalMoveAllowed) {}

    // From the goal back to the start, both included; empty when there is no way within the trials or no need for one.
    std::vector<Position> GetReversalPath(Position start, Position goal, IMap& map,
                                          const std::function<void(const Progress&)>& onProgress = {}) const;

private:
    int _maxTrials;
    bool _isDiagonalMoveAllowed;
};

}  // namespace pelmora

#pragma once
#include <utility>
#include <vector>

#include "engine/geometry.h"
#include "masterdata/dir.h"

namespace pelmora {

// A cell of a diamond grid: +X leads right and down, +Y right and up. Z is a height level and no part of its identity.
struct NodePosition {
    static constexpr float NodeWidth = 80, NodeHeight = 40, NodeHeightOffset = 4;
    int32_t X = 0, Y = 0, Z = 0;

    NodePosition operator+(NodePosition other) const { return {X + other.X, Y + other.Y, Z + other.Z}; }
    NodePosition operator-(NodePosition other) const { return {X - other.X, Y - other.Y, Z - other.Z}; }
    bool operator==(const NodePosition& other) const { return X == other.X && Y == other.Y; }
    engine::Vec2 ToVector(engine::Vec2 start) const {
        return {start.x + float(X + Y) * NodeWidth,
                start.y + float(Y - X) * NodeHeight + float(Z) * (NodeHeight + NodeHeightOffset)};
    }
};

// The cells on which a GridWalker moves.
struct NodeGrid {
    engine::Vec2 StartPosition;  // of cell (0, 0), in hub units
    std::vector<NodePosition> Nodes;
    std::vector<std::pair<NodePosition, NodePosition>> Walls;  // neighbours without a passage between them

    // The cells one step away. Cell (0, 0) is never among them: a walker can only start there.
    std::vector<NodePosition> GetNextPositions(NodePosition current) const;
};

// Always a diagonal; a move straight up or down counts as one to the right.
Dir GetDirection(engine::Vec2 start, engine::Vec2 end);

}  // namespace pelmora

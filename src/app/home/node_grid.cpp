#include "app/home/node_grid.h"

#include <algorithm>

namespace pelmora {

std::vector<NodePosition> NodeGrid::GetNextPositions(NodePosition current) const {
    std::vector<NodePosition> next;
    for (const NodePosition offset : {NodePosition{0, -1}, {0, 1}, {-1, 0}, {1, 0}}) {
        const auto node = std::ranges::find(Nodes, current + offset);
        if (node == Nodes.end() || *node == NodePosition{}) continue;
        const auto isBetween = [&](const auto& wall) {
            return wall == std::pair(current, *node) || wall == std::pair(*node, current);
        };
        if (std::ranges::none_of(Walls, isBetween)) next.push_back(*node);
    }
    return next;
}

Dir GetDirection(engine::Vec2 start, engine::Vec2 end) {
    const bool isDown = start.y > end.y;
    if (start.x > end.x) return isDown ? Dir::SW : Dir::NW;
    return isDown ? Dir::SE : Dir::NE;
}

}  // namespace pelmora

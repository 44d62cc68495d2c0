#include "base/path_finder.h"

#include <algorithm>
#include <cstdlib>
#include <queue>
#include <span>
#include <tuple>

namespace pelmora {

std::vector<Position> AStarPathFinder::GetReversalPath(Position start, Position goal, IMap& map,
                                                       const std::function<void(const Progress&)>& onProgress) const {
    struct Node {
        Position position;
        int cost, parent;
    };
    // Best first: the lowest estimate, then the shortest line to the goal, then the cell that was opened last.
    using Rank = std::tuple<int, int, int>;
    const auto rank = [&](const Node& node, int index) {
        const int dx = std::abs(goal.X - node.position.X), dy = std::abs(goal.Y - node.position.Y);
        return Rank(-node.cost - (_isDiagonalMoveAllowed ? std::max(dx, dy) : dx + dy),
                    -Position::LengthSquared(goal, node.position), index);
    };
    static constexpr Position kSteps8[] = {{-1, -1}, {-1, 0}, {-1, 1}, {0, -1}, {0, 1}, {1, -1}, {1, 0}, {1, 1}};
    static constexpr Position kSteps4[] = {{-1, 0}, {0, -1}, {1, 0}, {0, 1}};
    const auto steps = _isDiagonalMoveAllowed ? std::span<const Position>(kSteps8) : kSteps4;

    const int32_t width = map.Width(), height = map.Height();
    std::vector<bool> seen(size_t(width) * size_t(height));
    const auto inside = [&](Position p) { return p.X >= 0 && p.X < width && p.Y >= 0 && p.Y < height; };
    const auto flag = [&](Position p) { return seen[size_t(p.X) + size_t(p.Y) * size_t(width)]; };

    std::vector<Node> nodes;
    std::priority_queue<Rank> open;
    const auto add = [&](Node node) {
        if (inside(node.position)) flag(node.position) = true;
        open.push(rank(node, int(nodes.size())));
        nodes.push_back(node);
    };
    const auto report = [&](Position primary, int trial) {
        if (onProgress) onProgress({primary, [&](Position p) { return inside(p) && flag(p); }, trial + 1, trial});
    };
    add({start, 0, -1});
    for (int trial = 0; trial < _maxTrials && !open.empty(); trial++) {
        const int index = std::get<2>(open.top());
        open.pop();
        const Node from = nodes[size_t(index)];
        for (const Position step : steps) {
            const Position to{from.position.X + step.X, from.position.Y + step.Y};
            if (inside(to) && flag(to)) continue;
            const auto answer = map.CanMove(from.position, to);
            if (answer == MoveTargetType::CanNotMove && inside(to)) flag(to) = true;
            if (answer != MoveTargetType::CanMove) continue;
            add({to, from.cost + 1, index});
            if (to != goal) continue;
            std::vector<Position> path;
            for (int i = int(nodes.size()) - 1; i >= 0; i = nodes[size_t(i)].parent)
                path.push_back(nodes[size_t(i)].position);
            report(goal, trial);
            return path;
        }
        report(from.position, trial);
    }
    return {};
}

}  // namespace pelmora

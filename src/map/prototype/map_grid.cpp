/*
 * Builds a grid of road and block nodes and searches it for the cheapest way with A*. FindPath
 * turns the places of seeker and target into nodes, leaves costs and parents in the nodes
 * themselves, and has SetPath follow the parents back. CreateGrid has to run before any search, on
 * a vMapGrid of the same object.
 */
#include "map/prototype/map_grid.h"

#include <algorithm>
#include <cmath>
#include <set>

DESCRIBE(vMapGrid, nodeRadius)
    .NotSaved()
    .NotInContent("the map that needs it adds it")
    .Ignores({"unwalkableMask", "gridWorldSize", "nodeDiameter", "gridSizeX", "gridSizeY", "origin", "newPath",
              "target"});
DESCRIBE(vMapPathfinding, seeker, target).NotSaved().NotInContent("the map that needs it adds it");
METHODS(vMapPathfinding, FindPath);

void vMapGrid::CreateGrid(int width, int height, Vector2 from, int skipX, int skipY) {
    constexpr int kPenalty = 1000;
    gridSizeX = width;
    gridSizeY = height;
    origin = from + Vector2(nodeRadius, nodeRadius);
    // The path points into grid, whose nodes are replaced next.
    path.clear();
    grid.assign(size_t(width * height), {});
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            auto& node = *GetNode(x, y);
            node.gridX = x;
            node.gridY = y;
            node.worldPosition = origin + Vector2(float(x), float(y)) * (2 * nodeRadius);
            bool isBorder = x == 0 || x == width - 1 || y < 2;
            int column = (x - 1) % (skipX + 1), row = (y - 2) % (skipY + 1);  // within a block and its road
            // With skipX = 5 the pattern repeats every 6 nodes: x = 3 to 5 gives columns 2 to 4,
            // the block, and x = 6 to 8 gives columns 5, 0 and 1, the road. Rows start at y = 2,
            // so with skipY = 5 the block has rows 1 to 3. For x = 0 the remainder is negative,
            // but isBorder decides there.
            node.walkable = isBorder || row == 0 || row > skipY - 2 || column < 2 || column == skipX;
            // One such node costs as much as 100 straight steps of 10, so cars enter it only when
            // the detour would be dearer.
            node.penalty = isBorder || (column && row) ? kPenalty : 0;
        }
    }
}

vMapNode* vMapGrid::GetNode(int x, int y) {
    bool isInside = x >= 0 && y >= 0 && x < gridSizeX && y < gridSizeY;
    return isInside ? &grid[size_t(y * gridSizeX + x)] : nullptr;
}

List<vMapNode*> vMapGrid::GetNeighbours(const vMapNode& node) {
    List<vMapNode*> neighbours;
    for (int x = -1; x <= 1; ++x) {
        for (int y = -1; y <= 1; ++y) {
            auto* neighbour = GetNode(node.gridX + x, node.gridY + y);
            if (neighbour && neighbour != &node) neighbours.push_back(neighbour);
        }
    }
    return neighbours;
}

vMapNode* vMapGrid::NodeFromWorldPoint(Vector2 point) {
    // Origin is the middle of the first node, so rounding finds the nearest one: 2.2 nodes away
    // leads to node 2. Points outside lead to the edge.
    Vector2 position = (point - origin) * (1 / (2 * nodeRadius));
    auto nearest = [](float cell, int size) { return int(std::lround(Clamp(cell, 0.f, float(size - 1)))); };
    return GetNode(nearest(position.x, gridSizeX), nearest(position.y, gridSizeY));
}

void vMapGrid::SetPath(vMapNode* start, vMapNode* end) {
    path.clear();
    // The parents hold only for the search that has just ended. If start and end are the same
    // node, the path is empty.
    for (auto* node = end; node != start; node = node->parent) path.insert(path.begin(), node);
    newPath = true;
}

int vMapPathfinding::GetDistance(const vMapNode& a, const vMapNode& b) {
    constexpr int kStraight = 10;  // cost of a step
    constexpr int kDiagonal = 14;
    int x = std::abs(a.gridX - b.gridX);
    int y = std::abs(a.gridY - b.gridY);
    // For 3 nodes across and 1 up this is 14 + 2 * 10 = 34. No way can cost less, since penalties
    // only add, and so the estimate never hides a cheaper way.
    return kDiagonal * std::min(x, y) + kStraight * std::abs(x - y);
}

bool vMapPathfinding::FindPath() {
    auto& grid = *Get<vMapGrid>();
    auto* start = grid.NodeFromWorldPoint(seeker->Position());
    auto* end = grid.NodeFromWorldPoint(target->Position());
    List<vMapNode*> open{start};
    std::set<vMapNode*> closed;
    start->gCost = 0;
    start->hCost = GetDistance(*start, *end);
    while (!open.empty()) {
        auto best = std::ranges::min_element(
            open, [](auto* a, auto* b) { return std::pair(a->fCost(), a->hCost) < std::pair(b->fCost(), b->hCost); });
        auto* node = *best;
        open.erase(best);
        closed.insert(node);
        if (node == end) {
            grid.SetPath(start, end);
            return true;
        }
        for (auto* neighbour : grid.GetNeighbours(*node)) {
            if (!neighbour->walkable || closed.count(neighbour)) continue;
            int cost = node->gCost + GetDistance(*node, *neighbour) + neighbour->penalty;
            bool isOpen = std::find(open.begin(), open.end(), neighbour) != open.end();
            // Costs from earlier searches are still in the nodes, so gCost counts only if the node
            // was opened in this one.
            if (isOpen && cost >= neighbour->gCost) continue;
            neighbour->gCost = cost;
            neighbour->hCost = GetDistance(*neighbour, *end);
            neighbour->parent = node;
            if (!isOpen) open.push_back(neighbour);
        }
    }
    return false;
}

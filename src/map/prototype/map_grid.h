#pragma once
#include "core/game/behaviour.h"

// A node of the grid: a piece of road, or of a block.
struct vMapNode {
    bool walkable = true;
    Vector2 worldPosition;
    int gridX = 0, gridY = 0;
    int penalty = 0;           // added to the cost of driving here
    int gCost = 0, hCost = 0;  // in the last search: cost from the start, and least cost to the target
    vMapNode* parent = nullptr;

    int fCost() const { return gCost + hCost; }
};

// The grid on which cars find their way through a town of equal blocks. Roads are three nodes wide, and cars prefer the
// middle one.
class vMapGrid : public Component {
    COMPONENT(vMapGrid, Component)
    float nodeRadius = 0.5f;

    List<vMapNode*> path;  // the last one that was found, without its first node
    bool newPath = false;  // true until a car begins to drive along the path

    // Makes roads around blocks that are skipX - 2 nodes wide and skipY - 2 nodes high.
    void CreateGrid(int width, int height, Vector2 origin, int skipX, int skipY);
    List<vMapNode*> GetNeighbours(const vMapNode& node);
    vMapNode* NodeFromWorldPoint(Vector2 point);   // the nearest
    vMapNode* GetNode(int x, int y);               // null outside of the grid
    void SetPath(vMapNode* start, vMapNode* end);  // the way that the last search has found

  private:
    List<vMapNode> grid;  // row by row
    int gridSizeX = 0, gridSizeY = 0;
    Vector2 origin;
};

// Finds the way from a car, the seeker, to its target.
class vMapPathfinding : public Component {
    COMPONENT(vMapPathfinding, Component)
    Ref<Transform> seeker, target;

    static int GetDistance(const vMapNode& a, const vMapNode& b);
    bool FindPath();  // false when there is no way; then the last path stays
};

#pragma once
#include "core/objects/behaviour.h"

struct vMapNode {
    bool walkable = true;
    Vector2 worldPosition;
    int gridX = 0, gridY = 0;
    int penalty = 0;           // for driving there, beside the way
    int gCost = 0, hCost = 0;  // in the last search: from its start, and at least as much to its target
    vMapNode* parent = nullptr;

    int fCost() const { return gCost + hCost; }
};

// The ground of a town of equal blocks, as cars see it: roads three nodes wide, the middle of which is the best to
// drive on.
class vMapGrid : public Component {
    COMPONENT(vMapGrid, Component)
    float nodeRadius = 0.5f;

    std::vector<vMapNode*> path;  // the last that was found, without its first node
    bool newPath = false;         // nobody has begun to drive along it

    // Around blocks that are skipX - 2 nodes wide and skipY - 2 high.
    void CreateGrid(int width, int height, Vector2 origin, int skipX, int skipY);
    std::vector<vMapNode*> GetNeighbours(const vMapNode& node);
    vMapNode* NodeFromWorldPoint(Vector2 point);  // the nearest
    vMapNode* GetNode(int x, int y);              // null outside of the grid

  private:
    std::vector<vMapNode> grid;  // row by row
    int gridSizeX = 0, gridSizeY = 0;
    Vector2 origin;
};

// Finds the way of a car to where it shall go.
class vMapPathfinding : public Component {
    COMPONENT(vMapPathfinding, Component)
    Ref<Transform> seeker, target;

    static int GetDistance(const vMapNode& a, const vMapNode& b);
    bool FindPath();  // false, and the last path stays, when no way leads there
};

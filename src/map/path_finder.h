#pragma once
#include "core/game/graph.h"
#include "core/objects/behaviour.h"

// A bend or crossing of the map's roads. A road that can be driven both ways stands at both of its ends.
class GPSPathPoint : public Component {
    COMPONENT(GPSPathPoint, Component)
    std::vector<Ref<GPSPathPoint>> Conections;
};

// Knows the roads below its object.
class GPSPathFinder : public Component {
    COMPONENT(GPSPathFinder, Component)
    const std::vector<GPSPathPoint*>& Points() const { return points; }
    // Both ends included; empty when no road leads there.
    std::vector<Ref<GPSPathPoint>> CalculateBestPath(GPSPathPoint* startPoint, GPSPathPoint* endPoint);
    void Awake() override;

  private:
    std::vector<GPSPathPoint*> points;
    std::unordered_map<GPSPathPoint*, GraphNode<GPSPathPoint*>> pointToNode;
};
